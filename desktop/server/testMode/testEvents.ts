/*
 * Builds platform events for tests out of loosely typed parameters. The small readers at the top
 * turn unknown input into text or numbers with defaults, event() adds the common fields, and the
 * makers below fill in what is particular to a platform and type. streamEvent and preview look
 * their makers up by name and answer with a string, instead of throwing, when there is none.
 */
import type { PlatformId } from '#shared/platforms/ids.ts';
import type { PlatformEvent } from '#shared/records.ts';
import * as samples from './testSamples.ts';

/** Sample records in exactly the shape that each platform's connector sends. */

/** What was asked for, by anyone. */
export type Params = Record<string, unknown>;

/**
 * The list must not be empty: the cast would hide an undefined.
 */
export const pick = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)] as T;
/**
 * Strings and numbers pass, and 0 becomes "0"; an empty string, null, a boolean or an object takes
 * the fallback.
 */
export const text = (value: unknown, fallback: string) =>
  (typeof value === 'string' || typeof value === 'number') && value !== '' ? String(value) : fallback;
/** Without bounds; what is missing, empty or no number takes the default. */
const number = (value: unknown, fallback: number) => {
  // Number('') and Number(null) are 0, so what text() turns down has to become NaN first, or a
  // missing value would count as zero instead of taking the default.
  const read = text(value, '') === '' ? Number.NaN : Number(value);
  return Number.isFinite(read) ? read : fallback;
};
/** A whole number of at least 1. */
const count = (value: unknown, fallback: number) =>
  Math.max(1, Math.floor(number(value, fallback) || fallback));

/**
 * The fields come after user and may replace it, while timestamp and id come last and can't be set
 * by a caller. The random fraction keeps ids apart when several events are made in the same
 * millisecond.
 */
export const event = (platform: PlatformId, type: string, fields: Params = {}): PlatformEvent => ({
  kind: 'event',
  type,
  platform,
  user: null,
  ...fields,
  timestamp: Date.now(),
  id: Date.now() + Math.random(),
});

/** Between 1 and 50. */
export const likeCount = (params: Params) => Math.min(50, count(params.count, 6));

/**
 * A function, so that several likes or joins in a row come from different viewers.
 */
const tiktokViewer = () => ({ user: pick(samples.TIKTOK_NAMES), avatarUrl: null });
/** TikTok tells the taps of one viewer together. */
export const likes = (taps: number) => event('tiktok', 'like', { ...tiktokViewer(), value: taps });
/**
 * The viewer comes from TikTok's names whatever platform is given.
 */
export const join = (platform: PlatformId = 'tiktok') =>
  event(platform, 'join', { ...tiktokViewer(), badges: [], value: null });

/**
 * The defaults build on each other: the sender's name also serves as uniqueId, and coins are price
 * times repeats, so 5 diamonds sent 3 times give 15 unless coins are passed. The numbers go
 * through number(), not count(), so a 0 stays 0.
 */
export function tiktokGift(params: Params) {
  const user = text(params.user, samples.SENDERS.tiktok);
  const giftName = text(params.giftName, 'Rose');
  const diamondCount = number(params.diamondCount, 1);
  const repeatCount = number(params.repeatCount, 1);
  return event('tiktok', 'gift', {
    user,
    uniqueId: text(params.uniqueId, user),
    userId: text(params.userId, '0'),
    avatarUrl: null,
    giftName,
    // Another gift has an id of its own, which the room's catalog may know.
    giftId: number(params.giftId, giftName === 'Rose' ? 5655 : 0),
    diamondCount,
    repeatCount,
    coins: number(params.coins, diamondCount * repeatCount),
    value: `${repeatCount}x ${giftName}`,
  });
}

/** The same by somebody else. */
export const by = <Event extends Params>(event: Event, user: string, userName = user.toLowerCase()) => ({
  ...event,
  user,
  userName,
  // The texts of an action for raids call them so.
  ...('fromUser' in event && { fromUser: user, fromUserLogin: userName }),
});

/**
 * Gets the user with its default already filled in, and returns just what the type adds to the
 * event.
 */
type Fields = (params: Params, user: string) => Params;

/**
 * A Map, unlike a plain object, finds nothing for inherited names such as "constructor", so an odd
 * type from outside is simply unknown.
 */
const TWITCH_EVENTS = new Map<string, Fields>([
  ['follow', () => ({ value: null })],
  ['sub', () => ({ value: 'Tier 1', tier: '1000', isGift: false })],
  [
    'gift',
    params => {
      // Read once, so that the shown value and giftCount agree: "3" gives "3x" and 3, and 2.7 is
      // cut to 2.
      const giftCount = count(params.count, 5);
      return { value: `${giftCount}x`, tier: '1000', giftCount };
    },
  ],
  [
    'cheer',
    params => {
      const bits = count(params.bits, 100);
      return { value: String(bits), bits };
    },
  ],
  [
    'raid',
    (params, user) => ({
      fromUser: user,
      fromUserLogin: user.toLowerCase(),
      fromUserId: '0',
      value: count(params.viewers, 10),
    }),
  ],
  [
    'reward',
    params => {
      // The title and the input each go out under two names, and both copies must stay the same.
      const title = text(params.title, 'Test reward');
      const input = text(params.input, '');
      return {
        userId: '0',
        value: title,
        redemptionId: '',
        rewardId: 'test-reward',
        rewardTitle: title,
        rewardCost: count(params.cost, 100),
        userInput: input,
        text: input,
      };
    },
  ],
]);

