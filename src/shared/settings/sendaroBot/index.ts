/** The chat bot. */
import { msg } from '../../msg.ts';
import {
  group,
  isList,
  isObject,
  itemsOf,
  type Kept,
  list,
  newId,
  notFalse,
  oneOf,
  onlyTrue,
  plainId,
  record,
  type Switches,
  sentSwitches,
  switches,
  text,
  toNumber,
  toText,
  trimmed,
  truthy,
  when,
  whole,
} from '../rules.ts';
import { section } from '../schema.ts';
import { autoMod } from './autoMod.ts';
import { commands, customCommands, everywhere } from './commands.ts';

/**
 * The arguments are only the defaults; the bounds are the same for each platform. One sent field
 * completes a rule: for Twitch, `maxMessages: 500` becomes 100, and 30, 50 and "newest" are added.
 */
const rateLimit = (maxMessages: number, perSeconds: number, queueMax: number) =>
  record({
    maxMessages: whole(1, 100, maxMessages),
    perSeconds: whole(1, 600, perSeconds),
    queueMax: whole(0, 500, queueMax),
    /** Which message a full queue drops. */
    onDrop: oneOf(['newest', 'oldest']),
  });
export type RateLimitRule = Kept<ReturnType<typeof rateLimit>>;

/** The rotation. Older timers hold a single `message`. */
function messages(value: unknown): string[] {
  // The cut comes before the filter, so blank entries among the first 30 use up places. `trim` is
  // only a test here: the message goes on as `text` returned it.
  return itemsOf(value)
    .slice(0, 30)
    .map(text(500))
    .filter(message => message.trim());
}

const hours = group({
  enabled: onlyTrue,
  /** 0 is Sunday. */
  days: value => {
    // What isn't a number must go before the clamp, whose fallback 0 would turn it into Sunday.
    const days = itemsOf(value).map(toNumber).filter(Number.isFinite);
    // Clamped before the `Set`, so that days which land on the same bound merge: [3, 3, 9, -1]
    // gives 3, 6 and 0, then sorted [0, 3, 6].
    return [...new Set(days.map(whole(0, 6, 0)))].sort((a, b) => a - b);
  },
  startHour: whole(0, 23, 0),
  endHour: whole(0, 24, 0),
});
export type TimerSchedule = Kept<typeof hours>;

const timer = record({
  id: value => plainId(value) || newId('tmr_'),
  name: text(80, 'Timer'),
  messages,
  cycleMode: oneOf(['sequential', 'random']),
  intervalMin: whole(1, 1440, 10),
  /** Up to this much is added to each wait. */
  intervalJitterMin: whole(0, 240, 0),
  offsetMin: whole(0, 1440, 0),
  /** Chat lines that must come between two posts. */
  minChatLines: whole(0, 1000, 5),
  noRepeatPerStream: onlyTrue,
  onlyWhenLive: onlyTrue,
  account: oneOf(['inherit', 'bot', 'broadcaster']),
  /** Categories that it posts in; none: any. */
  games: value => (list(30, trimmed(80))(value) ?? []).filter(Boolean),
  // Anything but an object gives undefined, and the timer then has no `schedule` at all, unlike
  // one whose schedule is there but switched off.
  schedule: (value): TimerSchedule | undefined => (isObject(value) ? hours(value) : undefined),
  enabled: notFalse,
});
export type BotTimer = Kept<typeof timer>;

export function botTimer(value: unknown): BotTimer | undefined {
  // A `messages` list wins, even an empty one; only without it does the older `message` become a
  // list of one. The spread makes a new object, so the sent one stays unchanged.
  const single = isObject(value) && !isList(value.messages);
  return timer(single ? { ...value, messages: [value.message] } : value);
}

/**
 * Goes through `botTimer`, not `timer`, which would find no list in an older item and leave it
 * without messages.
 */
export const botTimers = list(100, botTimer);

export const redemption = record({
  id: value => plainId(value) || newId('rd_'),
  name: trimmed(50),
  cost: whole(0, 100_000_000, 100),
  message: text(300),
  enabled: notFalse,
});
export type Redemption = Kept<typeof redemption>;
export const redemptions = list(100, redemption);

const tier = record({ name: trimmed(40), threshold: whole(0, 100_000_000, 0) });
export const rankTiers = list(20, tier);
/**
 * `usualRanks` in usualWords.ts translates these only while all names, in this order, equal its
 * own list. A name changed here alone would count as the streamer's wording.
 */
const firstTiers = [
  { name: 'Newcomer', threshold: 0 },
  { name: 'Regular', threshold: 10 },
  { name: 'Veteran', threshold: 50 },
  { name: 'Legend', threshold: 150 },
];

/**
 * A record, so one sent field saves them all: `{ name: 'gems' }` also stores `intervalMin` 5 and
 * `winChance` 45. The name "points" is also the mark by which `currencyName` knows to translate
 * it.
 */
