/*
 * Lets the streamer pick which engine speaks and explains the current pick in a line below the
 * menu. The pick comes in as a prop and a new one is written to the `ttsEngine` setting, so the
 * card holds no state of its own. The explanation is a fixed text for the outside services, while
 * the one for the built-in engine depends on the computer and on the engines found there.
 */
import { msg } from '#shared/msg.ts';
import { SPEECH_SERVICES, type ttsEngineOf } from '#shared/speechCatalog.ts';
import { SectionCard, SelectMenu } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow } from '../../../live/index.tsx';
import { isMac } from '../../../services/system.ts';
import { useEngines } from '../engines.ts';

type Engine = ReturnType<typeof ttsEngineOf>;

/**
 * The menu lists the engines in the key order of the catalog. `Object.keys` is typed as plain
 * strings, hence the cast.
 */
const ENGINES = Object.keys(SPEECH_SERVICES) as Engine[];

/**
 * The record type demands a text for each engine but `native`, so a new engine in the catalog
 * fails the type check until it has one here.
 */
const TEXTS: Record<Exclude<Engine, 'native'>, string> = {
  ttsmonster: msg('Voice packs for streamers from tts.monster. Needs an API key from console.tts.monster.'),
  talkmodachi: msg('Mii voices from Tomodachi Life.'),
  speakerbot: msg(
    'Sends speech to the Speaker.bot app. Only worth it if you already use Speaker.bot: the built-in engine does the same without a second app.',
  ),
};
const ON_MAC = msg(
  'Nothing to install. Free Microsoft neural voices, offline Mac voices as a backup, and optional ElevenLabs, Azure, Polly, Google or StreamElements.',
);
const ON_WINDOWS = msg(
  'Nothing to install. Free Microsoft neural voices, offline Windows voices as a backup, and optional ElevenLabs, Azure, Polly, Google or StreamElements.',
);
const OFFLINE = msg(
  "Nothing to install. Your computer's own voices, and optional ElevenLabs, Azure, Polly, Google or StreamElements.",
);

function useBuiltInText() {
  const engines = useEngines();
  // While the engines are still unknown, `engines` is null and the text for the platform is used.
  // The offline text appears only once a list has arrived without `edge` in it.
  if (engines && !engines.some(({ id }) => id === 'edge')) return OFFLINE;
  return isMac ? ON_MAC : ON_WINDOWS;
}

/** Who speaks: the app itself, or a service or program beside it. */
export function VoiceServiceCard({ engine }: { engine: Engine }) {
  const { updateSetting } = useAppWindow();
  const builtIn = useBuiltInText();
  return (
    <SectionCard
      title={t('Voice service')}
      hint={t('Who gets read, cooldown and duplicate rules apply the same whichever engine speaks.')}
    >
      <div className="sd-field">
        <SelectMenu
          size="md"
          ariaLabel={t('Voice service')}
          value={engine}
          options={ENGINES.map(value => ({
            value,
            label:
              value === 'native' ? (
                t('{name} (recommended)', { name: t(SPEECH_SERVICES.native) })
              ) : (
                <span translate="no">{SPEECH_SERVICES[value]}</span>
              ),
          }))}
          onChange={value => updateSetting('ttsEngine', value)}
        />
        <span className="sd-hint">{t(engine === 'native' ? builtIn : TEXTS[engine])}</span>
      </div>
    </SectionCard>
  );
}
