/*
 * Flattens one happening into the plain strings that a template may name. `tokensOf` copies the
 * fields of `TEXTS` and `NUMBERS` first and spreads roles and worked-out values over them
 * afterwards, so an entry further down wins over a copied one of the same name. Roles come from
 * `tiersOf`, while `platformEvent` decides which of the event's own tokens are filled.
 */
import { typedIn } from '#shared/chatCommands/calls.ts';
import { toText } from '#shared/settings/rules.ts';
import { numberOr } from './numberOr.ts';
import { platformEvent, SUBS } from './platformEvent.ts';
import type { Happening } from './run.ts';
import { tierOf } from './superChat.ts';
import { tiersOf } from './whoMayTrigger.ts';

/** What a template may name of the message behind a run. */
export type Tokens = Readonly<Record<string, string>>;

/** Tokens that are called like the field that they come from. */
const TEXTS = [
  'user',
  'uniqueId',
  'platform',
  'viewerPlatform',
  'text',
  'giftName',
  'giftId',
  'rewardTitle',
  'amountMicros',
  'currency',
  'tier',
  'months',
  'youtubeChannelId',
  'wheelResult',
  'timerName',
  'obsScene',
  'obsPreviousScene',
  'relayPlatform',
  'relayDestination',
  'relayError',
  'videoName',
  'question',
  'winnerLabel',
  'goalId',
  'goalTitle',
];

/** Each with its field. */
const NUMBERS = Object.entries({
  coins: 'coins',
  raidViewers: 'value',
  hypeLevel: 'level',
  hypeTotal: 'total',
  hypePercent: 'percent',
  obsBitrate: 'obsBitrateKbps',
  obsDroppedPct: 'obsDroppedPct',
  videoSeconds: 'videoSeconds',
  winnerVotes: 'winnerVotes',
  totalVotes: 'totalVotes',
  goalCurrent: 'current',
  goalTarget: 'target',
  goalPercent: 'percent',
});

/**
 * Values become text before the test, so what `toText` leaves empty is passed over. With nothing
 * left, the result is an empty string, not undefined.
 */
const firstOf = (...values: unknown[]) => values.map(toText).find(Boolean) ?? '';

/** A renewal tells its months where a new subscription tells its tier. */
function subscription({ tier, value }: Happening) {
  // A tier of "2000" gives the digit 2 and so "T2". Any other form is looked for in `value`, where
  // "T3" gives 3; without a digit there either, the tier's own text stays as it is.
  const digit = /^(\d)000$/.exec(toText(tier))?.[1] ?? /t(\d)/i.exec(toText(value))?.[1];
  return {
    subTier: digit ? `T${digit}` : toText(tier),
    subMonths: /(\d+)\s*mo/i.exec(toText(value))?.[1] ?? '',
  };
}

function roleTokens(message: Happening) {
  const { broadcaster, mod, vip, sub, follower } = tiersOf(message);
  // The order matters: `permissionTier` is the first key that holds true, so a broadcaster, who is
  // also `sub` and `follower`, is still called broadcaster. `everyone` must stay last and true,
  // since the `!` after `find` relies on a hit.
  const tiers = { broadcaster, mod, vip, sub, follower, everyone: true };
  return {
    role: toText(message.role).toLowerCase(),
    isBroadcaster: String(broadcaster),
    isModerator: String(mod),
    isVip: String(vip),
    isSubscriber: String(sub),
    isFollower: String(follower),
    permissionTier: Object.entries(tiers).find(([, has]) => has)![0],
  };
}

export function tokensOf(message: Happening): Tokens {
  const event = platformEvent(message);
  // The first word is the command itself and is dropped: "!so anna 5" leaves "anna" and "5" for
  // `arg1` and `arg2`, and `arg3` to `arg5` stay empty. A sixth word is found in `args` alone.
  const [, ...words] = typedIn(message).trim().split(/\s+/);
  // A false condition spreads nothing. So `tier` keeps its copied text unless the event is a
  // superchat, and `subTier` and `subMonths` are absent, not empty, outside Twitch's events in
  // `SUBS`.
  return {
    ...Object.fromEntries(TEXTS.map(name => [name, toText(message[name])])),
    ...Object.fromEntries(NUMBERS.map(([name, field]) => [name, String(numberOr(0, message[field]))])),
    ...roleTokens(message),
    // Not every platform tells them under these names.
    userName: firstOf(message.userName, message.userLogin),
    userId: firstOf(message.userId, message.platformUserId),
    // Gifts on YouTube have a count alone.
    value: firstOf(message.value, message.repeatCount),
    repeatCount: String(numberOr(1, message.repeatCount)),
    bits: event?.eventClass === 'cheer' ? String(event.money?.value ?? 0) : '',
    ...(event?.eventClass === 'superchat' && { tier: String(tierOf(message.tier, event.money)) }),
    ...(message.platform === 'twitch' &&
      SUBS.some(one => one === event?.eventClass) &&
      subscription(message)),
    redeemInput: firstOf(message.userInput, message.input),
    fromUser: firstOf(message.fromUser, message.from_broadcaster_user_name),
    fromUserLogin: firstOf(message.fromUserLogin, message.from_broadcaster_user_login, message.fromUser),
    args: words.join(' '),
    ...Object.fromEntries([1, 2, 3, 4, 5].map(place => [`arg${place}`, words[place - 1] ?? ''])),
  };
}
