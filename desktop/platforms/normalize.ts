/*
 * Writes the shared fields straight into a connector's record and returns the same object. The
 * record is first sorted into an event class, and that class then decides how its quantity and
 * money are read; ids, login and badges are gathered from whichever of several field names is
 * present. A field that already holds something, null included, is left as it is. Input is read
 * leniently: unusable numbers become 0 and missing text becomes empty, so odd values lead to a
 * default or a missing field.
 */
import type { EventClass } from '#shared/events.ts';
import type { BadgeRef, MoneyAmount } from '#shared/records.ts';
import { isObject } from '#shared/settings/rules.ts';
import { moneyOf } from '../lib/currency.ts';
import { amountIn, readMoney } from '../lib/shownMoney.ts';

const SCHEMA = 1;

/** All that may be added. Whatever else a record holds must leave exactly as it came. */
export const CANONICAL_FIELDS = [
  'schema',
  'eventClass',
  'platformMessageId',
  'platformUserId',
  'userLogin',
  'quantity',
  'money',
  'badgesNorm',
] as const;
type CanonicalField = (typeof CANONICAL_FIELDS)[number];

type Fields = Record<string, unknown>;

/**
 * A Map and not a plain object, so a type such as "constructor" finds nothing inherited. "gift"
 * and "sub" are absent because classify decides them from other fields.
 */
const TYPE_TO_CLASS = new Map<string, EventClass>([
  ['follow', 'follow'],
  ['cheer', 'cheer'],
  ['superchat', 'superchat'],
  ['kofi_tip', 'tip'],
  ['tip', 'tip'],
  ['raid', 'raid'],
  ['reward', 'reward'],
  ['like', 'like'],
  ['share', 'share'],
  ['join', 'join'],
  ['live', 'live'],
  ['stream_online', 'stream_online'],
  ['stream_offline', 'stream_offline'],
  ['ad_break', 'ad_break'],
  ['mod_delete', 'moderation'],
  // YouTube's: a "gift" is a membership there.
  ['virtual_gift', 'virtual_gift'],
  // YouTube's memberships are its subscriptions.
  ['member', 'sub'],
  ['member_milestone', 'resub'],
  ['gift_sub', 'gift_sub'],
  ['gift_received', 'sub_gift_received'],
]);

/** Elsewhere a "gift" is a gifted subscription. */
const VIRTUAL_GIFT_PLATFORMS = new Set<unknown>(['tiktok']);

/**
 * Skips only undefined and null. An empty string or 0 counts as given and ends the search.
 */
const firstGiven = (...values: unknown[]) => values.find(value => value !== undefined && value !== null);

const textOf = (value: unknown) => (value === undefined || value === null ? '' : String(value));

/**
 * NaN and Infinity become 0, which lets callers chain fallbacks with ||.
 */
const numberOf = (value: unknown) => {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
};

const countOf = (value: unknown) => Math.max(0, Math.floor(numberOf(value)));

/** "5x", "12 X gifts" */
const countShown = (value: unknown) => countOf(/^\s*(\d+)\s*x\b/i.exec(textOf(value))?.[1]);

/**
 * The kind goes first: whatever is neither moderation nor an event is chat, even with no kind at
 * all. Only a literal true counts for isGift and isResub, and a gift wins over a resub.
 */
function classify({ kind, type: given, platform, isGift, isResub }: Fields): string {
  if (kind === 'moderation') return 'moderation';
  if (kind !== 'event') return 'chat';
  const type = textOf(given);
  if (type === 'gift') return VIRTUAL_GIFT_PLATFORMS.has(platform) ? 'virtual_gift' : 'gift_sub';
  if (type === 'sub') {
    // The receiver's side of a gift that its giver's event has already counted.
    if (isGift === true) return 'sub_gift_received';
    return isResub === true ? 'resub' : 'sub';
  }
  // An unknown type becomes its own class, so new events pass through under their own name; only
  // an empty one ends as "other".
  return TYPE_TO_CLASS.get(type) ?? (type || 'other');
}

/**
 * Takes the first source that gives more than 0 and otherwise counts 1. A gift_sub with no counts
 * and the value " 12 X gifts" gives 12 through countShown; with a plain "5" that finds nothing,
 * and countOf reads the 5.
 */
function quantityOf(eventClass: string, { giftCount, repeatCount, value }: Fields): number {
  switch (eventClass) {
    case 'gift_sub':
      // Outside programs may send the number alone.
      return countOf(giftCount) || countOf(repeatCount) || countShown(value) || countOf(value) || 1;
    case 'virtual_gift':
      // A bare number in `value` is not taken as a count here, unlike for gift_sub.
      return countOf(repeatCount) || countShown(value) || 1;
    case 'like':
      return countOf(value) || 1;
    default:
      return 1;
  }
}