const points = record({
  enabled: onlyTrue,
  platforms: switches({ twitch: true, kick: false, tiktok: false, youtube: false }),
  name: trimmed(30, 'points'),
  intervalMin: whole(1, 1440, 5),
  amountPerInterval: whole(0, 1_000_000, 10),
  subMultiplier: whole(1, 100, 2),
  /** How long a viewer counts as there after a chat line. */
  activeWindowMin: whole(1, 1440, 15),
  gambling: group({
    enabled: onlyTrue,
    winChance: whole(1, 99, 45),
    minBet: whole(1, 1_000_000, 10),
    maxBet: whole(1, 100_000_000, 10_000),
    rouletteSurvive: whole(1, 99, 60),
    rouletteTimeoutSec: whole(1, 86_400, 60),
  }),
  betting: group({ enabled: onlyTrue }),
  ranks: group({
    enabled: onlyTrue,
    basis: oneOf(['watchtime', 'points']),
    tiers: value => {
      const tiers = rankTiers(value) ?? [];
      // A missing list ends here as well as an empty one. The copy keeps a change to one config's
      // tiers out of the shared `firstTiers`.
      return tiers.length ? tiers : structuredClone(firstTiers);
    },
  }),
});

/**
 * 3 to 25 characters: the first, then 2 to 24 more, so "ab" fails. Without the `g` flag, `test`
 * keeps no position between calls.
 */
const PAGE_NAME = /^[a-z0-9][a-z0-9_-]{2,24}$/;
/**
 * Repeats the rule of `PAGE_NAME`, so the two must change together. The end is anchored: an
 * address with `?x=1` after `commands` fails.
 */
const PAGE_URL = /^https?:\/\/[^\s/]{1,200}\/u\/[a-z0-9][a-z0-9_-]{2,24}\/commands$/;
/** Blank or malformed text leaves the stored one: a page may still hold the time before the account filled it in. */
const matching = (pattern: RegExp) => when(value => pattern.test(toText(value)), toText);

/**
 * A section adds no settings that weren't sent, while a `record` in it is completed once any of it
 * is sent. usualWords.ts takes the English replies from `defaults`: after a text changes here,
 * configs that saved the old one no longer match and stay untranslated.
 */
export const sendaroBot = section({
  enabled: notFalse,
  account: oneOf(['bot', 'broadcaster']),
  platforms: sentSwitches({ ...everywhere, instagram: false, kofi: false }),
  logMax: whole(20, 1000, 200),
  commandsListMode: oneOf(['public', 'role']),
  /** Twitch: only real followers may use followers' commands. */
  strictFollowerCheck: truthy,
  /** The least time between two timers. */
  timerSpacingSec: whole(0, 3600, 0),
  rateLimits: section<Record<string, ReturnType<typeof rateLimit>>>({
    tiktok: rateLimit(2, 15, 20),
    twitch: rateLimit(20, 30, 50),
    kick: rateLimit(10, 30, 50),
    youtube: rateLimit(1, 60, 5),
  }),
  commands,
  customCommands,
  timers: botTimers,
  points,
  greetings: record({
    enabled: onlyTrue,
    platforms: switches(everywhere),
    firstTime: group({ enabled: notFalse, template: text(300, msg('Welcome to the stream, @{user}! 👋')) }),
  }),
  creditLine: record({
    enabled: onlyTrue,
    platforms: switches({ twitch: false, tiktok: false, kick: true, youtube: true }),
  }),
  /** The public page that lists the commands. */
  commandsPage: section({
    enabled: onlyTrue,
    showMods: onlyTrue,
    reply: oneOf(['both', 'link', 'list']),
    name: matching(PAGE_NAME),
    url: matching(PAGE_URL),
  }),
  loyaltyStore: section({ redemptions }),
  autoMod,
  raid: record({
    autoShoutout: onlyTrue,
    autoAdSnooze: onlyTrue,
    shoutoutTemplate: text(300, msg('Thanks for the raid @{user} !')),
  }),
  ads: record({
    alertOnStart: notFalse,
    startTemplate: text(
      300,
      msg(
        'Twitch ad break (up to {value} seconds). Not everyone gets ads, and subs never do. The stream keeps going!',
      ),
    ),
  }),
});

/**
 * Plain starting values, without the bounds of `rateLimit`. They differ from the bot's own:
 * YouTube gets 5 messages in 30 seconds here, 1 in 60 there.
 */
const replies = (maxMessages: number, perSeconds: number, queueMax: number) => ({
  maxMessages,
  perSeconds,
  queueMax,
  onDrop: 'newest',
});

/** Chat replies of older versions. They give the bot its first settings where it has none. */
export const chatEvents = section({
  enabled: true,
  platforms: { twitch: true, tiktok: true, kick: true, youtube: true, kofi: false } as Switches,
  logMax: 200,
  rateLimits: {
    tiktok: replies(2, 15, 20),
    twitch: replies(20, 30, 50),
    kick: replies(10, 30, 50),
    youtube: replies(5, 30, 50),
  },
});
