/*
 * Checks how gift events become cards, from reading an event to the two lines of text on a card.
 * Events go through normalize, then readGift decides whether there is a card, and addGift folds it
 * into the list. The after helper does this with made-up times instead of a clock, so each test
 * starts from an empty list and shares no state. The later tables skip the list and check
 * readGift, giftActionText and giftValueLine directly.
 */
import { expect, test } from 'vitest';
import type { PlatformEvent } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { normalize } from '../../../../desktop/platforms/normalize.ts';
import { giftActionText, giftValueLine } from './cardLines.ts';
import { addGift, type GiftAlertSettings, type GiftCard, readGift } from './cards.ts';

/**
 * The expected numbers below rest on these defaults: a card lasts 6000 ms after its last gift, and
 * three fit on screen.
 */
const settings = DEFAULTS.settings.giftAlertOverlay;
/**
 * The fields are spread last, so a test can replace even the platform and the user.
 */
const event = (type: string, fields: Partial<PlatformEvent> = {}): PlatformEvent =>
  normalize({ kind: 'event', type, platform: 'twitch', user: 'Alex', ...fields });
/**
 * Each rose event stands for two roses, which is why the counts below go up by two.
 */
const rose = event('gift', {
  platform: 'tiktok',
  giftName: 'Rose',
  repeatCount: 2,
  giftImageUrl: 'rose.png',
});

/** The cards after events that came at these times. */
function after(events: readonly (readonly [at: number, event: PlatformEvent])[], own = settings) {
  // The place in the list serves as the card's id, so ids are unique within one call.
  return events.reduce<readonly GiftCard[]>((cards, [now, message], id) => {
    const read = readGift(message, own);
    return read ? addGift(cards, { message, event: read, id, now }, own) : cards;
  }, []);
}
const counts = (cards: readonly GiftCard[]) => cards.map(({ event: { user }, count }) => `${user} ${count}`);

test('the same again counts up in its place, anything else gets a card of its own', () => {
  // A rose without its picture, to see whether the card keeps the one it has.
  const { giftImageUrl: _, ...bare } = rose;
  const cards = after([
    [0, rose],
    [100, { ...rose, giftName: 'Galaxy' }],
    [200, { ...rose, user: 'Bea' }],
    [5900, { ...bare, user: 'ALEX' } as PlatformEvent],
  ]);
  // The fourth event finds the first card in spite of the capitals: 2 + 2 = 4, under the newest
  // spelling of the name. Another gift or another user starts a new card.
  expect(counts(cards)).toEqual(['ALEX 4', 'Alex 2', 'Bea 2']);
  // The last rose came at 5900, and 5900 + 6000 = 11,900. The picture is still that of the first
  // event.
  expect(cards[0]).toMatchObject({ expireAt: 11_900, event: { giftImageUrl: 'rose.png' } });
  // Same name, same gift, but different user ids: these must stay two people.
  const namesakes = ['1', '2'].map((platformUserId, at) => [at, { ...rose, platformUserId }] as const);
  expect(counts(after(namesakes))).toEqual(['Alex 2', 'Alex 2']);
});

test('bits and money of one currency are added up, and another currency gets a card of its own', () => {
  const bits = (value: number): PlatformEvent => {
    const money = { value, unit: 'bits', currency: null, usd: value / 100 } as const;
    return event('cheer', { value: String(value), money });
  };
  const tip = (value: number, currency: string) => {
    const money = { value, unit: 'currency', currency, usd: value } as const;
    return event('kofi_tip', { platform: 'kofi', provider: 'x', value: `${value}.00 ${currency}`, money });
  };
  // The currencies alternate, so a sum has to find its card past others in between.
  const given = [bits(100), tip(100, 'USD'), bits(500), tip(5, 'USD'), tip(3, 'EUR')];
  const own = { ...settings, maxVisible: 9 };
  const cards = after(
    given.map((sent, at) => [at, sent]),
    own,
  );
  // The amounts are added up while the count stays at 1: 100 + 500 bits make one card of 600, and
  // $100 + $5 one of $105. Three euros never join the dollars.
  expect(
    cards.map(card => [giftActionText(card.event), giftValueLine(card.event, card.count), card.count]),
  ).toEqual([
    ['cheered 600 bits', '600 bits · ~$6.00', 1],
    ['tipped $105.00', '', 1],
    ['tipped €3.00', '', 1],
  ]);
});

