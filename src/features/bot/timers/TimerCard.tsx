/*
 * Draws one timer as a card that folds open: closed it shows the name and the first message, open
 * it holds the fields in groups. Each group gets the timer and one onChange, and hands back just
 * the fields it changed. These are laid over the newest stored list by the timer's id, and the
 * settings then bring the changed timer back as a prop. Whether the card is open belongs to the
 * parent, while the outcome of sending now is kept here through useSendNow.
 */
import { memo } from 'react';
import { changeById, removeById } from '#shared/byId.ts';
import type { BotTimer } from '#shared/settings/sendaroBot/index.ts';
import { Notice, SelectMenu, TagListInput } from '../../../components/controls/index.ts';
import { msg, t, tp } from '../../../i18n/index.ts';
import { BOT_ACCOUNT, optionsOf } from '../parts/choices.ts';
import { EntryCard, toggleText } from '../parts/EntryCard.tsx';
import { BotRow, NumberRow, SwitchLine } from '../parts/rows.tsx';
import { useBotEdits } from '../useBot.ts';
import { Messages } from './Messages.tsx';
import { Schedule } from './Schedule.tsx';
import { searchTwitchCategories } from './searchCategories.ts';
import { useSendNow } from './useSendNow.ts';

/**
 * What a timer's account can be. The first choice, which new timers start with, leaves it to the
 * bot's general setting.
 */
const ACCOUNTS = [
  {
    value: 'inherit',
    label: msg('Same as the bot'),
    hint: msg('The account chosen under General, Who posts.'),
  },
  BOT_ACCOUNT,
  { value: 'broadcaster', label: msg('Broadcaster (you)'), hint: msg('Post as your own channel account.') },
] as const;

/**
 * Shared by the groups below. onChange takes a part of a timer, so a group needn't know or repeat
 * the other fields.
 */
interface PartProps {
  timer: BotTimer;
  onChange: (fields: Partial<BotTimer>) => void;
}

/**
 * The limits on the number fields belong to this form: an interval from 1 to 180 minutes, while
 * the other three may be 0, which adds no extra, no first wait or no need for chat messages.
 */
const Timing = ({ timer, onChange }: PartProps) => (
  <section className="bot-group">
    <h3>{t('Timing')}</h3>
    <div className="bot-columns">
      <NumberRow
        label={t('Every (minutes)')}
        min={1}
        max={180}
        value={timer.intervalMin}
        onChange={intervalMin => onChange({ intervalMin })}
      />
      <NumberRow
        label={t('Random extra')}
        hint={t('Adds up to this many minutes to each wait, so posts feel less robotic.')}
        min={0}
        max={60}
        value={timer.intervalJitterMin}
        onChange={intervalJitterMin => onChange({ intervalJitterMin })}
      />
      <NumberRow
        label={t('First post after')}
        hint={t("Minutes to wait before the first post, so several timers don't all post at once.")}
        min={0}
        max={120}
        value={timer.offsetMin}
        onChange={offsetMin => onChange({ offsetMin })}
      />
      <NumberRow
        label={t('Wait for chat messages')}
        hint={t(
          'Posts in a chat only after this many messages there since its last post, so that quiet chats are left alone.',
        )}
        min={0}
        max={100}
        value={timer.minChatLines}
        onChange={minChatLines => onChange({ minChatLines })}
      />
    </div>
  </section>
);

/**
 * Conditions that hold a timer back. An empty category list means any category, and a timer
 * without a schedule is passed on as it is, since Schedule brings its own starting value.
 */
const Limits = ({ timer, onChange }: PartProps) => (
  <section className="bot-group">
    <h3>{t('Only post')}</h3>
    <SwitchLine
      label={t('Once per stream')}
      hint={t('Goes quiet once every message has posted this stream.')}
      checked={timer.noRepeatPerStream}
      onChange={noRepeatPerStream => onChange({ noRepeatPerStream })}
    />
    <SwitchLine
      label={t('While live')}
      checked={timer.onlyWhenLive}
      onChange={onlyWhenLive => onChange({ onlyWhenLive })}
    />
    <BotRow label={t('In these categories')}>
      <TagListInput
        value={timer.games}
        placeholder={t('Search Twitch categories')}
        emptyText={t('Any category.')}
        search={searchTwitchCategories}
        failMessage={t(
          "Couldn't search Twitch: connect Twitch in Platforms, or type the category exactly as Twitch shows it.",
        )}
        maxItems={30}
        maxLength={80}
        onChange={games => onChange({ games })}
      />
    </BotRow>
    <Schedule schedule={timer.schedule} onChange={schedule => onChange({ schedule })} />
  </section>
);

