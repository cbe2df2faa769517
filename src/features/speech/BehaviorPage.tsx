/*
 * Settings page for how much read-aloud may pile up and which chat commands control it. The cards
 * read the speech settings through `useSpeech` and save through `writeCfg`. Each save hands over a
 * whole group, either `speaking` or `commands`, copied from the current one with the change laid
 * on top. Two parts appear only when they apply: a warning while another voice service is active,
 * and a card that leads to Actions.
 */
import './speech.css';
import { asCalled } from '#shared/commandWords.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { membersOf } from '#shared/settings/rules.ts';
import { SPEECH_SERVICES, ttsEngineOf } from '#shared/speechCatalog.ts';
import {
  AutoGrid,
  Field,
  Notice,
  NoticeButton,
  NumberBox,
  SectionCard,
  SegmentedControl,
  Switch,
  SwitchRow,
  Tick,
} from '../../components/controls/index.ts';
import { placeOf } from '../../components/nav/index.ts';
import { msg, t } from '../../i18n/index.ts';
import { useLive } from '../../live/index.tsx';
import { openTab } from '../../services/pageEvents.ts';
import { SharedSkipNote } from './SharedSkipNote.tsx';
import { SpeechHead } from './SpeechHead.tsx';
import { type Speech, useSpeech } from './useSpeech.ts';

/**
 * These names are keys of the `speaking` group. The same name picks the value to show and the
 * field to write.
 */
type Limit = 'maxQueueSize' | 'perUserMaxPending' | 'maxCharsPerClip';

/** Of chat, the rules of the cleanup may leave less than may be read here. */
function ShorterChat() {
  // Without rules for Twitch, the defaults of 0 and false stand in, and the check below then hides
  // the note.
  const { cfg, tts } = useSpeech();
  const { maxLength = 0, truncateLong = false } = tts.twitch ?? {};
  const { maxCharsPerClip } = cfg.speaking;
  // The note shows only when the cleanup limit is the tighter one. With a cleanup limit of 200, a
  // clip limit of 300 shows it, while 200 or 150 hides it. A clip limit of 0 isn't compared as a
  // small number, so the note shows then too.
  if (maxLength <= 0 || (maxCharsPerClip > 0 && maxCharsPerClip <= maxLength)) return null;
  return (
    <div className="sd-line">
      <span className="sd-hint">
        {truncateLong
          ? t('Chat messages are cut at {n} letters before that, by your cleanup rules.', { n: maxLength })
          : t('Chat messages over {n} letters are skipped before that, by your cleanup rules.', {
              n: maxLength,
            })}
      </span>
      <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => openTab('ttsAudience')}>
        {t('Who gets read')}
      </button>
    </div>
  );
}

function QueueCard() {
  const { cfg, writeCfg } = useSpeech();
  const { speaking } = cfg;
  // Lays one change over the current group, so setting `maxQueueSize` keeps the other limits and
  // the choice for longer messages.
  const change = (patch: Partial<Speech['speaking']>) => writeCfg({ speaking: { ...speaking, ...patch } });
  // A plain function that returns elements, not a component. A component defined in here would be
  // a new type on each render, and React would remount its input and lose the focus. Fractions are
  // cut off before saving, so 12.7 becomes 12. The step is 1 unless given, and 10 for the message
  // length.
  const limit = (name: Limit, label: string, hint: string, step = 1) => (
    <Field label={label} hintInline={hint}>
      <NumberBox
        deferred
        min={0}
        step={step}
        value={speaking[name]}
        onChange={({ target }) => change({ [name]: Math.trunc(target.valueAsNumber) })}
      />
    </Field>
  );
  // Any stored value other than "skip" is shown as reading the start, so the control always has a
  // selected option.
  return (
    <SectionCard
      title={t('How much waits to be read')}
      hint={t('Keeps read-aloud from falling far behind a busy chat.')}
    >
      <AutoGrid minColWidth={340}>
        {limit(
          'maxQueueSize',
          t('Most messages waiting'),
          t('New messages past this are not read. 0 means no limit.'),
        )}
        {limit(
          'perUserMaxPending',
          t('Most waiting from one chatter'),
          t('Stops one person filling the line. 0 means no limit.'),
        )}
        {limit('maxCharsPerClip', t('Longest message read in full'), t('In letters.'), 10)}
        <Field
          label={t('Longer messages')}
          hintInline={t(
            "Read the start reads the first part and cuts the rest. Skip it doesn't read the message at all.",
          )}
        >
          <SegmentedControl
            value={speaking.onCharLimit === 'skip' ? 'skip' : 'truncate'}
            options={[
              { value: 'truncate', label: t('Read the start') },
              { value: 'skip', label: t('Skip it') },
            ]}
            onChange={onCharLimit => change({ onCharLimit })}
          />
        </Field>
      </AutoGrid>
      <ShorterChat />
    </SectionCard>
  );
}

type CommandName = 'skip' | 'stop' | 'voices' | 'voice';
/**
 * The order here is the order on the page. The labels are only marked for translation, and
 * `CommandsCard` runs them through `t` when it draws.
 */
const COMMANDS: readonly [CommandName, string][] = [
  ['skip', msg('Skip current')],
  ['stop', msg('Stop / clear queue')],
  ['voices', msg('List available voices')],
  ['voice', msg('Set personal voice')],
];

