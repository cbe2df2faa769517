/*
 * Lists the app's own voice engines, each with a switch, its login fields and the number of voices
 * it offers. A row reads its settings from the shared speech config and writes patches back to it.
 * The same settings decide whether the engine is asked for its voices at all: it has to be on and
 * its login filled in. The answer returns to the row as a count for the pill or as an error for
 * the line at the bottom.
 */
import { useEffect, useId, useRef } from 'react';
import { isText } from '#shared/settings/rules.ts';
import type { SpeechEngine } from '#shared/speechCatalog.ts';
import {
  CollapsibleCard,
  ConnectionStatePill,
  Field,
  FieldLabelContext,
  Notice,
  NoticeButton,
  SecretInput,
  StatusPill,
  Switch,
  ToldLine,
} from '../../../components/controls/index.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t, tp } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { useEngines } from '../engines.ts';
import { type Speech, useSpeech } from '../useSpeech.ts';

type EngineSettings = Speech['engines'][string];

/** A region is typed letter by letter. */
const TYPED_MS = 500;

/**
 * Engine settings are loosely typed, so a missing value or one that isn't text is read as ''.
 * Inputs and checks below can then count on a string.
 */
const textOf = (settings: EngineSettings, name: string) => {
  const value = settings[name];
  return isText(value) ? value : '';
};

/**
 * Tells whether asking for voices makes sense yet. Polly needs both halves of its login: with an
 * `accessKeyId` but an empty `secretAccessKey` it isn't ready. The region isn't looked at, so an
 * empty one doesn't hold the request back.
 */
function isReady({ id, needsCreds }: SpeechEngine, settings: EngineSettings) {
  if (!needsCreds) return true;
  const keys = id === 'polly' ? ['accessKeyId', 'secretAccessKey'] : ['apiKey'];
  return keys.every(key => textOf(settings, key) !== '');
}

/** The voices that the streamer can choose from with what they have typed. */
function useVoiceCount(engine: SpeechEngine, settings: EngineSettings) {
  const { saved } = useSpeech();
  const { id } = engine;
  const { value, error, ask } = useAnswer(async () => {
    // The app asks the service with the stored key.
    await saved();
    return apiRequest('GET /api/native-tts/voices/:engine', { params: { engine: id } });
  });
  // Only an explicit false switches an engine off; one without stored settings counts as on.
  const wanted = settings.enabled !== false && isReady(engine, settings);
  // The fields are the same four for each engine, and those it doesn't use are simply ''. Joined
  // into one string in the dependencies below, they are compared by content; the array itself is
  // new on each render and would restart the timer every time.
  const access = ['apiKey', 'accessKeyId', 'secretAccessKey', 'region'].map(key => textOf(settings, key));
  // Stays true until the first request has been scheduled, not merely until the first render. An
  // engine that opens without a login therefore asks at once when its key is first saved.
  const isFirst = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another key may open other voices.
  useEffect(() => {
    if (!wanted) return;
    // The first request goes out without delay, later ones after a pause in typing. With a key
    // already stored, typing "eastus" as the region changes it six times; each letter drops the
    // timer before it, and one request leaves 500 ms after the last.
    const timer = setTimeout(ask, isFirst.current ? 0 : TYPED_MS);
    isFirst.current = false;
    return () => clearTimeout(timer);
  }, [ask, wanted, access.join('\n')]);
  // Hides an answer that was fetched before the engine was switched off or its login removed.
  if (!wanted) return { count: null, error: null };
  // A null count means not known yet and shows no pill, whereas a failed request counts as 0
  // voices.
  return { count: error ? 0 : (value?.voices.length ?? null), error };
}

interface CredentialsProps {
  id: string;
  settings: EngineSettings;
  change: (patch: EngineSettings) => void;
}

/**
 * Draws the login fields that an engine needs, chosen by its id. The field names passed here are
 * the keys under which the values are stored, and `isReady` and `useVoiceCount` look them up by
 * the same names.
 */