/**
 * onOpen takes the id, so that the parent can give the same function to all its cards. A function
 * made anew per card and draw would defeat the memo below.
 */
interface TimerCardProps {
  timer: BotTimer;
  open: boolean;
  isNew: boolean;
  onOpen: (id: string, open: boolean) => void;
}

/** There may be a hundred: a letter typed in one draws no other. */
export const TimerCard = memo(({ timer, open, isNew, onOpen }: TimerCardProps) => {
  // The timer prop has to keep its identity while nothing in it changed, since memo compares props
  // by reference.
  const { id, messages, enabled, intervalMin } = timer;
  const { result, send } = useSendNow(id);
  // Just the edits and not the settings: reading those here would draw this card again at a change
  // in another timer.
  const { patch } = useBotEdits();
  // Starts from the newest list and not from the drawn timer, so two quick edits, or an edit in
  // another card, don't undo each other. The id finds the timer even if its place in the list has
  // moved.
  const onChange = (fields: Partial<BotTimer>) =>
    patch(newest => ({ timers: changeById(newest.timers, id, fields) }));
  // The fallback is for display and is not stored. The name box gets timer.name itself, so that an
  // emptied box stays empty and shows its placeholder.
  const name = timer.name || t('Timer [bot]');
  // False for a single message, which the filter in the summary drops. With 15 minutes and three
  // messages the summary is "Every 15 min · 3 messages", with one message just "Every 15 min".
  const count = messages.length > 1 && tp(messages.length, '{count} message', '{count} messages');
  // True for an empty list as well. ['', ' '] is blank, ['', 'Hi'] is not; runningTimers in
  // standing.ts draws the same line, so a card with this notice isn't counted as running there.
  const isBlank = messages.every(text => !text.trim());
  return (
    <EntryCard
      name={name}
      isNew={isNew}
      enabled={enabled}
      onSwitch={on => onChange({ enabled: on })}
      open={open}
      onToggle={() => onOpen(id, !open)}
      lead={
        open && (
          <input
            className="ui-input bot-name"
            aria-label={t('Timer name')}
            placeholder={t('Timer name')}
            maxLength={80}
            value={timer.name}
            onChange={({ target }) => onChange({ name: target.value })}
          />
        )
      }
      title={
        !open && (
          <>
            <b translate="no">{name}</b>
            <span translate="no">{messages[0]}</span>
          </>
        )
      }
      summary={[t('Every {n} min', { n: intervalMin }), count].filter(Boolean).join(' · ')}
      toggleTitle={toggleText(open, t('Edit this timer'))}
      actions={
        <>
          {result === 'sent' && (
            <span className="bot-sent" role="status">
              {t('✓ Sent')}
            </span>
          )}
          <button
            type="button"
            className="ui-btn-secondary ui-btn-sm"
            disabled={result === 'sending'}
            title={t('Post this timer in chat right now, ignoring its schedule')}
            onClick={send}
          >
            {result === 'sending' ? t('Sending…') : t('Send now')}
          </button>
        </>
      }
      removeTitle={t('Remove timer')}
      onRemove={() => patch(newest => ({ timers: removeById(newest.timers, id) }))}
      notes={
        <>
          {typeof result === 'object' && result && <Notice tone="danger">{result.error}</Notice>}
          {enabled && isBlank && (
            <Notice>{t('Type a message for this timer. Until then it posts nothing.')}</Notice>
          )}
        </>
      }
    >
      <Messages timer={timer} onChange={onChange} />
      <Timing timer={timer} onChange={onChange} />
      <Limits timer={timer} onChange={onChange} />
      <section className="bot-group">
        <h3>{t('Delivery')}</h3>
        <BotRow label={t('Post as')}>
          <SelectMenu
            size="md"
            value={timer.account}
            options={optionsOf(ACCOUNTS)}
            onChange={account => onChange({ account })}
          />
        </BotRow>
      </section>
    </EntryCard>
  );
});
