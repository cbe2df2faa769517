/*
 * Turns the live engine state into a warning that chat is no longer read aloud, with a button that
 * switches to the built-in voice. useSpeakerBotDown decides whether there is something to tell;
 * its result is what EngineDownBanner takes as down. The banner draws any failure it is given and
 * doesn't check the chosen engine again.
 */
import { sentences } from '#shared/sentences.ts';
import '../speech.css';
import type { SpeechEngineState } from '#shared/contract/speech.ts';
import { ttsEngineOf } from '#shared/speechCatalog.ts';
import { Notice } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { useAppWindow, useLive } from '../../../live/index.tsx';

/**
 * Narrowed to the 'down' case, so reason and skipped can be read without testing state first.
 */
export type EngineDown = Extract<SpeechEngineState, { state: 'down' }>;

/** Null while Speaker.bot speaks, or isn't asked to. */
export function useSpeakerBotDown(): EngineDown | null {
  const isChosen = useLive('settings', settings => ttsEngineOf(settings) === 'speakerbot');
  const state = useLive('ttsEngineDown');
  // All three conditions must hold: a failure that is still reported after the streamer has picked
  // another engine gives null.
  return isChosen && state.state === 'down' && state.engine === 'speakerbot' ? state : null;
}

interface EngineDownBannerProps {
  down: EngineDown;
  /** Opens the page on which Speaker.bot is set up, from elsewhere. */
  onOpenSetup?: () => void;
}

/** Chat falls silent without a sound: this says so, and offers the way out. */
export function EngineDownBanner({ down, onOpenSetup }: EngineDownBannerProps) {
  const { updateSetting } = useAppWindow();
  const { engine, reason, skipped } = down;
  const name = engine === 'speakerbot' ? 'Speaker.bot' : t('The voice engine');
  return (
    <Notice tone="attention" role="alert" stack className="engine-down">
      <b>
        {sentences([
          t("TTS isn't reading chat: {engine} isn't running.", { engine: name }),
          skipped > 0 && tp(skipped, '{count} message skipped.', '{count} messages skipped.'),
        ])}
      </b>
      {reason && <span>{reason}</span>}
      <span className="sd-line">
        {onOpenSetup && (
          <button type="button" className="ui-btn ui-btn-sm" onClick={onOpenSetup}>
            {t('Open Speaker.bot setup')}
          </button>
        )}
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          onClick={() => updateSetting('ttsEngine', 'native')}
        >
          {t('Use the built-in voice')}
        </button>
      </span>
    </Notice>
  );
}