function Credentials({ id, settings, change }: CredentialsProps) {
  const secret = (name: string, label: string, placeholder = '', hint = '') => (
    <Field label={label} hintInline={hint}>
      <SecretInput
        saved={textOf(settings, name)}
        placeholder={placeholder}
        onSave={value => change({ [name]: value })}
      />
    </Field>
  );
  // Unlike a secret, which is written when `SecretInput` saves it, this text is written on each
  // change. It is trimmed on the way, so spaces around a pasted region don't reach the settings.
  const text = (name: string, label: string, placeholder = '', hint = '') => (
    <Field label={label} hint={hint}>
      <input
        type="text"
        className="ui-input sd-hex"
        autoComplete="off"
        spellCheck={false}
        translate="no"
        placeholder={placeholder}
        value={textOf(settings, name)}
        onChange={({ target }) => change({ [name]: target.value.trim() })}
      />
    </Field>
  );

  switch (id) {
    case 'elevenlabs':
      return secret('apiKey', t('API key'), 'sk_…', t('Free accounts may have no voice.'));
    case 'google':
      return secret('apiKey', t('API key'), t('Restrict the key to the Google Text-to-Speech API'));
    case 'azure':
      return (
        <div className="speech-fields">
          {secret('apiKey', t('Subscription key'))}
          {text(
            'region',
            t('Region'),
            'eastus',
            t('"eastus" or "westeurope": must match the Azure resource.'),
          )}
        </div>
      );
    case 'polly':
      return (
        <div className="speech-fields">
          {secret('accessKeyId', t('Access key ID'))}
          {secret('secretAccessKey', t('Secret access key'))}
          {text('region', t('Region'), 'us-east-1')}
        </div>
      );
    default:
      return null;
  }
}

function ServiceRow({ engine }: { engine: SpeechEngine }) {
  const { cfg, writeCfg } = useSpeech();
  const { id, offline, free, needsCreds, hint } = engine;
  const name = t(engine.name);
  const nameId = useId();
  const settings = cfg.engines[id] ?? {};
  const isOn = settings.enabled !== false;
  // The patch is laid over this engine's settings and those over all engines. Both spreads are
  // needed, or a changed key would drop the engine's other fields or the other engines.
  const change = (patch: EngineSettings) =>
    writeCfg({ engines: { ...cfg.engines, [id]: { ...settings, ...patch } } });
  const { count, error } = useVoiceCount(engine, settings);
  // An engine with a login gets a fixed hint, an offline one the error's own message. For an
  // engine that is neither, `why` is false and no error line appears, though its pill still says 0
  // voices.
  const why = needsCreds
    ? t("The voice list didn't load. Check the key or login above, then try again.")
    : offline && error?.message;
  // Names the aliases that use this engine, for the warning shown while it is off. An alias
  // without a name still appears, under a substitute.
  const silenced = cfg.aliases
    .filter(alias => alias.engine === id)
    .map(alias => alias.name || t('(unnamed)'));

  return (
    <li className="sd-well sd-stack" data-off={!isOn || undefined}>
      <div className="sd-line speech-head">
        <FieldLabelContext value={nameId}>
          <Switch
            checked={isOn}
            title={isOn ? t('Disable {name}', { name }) : t('Enable {name}', { name })}
            onChange={enabled => change({ enabled })}
          />
        </FieldLabelContext>
        <b id={nameId} translate="no">
          {name}
        </b>
        {offline && <StatusPill dot={false}>{t('Offline [voices]')}</StatusPill>}
        {free && <StatusPill dot={false}>{t('Free')}</StatusPill>}
        {isOn && count !== null && (
          <ConnectionStatePill
            state={count > 0 ? 'connected' : 'idle'}
            label={tp(count, '{count} voice', '{count} voices')}
          />
        )}
      </div>
      <p className="sd-hint">{t(hint)}</p>
      {!isOn && silenced.length > 0 && (
        <Notice
          tone="warning"
          action={
            <NoticeButton isMain onClick={() => openTab('ttsVoices')}>
              {t('Change voices')}
            </NoticeButton>
          }
        >
          {t('While this is off, nobody who has one of these voices is read: {voices}.', {
            voices: formatList(silenced),
          })}
        </Notice>
      )}
      {needsCreds && isOn && <Credentials id={id} settings={settings} change={change} />}
      <ToldLine told={error && why ? { ok: false, text: why } : null} />
    </li>
  );
}

/** Other makers of voices, which the streamer's own voices can be made with. */
export function VoiceServicesCard() {
  // Null until the app has told which engines it has; the card then opens with an empty list.
  const engines = useEngines() ?? [];
  return (
    <CollapsibleCard
      title={t('More voice services')}
      summary={t('Optional, for paid voices')}
      hint={t(
        'Microsoft neural voices and offline voices work without keys. Turn an engine off to hide its voices from the alias editor and !voices.',
      )}
    >
      <ul className="sd-stack">
        {engines.map(engine => (
          <ServiceRow key={engine.id} engine={engine} />
        ))}
      </ul>
    </CollapsibleCard>
  );
}
