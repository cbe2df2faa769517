/*
 * Lays out two columns of cards for controlling read-aloud from outside the app. SpeakerBotCard is
 * the one that reads and writes settings: it takes cfg and writeCfg from useSpeech and edits
 * cfg.wsApi. The other two cards show fixed data, namely the link list from links.ts and the
 * request and event names declared here, next to a socket URL derived from PC_ORIGIN.
 */
import './speech.css';
import {
  Field,
  SecretInput,
  SectionCard,
  StreamDeckCard,
  SwitchRow,
} from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { PC_ORIGIN } from '../../services/address.ts';
import { openTab } from '../../services/pageEvents.ts';
import { READ_ALOUD_LINKS } from './links.ts';
import { useSpeech } from './useSpeech.ts';

/**
 * Rendered as text and nothing more, so adding a name here changes what the page lists, not what
 * gets answered. Names also serve as React keys in Names, so they must be unique.
 */
const REQUESTS = [
  'Authenticate',
  'GetAliases',
  'GetVoices',
  'GetEvents',
  'Subscribe',
  'Speak',
  'Stop',
  'Skip',
];
const EVENTS = ['Speaker.Started', 'Speaker.Completed'];

/**
 * Labels go through t at render time, while the paths are passed on untouched.
 */
const ControlsCard = () => (
  <StreamDeckCard addresses={READ_ALOUD_LINKS.map(([label, path]) => [t(label), path])}>
    <p className="sd-hint">
      {t(
        'You can read the current state at {url}. It returns JSON with "enabled" and "audience". Use it for Stream Deck title or icon feedback if the plugin supports it.',
        { url: '/api/tts/tiktok/state' },
      )}
    </p>
  </StreamDeckCard>
);

function SpeakerBotCard() {
  const { cfg, writeCfg } = useSpeech();
  const { wsApi } = cfg;
  // Spreads the patch over the current wsApi, so flipping the switch hands writeCfg an object that
  // still holds the password, and saving a password keeps the switch as it was.
  const change = (patch: Partial<typeof wsApi>) => writeCfg({ wsApi: { ...wsApi, ...patch } });
  return (
    <SectionCard
      title={t('Speaker.bot-compatible API')}
      hint={t(
        "Tools that already talk to Speaker.bot (Streamer.bot sub-actions, custom bots, scripts) can drive this app's TTS instead, with no changes on their side.",
      )}
    >
      <SwitchRow
        label={t('Let other apps control TTS')}
        checked={wsApi.enabled}
        onChange={enabled => change({ enabled })}
      />
      <Field
        label={t('Password')}
        hintInline={t("Optional. Leave empty for no password, like Speaker.bot's default.")}
      >
        <SecretInput
          saved={wsApi.password}
          placeholder={t('(none)')}
          onSave={password => change({ password })}
        />
      </Field>
      <p className="sd-hint">
        {t(
          'Your rules for viewers count for other apps too. If people are read only once they have chatted, for example, an app is never read.',
        )}
      </p>
      <div>
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => openTab('ttsAudience')}>
          {t('Go to Who gets read')}
        </button>
      </div>
    </SectionCard>
  );
}

const Names = ({ names }: { names: readonly string[] }) => (
  <span className="speech-names">
    {names.map(name => (
      <code key={name}>{name}</code>
    ))}
  </span>
);

/**
 * The URL is PC_ORIGIN with its leading http swapped for ws. An origin that starts with https
 * therefore comes out as wss, because the s is left in place.
 */
const DetailsCard = () => (
  <SectionCard
    title={t('Connection details')}
    hint={t("The same requests and events as Speaker.bot's WebSocket API.")}
  >
    <Field label={t('URL:')}>
      <Names names={[`${PC_ORIGIN.replace(/^http/, 'ws')}/`]} />
    </Field>
    <Field label={t('Requests:')}>
      <Names names={REQUESTS} />
    </Field>
    <Field label={t('Events:')}>
      <Names names={EVENTS} />
    </Field>
  </SectionCard>
);

/** How other devices and programs drive read-aloud. */
export default function RemotePage() {
  return (
    <div className="panel-columns roomy">
      <div>
        <ControlsCard />
      </div>
      <div>
        <SpeakerBotCard />
        <DetailsCard />
      </div>
    </div>
  );
}
