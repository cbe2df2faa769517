/*
 * Turns the untyped JSON of one Rumble answer into a record with fixed fields. Small readers bring
 * unknown values to text, times and positive numbers; `parse` applies them to the live, its chat
 * and the lists of people, and drops entries that lack what the app needs. Nothing is kept between
 * calls.
 */
import { isText, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';

const textOf = (value: unknown) => toText(value).trim();
/**
 * `Date.parse` gives NaN for text it cannot read. NaN is falsy, so 0 comes out as "no time", which
 * later code tests with `||`.
 */
const timeOf = (value: unknown) => Date.parse(textOf(value)) || 0;
const aboveZero = (value: unknown) => {
  const number = toNumber(value);
  return Number.isFinite(number) && number > 0 ? number : 0;
};

/**
 * Cents win, and a 0 falls through to the next field: `amount_cents: 250` gives 2.5,
 * `amount_cents: 0, amount: 5` gives 5.
 */
const dollarsOf = (item: unknown) =>
  aboveZero(own(item, 'amount_cents')) / 100 ||
  aboveZero(own(item, 'amount_dollars')) ||
  aboveZero(own(item, 'amount'));

/**
 * Takes a badge as plain text or as an object. Lower case matters, as the role checks compare
 * exact names: `{ type: 'Moderator' }` becomes 'moderator'.
 */
const badgeOf = (badge: unknown) =>
  textOf(isText(badge) ? badge : (own(badge, 'type') ?? own(badge, 'name'))).toLowerCase();

const lineOf = (item: unknown) => ({
  user: textOf(own(item, 'username')),
  text: textOf(own(item, 'text')),
  at: timeOf(own(item, 'created_on')),
  badges: itemsOf(own(item, 'badges')).map(badgeOf).filter(Boolean),
});

/** What the app wants of an answer. The stream key that comes along stays behind. Times are 0 where Rumble gives none. */
export function parse(answer: unknown) {
  const streams = itemsOf(own(answer, 'livestreams'));
  const stream = streams.find(one => own(one, 'is_live') === true) ?? streams[0];
  const chat = own(stream, 'chat');
  const followers = own(answer, 'followers');
  const subscribers = own(own(answer, 'subscribers'), 'recent_subscribers');
  const giftedSubs = own(own(answer, 'gifted_subs'), 'recent_gifted_subs');

  // Each list drops items without a user. Messages also need text, rants an amount, gifted subs a
  // count of at least 1: 2.9 gifts count as 2, 0.5 as 0.
  return {
    /** It tells of a channel at all. */
    ok: streams.length > 0 || (followers ?? own(answer, 'user_id') ?? null) !== null,
    channel: textOf(own(answer, 'username') ?? own(answer, 'channel_name') ?? own(answer, 'user_id')),
    live: own(stream, 'is_live') === true,
    title: textOf(own(stream, 'title')),
    viewers: aboveZero(own(stream, 'watching_now')),
    followerCount: aboveZero(own(followers, 'num_followers_total') ?? own(followers, 'num_followers')),

    messages: itemsOf(own(chat, 'recent_messages'))
      .map(lineOf)
      .filter(({ user, text }) => user && text),
    rants: itemsOf(own(chat, 'recent_rants') ?? own(chat, 'rants'))
      .map(item => ({ ...lineOf(item), amount: dollarsOf(item) }))
      .filter(({ user, amount }) => user && amount),
    followers: itemsOf(own(followers, 'recent_followers'))
      .map(item => ({ user: textOf(own(item, 'username')), at: timeOf(own(item, 'followed_on')) }))
      .filter(({ user }) => user),
    subscribers: itemsOf(subscribers)
      .map(item => ({
        user: textOf(own(item, 'username') ?? own(item, 'user')),
        at: timeOf(own(item, 'subscribed_on')),
        amount: dollarsOf(item),
      }))
      .filter(({ user }) => user),
    giftedSubs: itemsOf(giftedSubs)
      .map(item => ({
        user: textOf(own(item, 'purchased_by') ?? own(item, 'username')),
        count: Math.floor(aboveZero(own(item, 'total_gifts'))),
        at: timeOf(own(item, 'created_on') ?? own(item, 'purchased_on')),
        video: textOf(own(item, 'video_id')),
      }))
      .filter(({ user, count }) => user && count),
  };
}
export type RumbleParsed = ReturnType<typeof parse>;

/**
 * A new list in `parse` gets its times corrected by `byOwnClock` only once it is named here.
 */
export const KINDS = ['messages', 'rants', 'followers', 'subscribers', 'giftedSubs'] as const;
export type RumbleItems = Pick<RumbleParsed, (typeof KINDS)[number]>;
