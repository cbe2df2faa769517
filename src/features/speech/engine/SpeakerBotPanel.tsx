/*
 * Sets up the link to Speaker.bot, the voice alias to use and a spoken test. Once useSpeakerBot
 * reports a connection, the aliases are requested; they become buttons, and the first is saved if
 * no alias was set. The fields, the buttons and that first pick all write to the one speakerBot
 * setting and are drawn from it again. Trouble shows in two places: the banner tells that the
 * engine is down, the text inside the card that the connection is broken.
 */
import { RefreshCw } from 'lucide-react';
import { useEffect } from 'react';
import type { SpeakerBotVoice } from '#shared/contract/speech.ts';
import { sentences } from '#shared/sentences.ts';
import type { Settings } from '#shared/settings/index.ts';
import {
  ConnectionStatePill,
  Field,
  NumberBox,
  SecretInput,
  SectionCard,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { connectionErrorText } from '../../../components/widgets/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { apiRequest, isUnreached } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { EngineDownBanner, useSpeakerBotDown } from './EngineDownBanner.tsx';
import { isBroken } from './speakerBotStatus.ts';
import { TestLine } from './TestLine.tsx';
import { useSpeakerBot } from './useSpeakerBot.ts';

type SpeakerBot = Settings['speakerBot'];

/**
 * Stands in for a port that is 0 or not set, in the box only; the setting stays as it is until the
 * streamer enters a number.
 */
const PORT = 7580;

/**
 * The same text serves as button label, saved value and pressed check. An alias "Hype" for the
 * name "Brian" gives "Hype"; with an empty alias it gives "Brian".
 */
const keyOf = ({ alias, name }: SpeakerBotVoice) => alias || name;

/**
 * Failures end here as a toast. TestLine frees its button only after run has resolved, so an error
 * thrown out of this function would leave that button disabled.
 */
async function test(text: string, voice: string) {
  try {
    // An empty alias is sent as undefined, so no voice is named and Speaker.bot's default applies.
    await apiRequest('POST /api/speakerbot/test', { body: { text, voice: voice || undefined } });
  } catch (error) {
    // An unreached server gets the connection text. Otherwise the error's own message is shown,
    // and the general sentence only when that message is empty.
    toast.error(
      isUnreached(error)
        ? connectionErrorText(error, 'Speaker.bot', { tag: 'speakerbot' })
        : (error as Error).message ||
            t("Speaker.bot didn't answer the test. Check Speaker.bot is open, then try again."),
    );
  }
}

function useAliases(isConnected: boolean, change: (patch: Partial<SpeakerBot>) => void) {
  // Taken for its live settings: the callback below looks at them after its request, so an alias
  // typed while the list was loading is seen and not overwritten.
  const { live } = useAppWindow();
  const { value, isAsking, ask } = useAnswer(async () => {
    const { voices } = await apiRequest('GET /api/speakerbot/voices');
    // Undefined for an empty list, in which case the saved voice is left alone.
    const [first] = voices;
    // Only with a new list: the box must stay empty when the streamer empties it.
    if (first && !live.settings.now().speakerBot.voice) change({ voice: keyOf(first) });
    return voices;
  });
  useEffect(() => {
    // Asks again each time the connection comes back, not just on mount, as the aliases may have
    // changed meanwhile.
    if (isConnected) ask();
  }, [isConnected, ask]);
  // While disconnected the list is empty, whatever the last answer held. isEmpty is true only for
  // an answer with no voices: before the first answer the length is undefined, which is not 0, so
  // the hint about missing voices stays away.
  return { voices: isConnected ? (value ?? []) : [], isAsking, ask, isEmpty: value?.length === 0 };
}

interface VoiceAliasProps {
  isConnected: boolean;
  voice: string;
  /**
   * Passed down instead of fetched here, because the panel's status line counts the same voices; a
   * second useAliases would send a request of its own.
   */
  aliases: ReturnType<typeof useAliases>;
  onChange: (voice: string) => void;
}

function VoiceAlias({ isConnected, voice, aliases, onChange }: VoiceAliasProps) {
  const { voices, isAsking, ask, isEmpty } = aliases;
  const empty = t("The alias of a Speaker.bot voice. Empty uses Speaker.bot's default.");

  return (
    <>
      <Field
        label={t('Voice alias')}
        hintInline={
          isConnected
            ? empty
            : t(
                "The alias of a Speaker.bot voice. Empty uses Speaker.bot's default. Once connected, your aliases load as buttons here.",
              )
        }
      >
        <div className="sd-line">
          <input
            type="text"
            className="ui-input sd-hex"
            aria-label={t('Voice alias')}
            autoComplete="off"
            spellCheck={false}
            placeholder={t('(default voice)')}
            value={voice}
            onChange={({ target }) => onChange(target.value)}
          />
          <button
            type="button"
            className="ui-btn-icon"
            title={
              isConnected
                ? t('Load your voice aliases from Speaker.bot')
                : t('Connect to Speaker.bot to load your voice aliases')
            }
            aria-label={t('Load voice aliases from Speaker.bot')}
            disabled={isAsking || !isConnected}
            onClick={ask}
          >
            {isAsking ? '…' : <RefreshCw size={15} aria-hidden="true" />}
          </button>
        </div>
      </Field>
      {voices.length > 0 && (
        <div className="speech-aliases" translate="no">
          {voices.map(one => {
            const key = keyOf(one);
            // The tooltip names both only where they differ: "Brian" with the alias "Hype" shows
            // the pair, "Brian" with the alias "Brian" just the key.
            const named = one.name && one.name !== one.alias;
            return (
              <button
                key={one.id || key}
                type="button"
                className="sd-toggle-pill"
                aria-pressed={voice === key}
                title={named ? t('{name}: alias "{alias}"', { name: one.name, alias: one.alias }) : key}
                onClick={() => onChange(key)}
              >
                {key}
              </button>
            );
          })}
        </div>
      )}
      {isConnected && !isAsking && isEmpty && (
        <p className="sd-hint">
          {t("Speaker.bot didn't list any voices (older versions can't). Type the alias instead.")}
        </p>
      )}
    </>
  );
}

export function SpeakerBotPanel() {
  const { updateSetting } = useAppWindow();
  const bot = useSetting('speakerBot');
  // Merges into the value that updateSetting hands over, not into bot from this render, so a late
  // patch from useAliases doesn't bring back older fields.
  const change = (patch: Partial<SpeakerBot>) => updateSetting('speakerBot', old => ({ ...old, ...patch }));
  const { status, isConnected, label } = useSpeakerBot();
  // Separate from broken below: this one is null unless Speaker.bot is the chosen engine, while
  // the connection can be set up and tested under any engine.
  const down = useSpeakerBotDown();
  const aliases = useAliases(isConnected, change);
  // Used for both the pill and the help text, so the two can't disagree.
  const broken = isBroken(status);

  return (
    <>
      {down && <EngineDownBanner down={down} />}
      <SectionCard
        title={<span translate="no">Speaker.bot</span>}
        hint={t(
          'Talks to Speaker.bot directly: nothing to set up in Streamer.bot. In Speaker.bot, turn on Servers > WebSocket.',
        )}
      >
        <SwitchRow
          label={t('Connect to Speaker.bot')}
          checked={bot.enabled}
          onChange={enabled => change({ enabled })}
        />
        {bot.enabled && (
          <div className="sd-line" role="status">
            <ConnectionStatePill state={broken ? 'error' : status.state} label={label} />
            {aliases.voices.length > 0 && (
              <span className="sd-hint">{tp(aliases.voices.length, '{count} voice', '{count} voices')}</span>
            )}
          </div>
        )}
        {broken && (
          <p className="sd-told">
            {sentences([
              status.error || t("Can't reach Speaker.bot."),
              t('Also check that the host, port and password below match.'),
            ])}
          </p>
        )}
        <div className="speech-fields">
          <Field label={t('Host')}>
            <input
              type="text"
              className="ui-input sd-hex"
              placeholder="127.0.0.1"
              value={bot.host}
              onChange={({ target }) => change({ host: target.value })}
            />
          </Field>
          <Field
            label={t('Port')}
            hint={t('7580 unless you changed it in Speaker.bot under Servers > WebSocket.')}
          >
            <NumberBox
              deferred
              min={1}
              max={65535}
              value={bot.port || PORT}
              onChange={({ target }) => change({ port: target.valueAsNumber })}
            />
          </Field>
          <Field label={t('Password')} hintInline={t('Only if you set a WebSocket password in Speaker.bot.')}>
            <SecretInput
              saved={bot.password}
              placeholder={t('(none)')}
              onSave={password => change({ password })}
            />
          </Field>
        </div>
        <VoiceAlias
          isConnected={isConnected}
          voice={bot.voice}
          aliases={aliases}
          onChange={voice => change({ voice })}
        />
        <TestLine
          label={t('Test')}
          sample={t('Hello chat, this is a test.')}
          placeholder={t('Something to say')}
          busyLabel={t('Speaking…')}
          obstacle={isConnected ? undefined : t('Connect to Speaker.bot to test.')}
          hintInline={isConnected ? undefined : t('Connect to Speaker.bot to test.')}
          run={text => test(text, bot.voice)}
        />
      </SectionCard>
    </>
  );
}