test('a count ends with its card, or with the time in which gifts belong together', () => {
  const slow = { ...settings, durationMs: 20_000, coalesceWindowMs: 2000 };
  // The first card ends at 6000, just when the second rose comes, so that one starts anew. Both
  // are listed because the helper never drops expired cards.
  expect(
    counts(
      after([
        [0, rose],
        [6000, rose],
      ]),
    ),
  ).toEqual(['Alex 2', 'Alex 2']);
  // Here the card would last 20 seconds, so the window of 2000 ms decides. The rose at 2000 still
  // joins, but the one at 4100 comes 2100 ms after it and gets its own card.
  expect(
    counts(
      after(
        [
          [0, rose],
          [2000, rose],
          [4100, rose],
        ],
        slow,
      ),
    ),
  ).toEqual(['Alex 4', 'Alex 2']);
});

test('the oldest card makes room, but that of a small gift first', () => {
  // Each letter is a user whose event comes 1 ms after the one before.
  const from = (users: string) =>
    [...users].map((user, at) => {
      const money = { value: 1, unit: 'coins', currency: null, usd: 0.01 } as const;
      // Letters after m send cheap roses, the others subs, so a word like "axyz" spells out who
      // gave what in which order.
      const isRose = user > 'm';
      return [at, isRose ? { ...rose, user, money } : event('sub', { user })] as const;
    });
  // Four cards compete for three places. In "abcd" the oldest goes, in "axyz" the oldest rose goes
  // although a is older, and in "abcx" the new rose itself gets no place.
  expect(['abcd', 'axyz', 'abcx', 'xyab'].map(users => counts(after(from(users))).join(' '))).toEqual([
    'b 1 c 1 d 1',
    'a 1 y 2 z 2',
    'a 1 b 1 c 1',
    'y 2 a 1 b 1',
  ]);
});

const bomb = event('gift', { eventClass: 'gift_sub', quantity: 5, giftCount: 5, tier: '1000' });
const recipient = event('sub', { eventClass: 'sub_gift_received' });
// The third column is laid over the settings, and the fourth is the type that is read, or
// undefined where no card may appear.
test.each<[string, PlatformEvent, Partial<GiftAlertSettings>, string | undefined]>([
  ['a gift bomb', bomb, {}, 'gift_sub'],
  ['gifted memberships', { ...bomb, platform: 'youtube', giftName: 'Membership' }, {}, 'gift_sub'],
  ['who was given a sub', recipient, {}, undefined],
  ['who was given a sub, when asked for', recipient, { showGiftRecipients: true }, 'sub'],
  ['a raid', event('raid'), {}, undefined],
  ['a platform that is off', event('sub'), { platforms: {} }, undefined],
  ['a follow', event('follow'), {}, undefined],
])('%s', (_, sent, own, type) => {
  // The spread is shallow: an empty platforms object replaces the whole map, which turns the
  // platform off.
  expect(readGift(sent, { ...settings, ...own })?.type).toBe(type);
});

// Columns are the event, the card's count, what the giver did, and the worth. An empty worth means
// that no line is known for it.
test.each([
  [{ ...rose, diamondCount: 1 }, 12, 'sent Rose', '12 coins · ~$0.17'],
  [rose, 1, 'sent Rose', ''],
  [bomb, 5, 'gifted subs', '5 × Tier 1 · ~$25'],
  [
    event('cheer', { value: '500', money: { value: 500, unit: 'bits', currency: null, usd: 5 } }),
    1,
    'cheered 500 bits',
    '500 bits · ~$5.00',
  ],
  [event('sub', { platform: 'kick' }), 1, 'subscribed', ''],
  [event('raid', { value: 1 }), 1, 'raided with 1 viewer', ''],
  [event('kofi_tip', { platform: 'kofi', value: '$10' }), 1, 'sent a Ko-fi · $10.00', ''],
  [event('kofi_tip', { platform: 'kofi', provider: 'streamlabs', value: '$10' }), 1, 'tipped $10.00', ''],
])('%o', (sent, count, action, worth) => {
  // Raids give no card by default, so they are switched on here. Otherwise the raid row would have
  // nothing to read.
  const read = readGift(sent, { ...settings, eventTypes: { ...settings.eventTypes, raid: true } })!;
  expect([giftActionText(read), giftValueLine(read, count)]).toEqual([action, worth]);
});