function Command({ name, label }: { name: CommandName; label: string }) {
  const { cfg, writeCfg } = useSpeech();
  // Later entries win. The default trigger and rights fill the gaps, `enabled: false` then
  // overrides the default for that field, and what is stored overrides both. A command counts as
  // on only if its stored settings say so.
  const command = {
    ...DEFAULTS.settings.nativeTts.commands[name],
    // Older settings hold a plain "off".
    enabled: false,
    ...membersOf(cfg.commands[name]),
  };
  const { enabled, trigger, modsOnly } = command;
  // Writes the complete merged command, not just the patch. The first edit therefore turns an
  // older short entry into a full object, and the other commands are carried over untouched.
  const change = (patch: Partial<typeof command>) =>
    writeCfg({ commands: { ...cfg.commands, [name]: { ...command, ...patch } } });
  // Whoever could stop the voice could silence the whole chat.
  const isForMods = name === 'stop';
  // `data-off` becomes undefined while the command is on, because React would write a false value
  // out as the text "false" and the attribute would still be there. For "stop" the tick is checked
  // and disabled whatever `modsOnly` holds. The hint about "!" looks at the trigger after
  // `asCalled` and trimming, and only while the command is on, whereas the input saves the text as
  // typed.
  return (
    <div className="sd-well sd-stack" data-off={!enabled || undefined}>
      <div className="sd-line speech-head">
        <Switch
          checked={enabled}
          title={
            enabled
              ? t('Disable the "{label}" command', { label })
              : t('Enable the "{label}" command', { label })
          }
          ariaLabel={label}
          onChange={on => change({ enabled: on })}
        />
        <b>{label}</b>
      </div>
      <div className="sd-line">
        <input
          type="text"
          className="ui-input sd-hex"
          aria-label={t('Chat trigger for {label}', { label })}
          title={t('What viewers type in chat to run this command')}
          value={trigger}
          onChange={({ target }) => change({ trigger: target.value })}
        />
        <Tick
          label={t('Mods only')}
          checked={isForMods || modsOnly}
          disabled={isForMods}
          onChange={on => change({ modsOnly: on })}
        />
      </div>
      {enabled && !asCalled(trigger).trim().startsWith('!') && (
        <span className="sd-hint">{t('Start it with "!", or nobody can use it.')}</span>
      )}
      {name === 'skip' && <SharedSkipNote />}
      {name === 'voices' && enabled && cfg.commands.replyInChat !== true && (
        <div className="sd-line">
          <span className="sd-hint">{t('Replies are off, so nobody in chat sees the list.')}</span>
          <button
            type="button"
            className="ui-btn-secondary ui-btn-sm"
            onClick={() => writeCfg({ commands: { ...cfg.commands, replyInChat: true } })}
          >
            {t('Turn replies on')}
          </button>
        </div>
      )}
    </div>
  );
}

function CommandsCard() {
  // `replyInChat` lives in the same group as the commands themselves, so the switch below has to
  // spread that group or it would drop them. Only a stored `true` counts as on; a missing value
  // shows as off.
  const { cfg, writeCfg } = useSpeech();
  return (
    <SectionCard
      title={t('Built-in chat commands')}
      hint={t(
        'Commands typed in chat. You can change the word to type and who can use it. For anything else, use Actions.',
      )}
    >
      <AutoGrid minColWidth={340}>
        {COMMANDS.map(([name, label]) => (
          <Command key={name} name={name} label={t(label)} />
        ))}
      </AutoGrid>
      <SwitchRow
        label={t('Reply in chat after a command')}
        hint={t(
          'Posts a short answer from your own account in the chat that asked: Twitch, Kick or YouTube. Off by default to avoid spam.',
        )}
        checked={cfg.commands.replyInChat === true}
        onChange={replyInChat => writeCfg({ commands: { ...cfg.commands, replyInChat } })}
      />
    </SectionCard>
  );
}

/**
 * The names of the triggers and the step are translated on their own and put into the sentence,
 * while "!discord" reads the same in each language. Being a function, it calls `t` on each render
 * and not once at loading.
 */
const ActionsCard = () => (
  <SectionCard title={t('Your own commands and redeems')}>
    <p className="sd-hint">
      {t(
        'To make {command} speak your Discord link, or a channel-point redeem speak its message, build an Action: a {chatTrigger} or {redeemTrigger} trigger with a {speakStep} step.',
        {
          command: '!discord',
          chatTrigger: t('Chat: Command'),
          redeemTrigger: t('Twitch: Channel point redeem'),
          speakStep: t('Speak'),
        },
      )}
    </p>
    <button type="button" className="ui-btn-secondary" onClick={() => openTab('triggers')}>
      {t('Open Actions')}
    </button>
  </SectionCard>
);

/** Other services know neither how long a message may be nor what viewers tell the voice. */
function OtherService() {
  // Selects just the engine from the live settings. Any engine but "native" brings up the notice,
  // which looks up the service's name by that engine. The cards under it stay editable, so their
  // values can be prepared before switching back.
  const engine = useLive('settings', ttsEngineOf);
  if (engine === 'native') return null;
  return (
    <Notice
      tone="warning"
      action={
        <NoticeButton isMain onClick={() => openTab('ttsEngine')}>
          {t('Change the voice service')}
        </NoticeButton>
      }
    >
      {t(
        '{service} speaks now. The length of messages and the chat commands below work with Built-in TTS only.',
        { service: SPEECH_SERVICES[engine] },
      )}
    </Notice>
  );
}

/** How far read-aloud may fall behind, and what viewers can tell it. */
export default function BehaviorPage() {
  // The notice speaks of the chat commands "below", so it has to stay above that card. The Actions
  // card is left out when `placeOf` finds no place for "triggers", since its button opens that
  // tab.
  return (
    <>
      <SpeechHead tab="ttsBehavior" />
      <OtherService />
      <QueueCard />
      <CommandsCard />
      {placeOf('triggers') && <ActionsCard />}
    </>
  );
}
