/*
 * Maps new Rumble items to the app's chat lines and events. `byOwnClock` comes first, so that the
 * times are right when `toMessages` copies them; an item without a time gets the present moment.
 */
import type { ChatLine, PlatformEvent, Role } from '#shared/records.ts';
import { KINDS, type RumbleItems } from './answer.ts';

/**
 * Compared with badges that `parse` has already put in lower case.
 */
const SUB_BADGES = ['subscriber', 'recurring_subscription', 'locals', 'locals_supporter', 'premium'];

/**
 * The broadcaster wins where someone also has the moderator badge.
 */
function roleOf(badges: string[]): Role | null {
  if (badges.includes('admin') || badges.includes('owner')) return 'broadcaster';
  return badges.includes('moderator') ? 'mod' : null;
}

const lineOf = ({ user, text, at, badges }: RumbleItems['messages'][number]): ChatLine => ({
  kind: 'chat',
  platform: 'rumble',
  user,
  text,
  timestamp: at || Date.now(),
  role: roleOf(badges),
  isModerator: badges.includes('moderator'),
  isSubscriber: badges.some(badge => SUB_BADGES.includes(badge)),
});

/**
 * `fields` is spread last, so a tip or gift can replace the null `value`.
 */
const eventOf = (
  type: string,
  { user, at }: { user: string; at: number },
  fields: Partial<PlatformEvent> = {},
): PlatformEvent => ({
  kind: 'event',
  platform: 'rumble',
  type,
  user,
  value: null,
  timestamp: at || Date.now(),
  ...fields,
});

/** With the times by this PC's clock, which is so far ahead of Rumble's. */
export const byOwnClock = (items: RumbleItems, aheadMs: number) =>
  Object.fromEntries(
    KINDS.map(kind => [kind, items[kind].map(item => ({ ...item, at: item.at && item.at + aheadMs }))]),
  ) as RumbleItems;

/**
 * Events are grouped by kind, not sorted by time. A rant of 5 gets the value '$5.00'.
 */
export const toMessages = ({ messages, rants, followers, subscribers, giftedSubs }: RumbleItems) => ({
  chat: messages.map(lineOf),
  events: [
    ...rants.map(rant => {
      const { text, amount } = rant;
      return eventOf('tip', rant, { text, amount, currency: 'USD', value: `$${amount.toFixed(2)}` });
    }),
    ...followers.map(follower => eventOf('follow', follower)),
    ...subscribers.map(subscriber => eventOf('sub', subscriber)),
    ...giftedSubs.map(gift => eventOf('gift', gift, { giftCount: gift.count, value: `${gift.count}x` })),
  ],
});
