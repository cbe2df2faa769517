/*
 * Defines the cleanup rules, the three levels that bundle them, and the way between the two. A
 * rule knows how to read its state from the settings and which patch switches it, so the panel and
 * the levels need no knowledge of setting names. levelPatch turns a level into settings, and
 * levelOf goes back by scoring how much of each level the settings share. Levels refer to rules by
 * id.
 */
import { msg } from '#shared/msg.ts';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';

export type Rules = Partial<ReadAloudRules>;

export interface CleanupRule {
  id: string;
  label: string;
  /** Leaves out the whole message, and not just a part of it. */
  skips: boolean;
  /** What it does, for the summary. */
  does: string;
  /**
   * Has to cope with settings that lack the value, since every field of Rules is optional.
   */
  isOn: (rules: Rules) => boolean;
  /** What switching it writes. */
  patch: (on: boolean) => Rules;
}

/**
 * The names of the settings that are booleans, so `rule` can't be given a number such as
 * maxLength. The `-?` keeps undefined out of the resulting union.
 */
type Switch = {
  [Name in keyof ReadAloudRules]-?: ReadAloudRules[Name] extends boolean | undefined ? Name : never;
}[keyof ReadAloudRules];

/**
 * Builds a rule on one boolean setting. Unless told otherwise, a missing value counts as off.
 */
const rule = (
  id: string,
  name: Switch,
  skips: boolean,
  label: string,
  does: string,
  isOn = (rules: Rules) => rules[name] === true,
): CleanupRule => ({ id, label, skips, does, isOn, patch: on => ({ [name]: on }) });

export const CLEANUP_RULES: readonly CleanupRule[] = [
  rule('cmd', 'skipCommands', true, msg('Is a command, like !lurk'), msg('Skips commands')),
  rule('link', 'skipLinks', true, msg('Has a link in it'), msg('Skips messages with links')),
  rule(
    'emo',
    'skipEmoteOnly',
    true,
    msg('Has no letters, like emoji or 100'),
    msg('Skips messages without letters'),
  ),
  {
    ...rule(
      'bot',
      'readAutomatedMessages',
      true,
      msg('Comes from your bot or timers'),
      msg('Skips your bot and timers'),
      rules => rules.readAutomatedMessages !== true,
    ),
    // The setting says what is read, while the switch says what is skipped, so this and `isOn` are
    // both reversed. Switching the rule on writes false.
    patch: on => ({ readAutomatedMessages: !on }),
  },
  rule('dup', 'skipDuplicate', true, msg('Repeats the message before it'), msg('Skips repeats')),
  rule('url', 'stripUrls', false, msg('Take out links, read the rest'), msg('Takes out links')),
  rule('emoji', 'stripEmojis', false, msg('Take out emoji'), msg('Takes out emoji')),
  rule(
    'emote',
    'stripTwitchEmotes',
    false,
    msg('Take out emotes'),
    msg('Takes out emotes'),
    rules => rules.stripTwitchEmotes !== false,
  ),
  rule('at', 'stripMentions', false, msg('Take out @names'), msg('Takes out @names')),
  rule('caps', 'lowercaseIfYelling', false, msg('Calm down ALL CAPS'), msg('Calms ALL CAPS')),
  {
    id: 'rep',
    label: msg('Shorten nooooooo to nooo'),
    skips: false,
    does: msg('Shortens nooooo to nooo'),
    // The number doubles as the switch: 0 is off, a missing value counts as 3. Switching off and
    // on again, or applying a level that has this rule, puts a custom 5 back to 3.
    isOn: ({ collapseRepeats = 3 }) => collapseRepeats > 0,
    patch: on => ({ collapseRepeats: on ? 3 : 0 }),
  },
];

type LevelId = 'light' | 'balanced' | 'strict';
export interface CleanupLevel {
  id: LevelId;
  label: string;
  note: string;
  /** Inside a sentence. */
  word: string;
  /**
   * Ids of the rules that are on; the others count as off. An id that matches no rule is ignored
   * without an error.
   */
  on: readonly string[];
  maxLength: number;
  truncateLong: boolean;
}

const BALANCED = ['cmd', 'link', 'emo', 'bot', 'dup', 'emoji', 'emote', 'caps', 'rep'];

/**
 * Goes from mild to strict, and levelOf relies on that order when scores are equal.
 */
export const CLEANUP_LEVELS: readonly CleanupLevel[] = [
  {
    id: 'light',
    label: msg('Light [level]'),
    note: msg('Reads nearly everything'),
    word: msg('light'),
    on: ['cmd', 'bot', 'url'],
    maxLength: 300,
    truncateLong: true,
  },
  {
    id: 'balanced',
    label: msg('Balanced'),
    note: msg('Good for most streams'),
    word: msg('balanced'),
    on: BALANCED,
    maxLength: 200,
    truncateLong: false,
  },
  {
    id: 'strict',
    label: msg('Strict'),
    note: msg('Quiet, clean, short'),
    word: msg('strict'),
    on: [...BALANCED, 'at'],
    maxLength: 120,
    truncateLong: false,
  },
];

/** How much of a level the rules have, of the eleven rules and the two settings of the length. */
function scoreOf({ on, ...level }: CleanupLevel, rules: Rules) {
  // The defaults let settings without a length match balanced on both points.
  const { maxLength = 200, truncateLong = false } = rules;
  const agreeing = CLEANUP_RULES.filter(({ id, isOn }) => isOn(rules) === on.includes(id)).length;
  return agreeing + Number(maxLength === level.maxLength) + Number(truncateLong === level.truncateLong);
}

/** The level that the rules come closest to, and whether they are just that. */
export function levelOf(rules: Rules): { level: CleanupLevel; isExact: boolean } {
  const scores = CLEANUP_LEVELS.map(level => scoreOf(level, rules));
  // indexOf takes the first of equal scores, so a tie goes to the milder level. Empty settings
  // score 7 for light, 7 for balanced and 5 for strict, which gives light, not exact. An exact
  // match needs all 13 points: 11 rules and 2 length settings.
  const best = Math.max(...scores);
  return { level: CLEANUP_LEVELS[scores.indexOf(best)]!, isExact: best === CLEANUP_RULES.length + 2 };
}

/**
 * Writes the rules that are off as well, so nothing of an earlier level stays on. Light, for
 * example, sets skipLinks to false and collapseRepeats to 0.
 */
export const levelPatch = ({ on, maxLength, truncateLong }: CleanupLevel): Rules =>
  Object.assign({ maxLength, truncateLong }, ...CLEANUP_RULES.map(({ id, patch }) => patch(on.includes(id))));

/** The items of a text in which words or names are listed. */
export const listed = (text = '') =>
  text
    .split(/[,\n]/)
    .map(item => item.trim())
    .filter(Boolean);
