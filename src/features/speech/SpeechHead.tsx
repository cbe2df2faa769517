/*
 * Gathers the connection, voice, source and engine states, has speechStanding turn them into one
 * standing, and hands that to PageHead. The tone of the standing then decides the rest: a neutral
 * one brings the hint or the button leading to the audience tab, any other leaves room for the
 * engine banner.
 */
import { PageHead } from '../../components/page/index.ts';
import { t } from '../../i18n/index.ts';
import { useLive } from '../../live/index.tsx';
import { useConnected } from '../../live/useConnected.ts';
import { openTab } from '../../services/pageEvents.ts';
import { EngineDownBanner, useSpeakerBotDown } from './engine/EngineDownBanner.tsx';
import { isBroken } from './engine/speakerBotStatus.ts';
import { useSpeakerBot } from './engine/useSpeakerBot.ts';
import { speechStanding } from './standing.ts';
import { useSourceLack, useVoiceLack } from './useLacks.ts';

/** Whether chat is read out, the same on all pages about it. `tab` is the one that shows it. */
export function SpeechHead({ tab }: { tab: 'ttsEngine' | 'ttsVoices' | 'ttsAudience' | 'ttsBehavior' }) {
  const down = useSpeakerBotDown();
  const { status } = useSpeakerBot();
  // Being down is tested before a broken status, so 'down' wins when both hold.
  const standing = speechStanding({
    tab,
    settings: useLive('settings'),
    connected: useConnected(),
    voice: useVoiceLack(tab),
    speakerBot: down ? 'down' : isBroken(status) ? 'unreached' : 'ok',
    source: useSourceLack(),
  });
  // The audience tab gets a hint instead of the button, which would only open the page already
  // shown.
  const isOff = standing.tone === 'neutral';
  return (
    <PageHead
      standing={standing}
      hint={isOff && tab === 'ttsAudience' && t('Turn on a chat below.')}
      action={
        isOff &&
        tab !== 'ttsAudience' && (
          <button type="button" className="ui-btn" onClick={() => openTab('ttsAudience')}>
            {t('Choose chats')}
          </button>
        )
      }
    >
      {/* The engine's own panel says it too, and more. */}
      {down && !isOff && tab !== 'ttsEngine' && (
        <EngineDownBanner down={down} onOpenSetup={() => openTab('ttsEngine')} />
      )}
    </PageHead>
  );
}