/**
 * Kick's events carry less than Twitch's, and the size of a raid is a string here but a number
 * there.
 */
const KICK_EVENTS = new Map<string, Fields>([
  ['follow', () => ({ value: null })],
  ['sub', () => ({ value: null })],
  ['gift', params => ({ value: `${count(params.count, 5)}x` })],
  ['raid', params => ({ value: String(count(params.viewers, 10)) })],
]);

/** An event of Twitch or Kick, or the reason why there is none. */
export function streamEvent(params: Params): PlatformEvent | string {
  const platform = text(params.platform, 'twitch');
  if (platform !== 'twitch' && platform !== 'kick') return 'platform must be twitch or kick';
  const type = text(params.type, 'follow');
  const fields = (platform === 'twitch' ? TWITCH_EVENTS : KICK_EVENTS).get(type);
  // The caller tells failure from success by the type of the answer: a string is the reason.
  if (!fields) return `${platform} has no "${type}" event`;
  const user = text(params.user, samples.SENDERS[platform]);
  // For Kick this is false, and spreading false adds nothing, so its events have no userName.
  const login = platform === 'twitch' && { userName: user.toLowerCase() };
  return event(platform, type, { user, ...login, ...fields(params, user) });
}

export function superChat(params: Params) {
  // usd wins over amountUsd, and 5 is the last resort. An amount of 4.99 shows as "$4.99" and is
  // sent as 4,990,000 micros; rounding removes what floating point may leave behind.
  const usd = number(params.usd, number(params.amountUsd, 5));
  return event('youtube', 'superchat', {
    user: text(params.user, samples.SENDERS.superchat),
    avatarUrl: null,
    text: text(params.text, 'thanks for the stream!'),
    value: text(params.value, `$${usd.toFixed(2)}`),
    amountMicros: Math.round(usd * 1_000_000),
    currency: text(params.currency, 'USD'),
    tier: number(params.tier, 3),
  });
}

/**
 * Any truthy milestone changes the type; the other fields are read the same way for both.
 */
export const membership = (params: Params) =>
  event('youtube', params.milestone ? 'member_milestone' : 'member', {
    user: text(params.user, samples.SENDERS.member),
    avatarUrl: null,
    tier: text(params.tier, 'Channel Member'),
    months: number(params.months, 1),
    isUpgrade: Boolean(params.isUpgrade),
  });

/**
 * count wins over repeatCount, with 5 when neither can be read as a number.
 */
export function giftedMemberships(params: Params) {
  const repeatCount = number(params.count, number(params.repeatCount, 5));
  return event('youtube', 'gift', {
    user: text(params.user, samples.SENDERS.memberships),
    avatarUrl: null,
    giftName: 'Membership',
    tier: text(params.tier, 'Channel Member'),
    repeatCount,
    value: `${repeatCount}x Membership`,
  });
}

/**
 * The samples are fixed, but they are wrapped in functions so that each preview gets a timestamp
 * and id of its own.
 */
const SUPPORTERS = new Map<string, () => PlatformEvent>([
  ['follow', () => event('kick', 'follow', { user: samples.SUPPORTERS.follow, value: null })],
  [
    'sub',
    () =>
      event('twitch', 'sub', {
        user: samples.SUPPORTERS.sub,
        value: 'Tier 1',
        tier: '1000',
        isGift: false,
      }),
  ],
  [
    'gift',
    () => event('twitch', 'gift', { user: samples.SUPPORTERS.gift, value: '5x', tier: '1000', giftCount: 5 }),
  ],
  ['cheer', () => event('twitch', 'cheer', { user: samples.SUPPORTERS.cheer, value: '500', bits: 500 })],
  ['raid', () => event('twitch', 'raid', { user: samples.SUPPORTERS.raid, value: 128 })],
  [
    'tiktokgift',
    () =>
      event('tiktok', 'gift', {
        user: samples.SUPPORTERS.tiktokgift,
        giftName: 'Rose',
        diamondCount: 1,
        repeatCount: 12,
        coins: 12,
        value: '12x Rose',
      }),
  ],
  [
    'superchat',
    () =>
      event('youtube', 'superchat', {
        user: samples.SUPPORTERS.superchat,
        value: '$10.00',
        amountMicros: 10_000_000,
        currency: 'USD',
      }),
  ],
  [
    'tip',
    () =>
      event('kofi', 'kofi_tip', { user: samples.SUPPORTERS.tip, value: '$5', amount: 5, currency: 'USD' }),
  ],
]);

/** What an editor's preview shows, or the reason why there is nothing to show. */
export function preview(kind: string, params: Params): PlatformEvent[] | string {
  // Ten likes become ten events of one tap, not one event of ten, each with its own random viewer.
  // likeCount keeps the list between 1 and 50.
  if (kind === 'like') return Array.from({ length: likeCount(params) }, () => likes(1));
  if (kind === 'join') return [join()];
  if (kind !== 'supporter') return `no preview test for "${kind}"`;
  // Keys in SUPPORTERS are lower case, so "TikTokGift" finds its sample too.
  const type = text(params.type, 'follow').toLowerCase();
  const make = SUPPORTERS.get(type);
  return make ? [make()] : `no preview test for a "${type}" event`;
}
