import './speech.css';
import { msg } from '#shared/msg.ts';
import { CopyButton, Field, SecretInput, SectionCard, SwitchRow } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { PC_ORIGIN } from '../../services/address.ts';
import { useSpeech } from './useSpeech.ts';

/** For the keys of a Stream Deck, and whatever else can open an address. */
const CONTROLS: readonly [label: string, path: string][] = [
  [msg('Twitch: Toggle TTS'), 'twitch/toggle'],
  [msg('Twitch: Cycle audience'), 'twitch/cycle'],
  [msg('Twitch: Audience is Everyone'), 'twitch/audience/everyone'],
  [msg('Twitch: Audience is Followers+'), 'twitch/audience/followers'],
  [msg('Twitch: Audience is Subscribers'), 'twitch/audience/subscribers'],
  [msg('Twitch: Audience is VIP'), 'twitch/audience/vip'],
  [msg('TikTok: Toggle TTS'), 'tiktok/toggle'],
  [msg('TikTok: Cycle audience'), 'tiktok/cycle'],
  [msg('TikTok: Audience is Everyone'), 'tiktok/audience/everyone'],
  [msg('TikTok: Audience is Followers+'), 'tiktok/audience/followers'],
  [msg('TikTok: Audience is Subscribers'), 'tiktok/audience/subscribers'],
  [msg('TikTok: Audience is Fans Club'), 'tiktok/audience/fansClub'],
  [msg('TikTok: Audience is Top Gifter'), 'tiktok/audience/topGifter'],
];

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

function Control({ label, path }: { label: string; path: string }) {
  const address = `${PC_ORIGIN}/api/tts/${path}`;
  return (
    <li>
      <div>
        <span>{label}</span>
        <code>{address}</code>
      </div>
      <CopyButton
        value={address}
        title={t('Copy the URL for "{label}"', { label })}
        className="ui-btn-secondary ui-btn-sm"
      />
    </li>
  );
}

const ControlsCard = () => (
  <SectionCard
    title={<span translate="no">Stream Deck</span>}
    hint={t(
      'Any HTTP button works (Stream Deck\'s built-in "Website" action, or a plugin like BarRaider Web Requests or API Ninja). GET or POST both work. In Stream Deck\'s Website action, tick "GET request in background". These links only work from Stream Deck or your browser\'s address bar, not when clicked on a web page.',
    )}
  >
    <ul className="sd-rows speech-addresses">
      {CONTROLS.map(([label, path]) => (
        <Control key={path} label={t(label)} path={path} />
      ))}
    </ul>
    <p className="sd-hint">
      {t(
        'You can read the current state at {url}. It returns JSON with "enabled" and "audience". Use it for Stream Deck title or icon feedback if the plugin supports it.',
        { url: '/api/tts/tiktok/state' },
      )}
    </p>
  </SectionCard>
);

function SpeakerBotCard() {
  const { cfg, writeCfg } = useSpeech();
  const { wsApi } = cfg;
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
    <div className="panel-columns">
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
