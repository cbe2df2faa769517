import { SPEECH_SERVICES, ttsEngineOf } from '#shared/speechCatalog.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import { CopyButton, Notice } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { useLive } from '../../live/index.tsx';
import { useStreamAppWords } from '../../live/useStreamAppWords.ts';
import { openTab } from '../../services/pageEvents.ts';
import { useEngines } from './engines.ts';
import { SOURCE_URL, useHeard, useIsPhone } from './source.ts';
import { useLostVoices } from './useLostVoices.ts';
import { useSpeech } from './useSpeech.ts';
import { newAlias } from './voices/aliases.ts';
import { whySilent } from './voices/whySilent.ts';

const LOOK_EVERY_MS = 4000;

/** Whether the app's own speech is chosen, and has no voice yet. */
export const useLacksVoice = () =>
  useLive(
    'settings',
    settings => ttsEngineOf(settings) === 'native' && settings.nativeTts.aliases.length === 0,
  );

function NeedsVoice() {
  const { writeCfg } = useSpeech();
  const engines = useEngines();
  return (
    <Notice tone="warning" stack>
      <span>{t('No voice is set up yet, so nothing is spoken.')}</span>
      <span>
        <button
          type="button"
          className="ui-btn ui-btn-sm"
          disabled={!engines}
          onClick={() => writeCfg({ aliases: [newAlias([], engines ?? [])] })}
        >
          {t('Use a free voice')}
        </button>
      </span>
    </Notice>
  );
}

/** Most of chat is read in the default voice, which may have lost its service. */
function NeedsOtherVoice() {
  const lost = useLostVoices();
  const advice = useLive('settings', settings => {
    const { nativeTts } = settings;
    const { aliases, defaultAliasId } = nativeTts;
    const voice = aliases.find(({ id }) => id === defaultAliasId) ?? aliases[0];
    return voice && ttsEngineOf(settings) === 'native' ? whySilent(voice, nativeTts, lost)?.[1] : undefined;
  });
  if (!advice) return null;
  return (
    <Notice tone="warning" stack>
      <b>{t("Your default voice can't speak.")}</b>
      <span>{advice}</span>
      <span>
        <button type="button" className="ui-btn ui-btn-sm" onClick={() => openTab('ttsVoices')}>
          {t('Go to Voices')}
        </button>
      </span>
    </Notice>
  );
}

/** Whoever else was chosen to speak, and can't. */
export function NeedsService() {
  const service = useLive('settings', settings => {
    const { ttsmonster, speakerBot } = settings;
    const engine = ttsEngineOf(settings);
    const lacksVoice = engine === 'ttsmonster' && !(ttsmonster.apiKey && ttsmonster.voiceId);
    return lacksVoice || (engine === 'speakerbot' && !speakerBot.enabled) ? SPEECH_SERVICES[engine] : null;
  });
  if (!service) return null;
  return (
    <Notice tone="warning" stack>
      <span>{t("{service} isn't set up yet, so nothing is spoken.", { service })}</span>
      <span>
        <button type="button" className="ui-btn ui-btn-sm" onClick={() => openTab('ttsEngine')}>
          {t('Set it up')}
        </button>
      </span>
    </Notice>
  );
}

function NeedsSource() {
  const { name: app } = useStreamAppWords();
  const isPhone = useIsPhone();
  // Not before the app has told.
  if (useHeard(LOOK_EVERY_MS) !== false) return null;
  return (
    <Notice tone="warning" stack>
      <span>
        {isPhone
          ? t(
              'Nothing plays TTS audio yet. Open this link in a browser on this PC and leave it open: you hear it there while you stream from your phone.',
            )
          : t(
              "{app} doesn't play TTS audio yet, so nobody hears it. Add this link there as a browser source, and keep it visible.",
              { app: capitalize(app) },
            )}
      </span>
      <span>
        <CopyButton value={SOURCE_URL} label={t('Copy link')} className="ui-btn ui-btn-sm" />
      </span>
    </Notice>
  );
}

/** What is missing before anything spoken is heard on stream, each with the button that mends it. */
export function SpeechNeeds() {
  const isVoiceless = useLacksVoice();
  const playsItself = useLive('settings', settings => ttsEngineOf(settings) === 'speakerbot');
  return (
    <>
      {isVoiceless && <NeedsVoice />}
      <NeedsOtherVoice />
      {!playsItself && <NeedsSource />}
    </>
  );
}