function moneyIn(eventClass: string, record: Fields): MoneyAmount | null {
  const { bits, value, coins, diamondCount, repeatCount, amountMicros, currency } = record;
  switch (eventClass) {
    case 'chat':
      return typeof bits === 'number' ? moneyOf(numberOf(bits), 'bits') : null;
    case 'cheer':
      // Without a positive number in `bits`, the amount is read from the shown text.
      return moneyOf(typeof bits === 'number' && numberOf(bits) > 0 ? bits : amountIn(textOf(value)), 'bits');
    case 'virtual_gift': {
      const unit = record.platform === 'youtube' ? 'jewels' : 'coins';
      // `coins` is taken as the total and `diamondCount` as the price of one: 30 coins with a
      // repeatCount of 3 stay 30, while 1 diamond repeated 5 times makes 5.
      return moneyOf(numberOf(coins) || numberOf(diamondCount) * (countOf(repeatCount) || 1), unit);
    }
    case 'superchat':
      // Micros are millionths: 5,000,000 become 5.
      return moneyOf(numberOf(amountMicros) / 1_000_000, 'currency', currency);
    case 'tip': {
      // A numeric amount beats the text, so a tip with amount 0.33 and value "99" counts as 0.33.
      // Otherwise both the sum and its currency come from the text, and the `currency` field is
      // ignored.
      if (typeof record.amount === 'number' && numberOf(record.amount) > 0) {
        return moneyOf(record.amount, 'currency', currency);
      }
      const shown = readMoney(textOf(value));
      return moneyOf(shown.amount, 'currency', shown.currency);
    }
    default:
      return null;
  }
}

function badgeOf(badge: unknown): BadgeRef | null {
  if (typeof badge === 'string') return badge ? { id: badge, label: badge, url: null } : null;
  if (!isObject(badge)) return null;
  // set_id comes before id because the id may only be a version: { set_id: "vip", id: "1" } has to
  // become "vip".
  const id = textOf(firstGiven(badge.set_id, badge.type, badge.kind, badge.id, badge.name));
  const label = textOf(firstGiven(badge.label, badge.title, badge.name, badge.text)) || id;
  const picture = firstGiven(badge.url, badge.imageUrl, badge.image);
  const url = typeof picture === 'string' ? picture : null;
  // A picture alone is enough to keep a badge, with an empty id. With neither, null is returned
  // and normalize filters it out.
  return id || url ? { id, label, url } : null;
}

/**
 * Gives every platform's records one common set of fields, beside the connector's own and never over them.
 * `userId` and `repeatCount` are left alone on purpose: the first keys a viewer's history, so a filled-in one
 * would turn regulars into first-timers; the second makes overlays merge gift combos.
 */
export function normalize<T>(record: T): T {
  if (!isObject(record)) return record;
  // A record that went through before keeps what was decided then, even if its raw fields have
  // changed since.
  if (record.schema === SCHEMA && record.eventClass) return record;
  const fields: Fields = record;
  // Only undefined counts as free, so a null from the connector stays. Values that are null or
  // undefined leave no key behind.
  const set = (field: CanonicalField, value: unknown) => {
    if (fields[field] === undefined && value !== null && value !== undefined) fields[field] = value;
  };

  const eventClass = classify(fields);
  // Uses ||, so an empty name moves on to the next field, whereas an empty messageId ends the
  // search for an id.
  const login = fields.userName || fields.uniqueId || fields.fromUserLogin || fields.user;
  set('schema', SCHEMA);
  set('eventClass', eventClass);
  set('platformMessageId', textOf(firstGiven(fields.messageId, fields.msgId)) || null);
  set(
    'platformUserId',
    textOf(firstGiven(fields.userId, fields.youtubeChannelId, fields.fromUserId)) || null,
  );
  set('userLogin', typeof login === 'string' ? login.toLowerCase() : null);
  // Moderation records stop here, so they get no quantity and can't be counted as something a
  // viewer gave.
  if (eventClass === 'moderation') return record;

  set('quantity', quantityOf(eventClass, fields));
  set('money', moneyIn(eventClass, fields));
  // An empty list still gives an empty badgesNorm; without a list the field is not added.
  if (Array.isArray(fields.badges)) {
    set(
      'badgesNorm',
      fields.badges.map(badgeOf).filter(badge => badge !== null),
    );
  }
  return record;
}
