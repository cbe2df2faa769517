/*
 * Holds the choices offered in the bot's select boxes and turns them into options. The tables keep
 * msg texts, as they are built once on import; optionsOf translates them at each call, so it has
 * to run while rendering to follow the language.
 */
import { msg } from '#shared/msg.ts';
import { WHO_FOLLOWS } from '#shared/whoFollows.ts';
import type { SelectOption } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';

interface Choice<Value extends string> {
  /**
   * Kept as a literal type, so a select built from a table accepts only that table's values.
   */
  value: Value;
  label: string;
  /**
   * Joined with the note by a space; with neither of them the option's hint is an empty string.
   */
  hint?: string;
  /** Where the choice means less than it says. */
  note?: string;
}

/** A table of choices in the reader's language. */
export const optionsOf = <Value extends string>(choices: readonly Choice<Value>[]): SelectOption<Value>[] =>
  choices.map(({ value, label, hint, note }) => ({
    value,
    label: t(label),
    hint: [hint, note].flatMap(text => (text ? [t(text)] : [])).join(' '),
  }));

/** One of those who can post. */
export const BOT_ACCOUNT = {
  value: 'bot',
  label: msg('Sendaro Bot'),
  hint: msg('The shared bot, which is sendarogg on Twitch.'),
} as const;

/**
 * Runs from the widest circle to the narrowest. whyUnchecked compares against 'everyone' and
 * 'follower' and writes 'sub', so these values can't be renamed here alone.
 */
export const PERMISSIONS = [
  { value: 'everyone', label: msg('Everyone'), hint: msg('Anyone in chat.') },
  {
    value: 'follower',
    label: msg('Followers+'),
    hint: msg('Followers, subscribers and mods.'),
    note: WHO_FOLLOWS,
  },
  { value: 'sub', label: msg('Subs+'), hint: msg('Subscribers, members and mods.') },
  { value: 'mod', label: msg('Mods+'), hint: msg('Your moderators and you.') },
  { value: 'broadcaster', label: msg('Broadcaster'), hint: msg('Only you.') },
] as const;

/**
 * Here the chosen role is spared by a single filter, hence 'none' in place of 'everyone'.
 */
export const EXEMPTIONS = [
  { value: 'none', label: msg('No one'), hint: msg('Everyone below the trusted role is checked.') },
  {
    value: 'follower',
    label: msg('Followers+'),
    hint: msg('Followers, subscribers and mods.'),
    note: WHO_FOLLOWS,
  },
  { value: 'sub', label: msg('Subs+'), hint: msg('Subscribers, members and mods.') },
  { value: 'mod', label: msg('Mods only'), hint: msg('Your moderators.') },
] as const;

export const PENALTIES = [
  { value: 'delete', label: msg('Delete message'), hint: msg('The viewer can keep chatting.') },
  { value: 'timeout', label: msg('Timeout user'), hint: msg("They can't chat for a while.") },
  { value: 'ban', label: msg('Ban user'), hint: msg("They can't chat any more, until you unban them.") },
] as const;

/**
 * Spreads the penalties, so one added there is offered here as well, after the warning.
 */
export const STEPS = [
  { value: 'warn', label: msg('Warn'), hint: msg('The message stays, and the bot answers it.') },
  ...PENALTIES,
] as const;
