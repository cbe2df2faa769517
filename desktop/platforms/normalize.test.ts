/*
 * Feeds raw records of several platforms through normalize and checks the fields it adds, the
 * fields it leaves alone and that a second pass changes nothing. The first test is a table in
 * which each row pairs a record with its expected additions, and one loop applies the same checks
 * to all rows. The second looks at the names and order of the added fields and at values that are
 * not records. Small builders keep the rows short.
 */
import { expect, it } from 'vitest';
import { CANONICAL_FIELDS, normalize } from './normalize.ts';

type Fields = Record<string, unknown>;
/**
 * The given fields are spread last, so a row can add to the three basic ones or override them.
 */
const event = (platform: string, type: string, fields: Fields = {}): Fields => ({
  kind: 'event',
  platform,
  type,
  ...fields,
});
/**
 * A bit is worth one cent here: 500 bits give a usd of 5.
 */
const bits = (value: number) => ({ value, unit: 'bits', currency: null, usd: value / 100 });
/**
 * Without a third argument usd equals the value, which suits dollars and also an amount whose
 * currency is unknown, as in the "$7,5" row. Rows in other currencies pass the converted sum, such
 * as 3000 * 0.0067 for yen.
 */
const money = (value: number, currency: string | null, usd = value) => ({
  value,
  unit: 'currency',
  currency,
  usd,
});

it('says the same thing in the same words, whatever the platform calls it', () => {
  // The second half of a row lists only what is added, without the schema. A field absent there
  // must stay absent: zero bits give no money, and a moderation record gets no quantity, money or
  // badges even though it carries bits and a badge. The row typed "constructor" guards the type
  // lookup against names that every plain object inherits.
  const cases: [Fields, Fields][] = [
    [
      event('twitch', 'cheer', { user: 'Alice', value: '500', bits: 500 }),
      { eventClass: 'cheer', userLogin: 'alice', quantity: 1, money: bits(500) },
    ],
    [
      {
        userId: '1',
        messageId: 'm',
        userName: 'alice',
        bits: 100,
        badges: [{ set_id: 'vip', id: '1', url: 'u' }],
      },
      {
        eventClass: 'chat',
        platformMessageId: 'm',
        platformUserId: '1',
        userLogin: 'alice',
        quantity: 1,
        money: bits(100),
        badgesNorm: [{ id: 'vip', label: 'vip', url: 'u' }],
      },
    ],
    [
      { user: 'Al', bits: 0 },
      { eventClass: 'chat', userLogin: 'al', quantity: 1 },
    ],
    [
      event('tiktok', 'gift', {
        userId: 42,
        uniqueId: 'Rose_Fan',
        diamondCount: 1,
        repeatCount: 5,
        value: '5x Rose',
      }),
      {
        eventClass: 'virtual_gift',
        platformUserId: '42',
        userLogin: 'rose_fan',
        quantity: 5,
        money: { value: 5, unit: 'coins', currency: null, usd: 5 * 0.01429 },
      },
    ],
    [
      event('youtube', 'virtual_gift', { repeatCount: 3, coins: 30 }),
      {
        eventClass: 'virtual_gift',
        quantity: 3,
        money: { value: 30, unit: 'jewels', currency: null, usd: 0 },
      },
    ],
    [event('twitch', 'gift', { giftCount: 5, value: '5x' }), { eventClass: 'gift_sub', quantity: 5 }],
    [event('kick', 'gift', { value: ' 12 X gifts' }), { eventClass: 'gift_sub', quantity: 12 }],
    [event('twitch', 'gift', { value: '5' }), { eventClass: 'gift_sub', quantity: 5 }],
    [
      event('youtube', 'superchat', {
        msgId: 'm',
        youtubeChannelId: 'c',
        user: 'Some Viewer',
        badges: ['sponsor', '', 7, {}],
        amountMicros: 5_000_000,
        currency: 'usd',
      }),
      {
        eventClass: 'superchat',
        platformMessageId: 'm',
        platformUserId: 'c',
        userLogin: 'some viewer',
        quantity: 1,
        money: money(5, 'USD'),
        badgesNorm: [{ id: 'sponsor', label: 'sponsor', url: null }],
      },
    ],
    [
      event('kofi', 'kofi_tip', { value: '12.50 USD' }),
      { eventClass: 'tip', quantity: 1, money: money(12.5, 'USD') },
    ],
    [
      // Whole cents: a goal counts each tip, Analytics a month of them.
      event('kofi', 'tip', { value: '99', amount: 0.33, currency: 'eur' }),
      { eventClass: 'tip', quantity: 1, money: money(0.33, 'EUR', 0.36) },
    ],
    [event('kofi', 'tip', { value: '$7,5' }), { eventClass: 'tip', quantity: 1, money: money(7.5, null) }],
    [
      event('kofi', 'tip', { value: '¥3,000' }),
      { eventClass: 'tip', quantity: 1, money: money(3000, 'JPY', 3000 * 0.0067) },
    ],
    [
      event('kofi', 'tip', { value: '1.234,50 EUR' }),
      { eventClass: 'tip', quantity: 1, money: money(1234.5, 'EUR', 1234.5 * 1.08) },
    ],
    [event('kofi', 'tip', { value: 'a lot' }), { eventClass: 'tip', quantity: 1 }],
    [event('twitch', 'sub', { isGift: true }), { eventClass: 'sub_gift_received', quantity: 1 }],
    [event('twitch', 'sub', { isResub: true }), { eventClass: 'resub', quantity: 1 }],
    [event('youtube', 'member_milestone'), { eventClass: 'resub', quantity: 1 }],
    [event('tiktok', 'like', { value: 15 }), { eventClass: 'like', quantity: 15 }],
    [event('tiktok', 'mod_delete', { badges: ['x'], bits: 5 }), { eventClass: 'moderation' }],
    [event('twitch', 'constructor'), { eventClass: 'constructor', quantity: 1 }],
    [event('twitch', ''), { eventClass: 'other', quantity: 1 }],
    // What the connector set itself stays, null included, and an empty id ends the search.
    [
      { platformUserId: 'own', userId: 'x', messageId: '', msgId: 'm', quantity: null },
      { eventClass: 'chat', platformUserId: 'own', quantity: null },
    ],
  ];
  for (const [record, expected] of cases) {
    // Copied first because normalize writes into the record it is given. Without the copy, the
    // comparison below would set the changed record against itself.
    const before = structuredClone(record);
    const result = normalize(record);
    // Identity, not just equality: callers may go on using the reference they passed in.
    expect(result).toBe(record);
    // Spreading the untouched copy first proves that the connector's own fields survived. The JSON
    // text names the failing row, since all of them share this line.
    expect(result, JSON.stringify(before)).toEqual({ ...before, schema: 1, ...expected });
    // A copy again, for the same reason: the second pass returns the same object, and comparing it
    // with itself would prove nothing.
    const once = structuredClone(result);
    expect(normalize(result)).toEqual(once);
  }
});

it('adds nothing but its own fields, and leaves alone what is no record', () => {
  // Holds something for each optional field, so that all of them are added. The empty badge list
  // is enough, as it yields an empty badgesNorm.
  const names = Object.keys(
    normalize(event('tiktok', 'gift', { user: 'a', userId: 1, msgId: 2, coins: 3, badges: [] })),
  );
  // New keys go to the end of an object, so the last ones are the added ones, in the order
  // normalize sets them. Changing that order means changing CANONICAL_FIELDS as well.
  expect(names.slice(-CANONICAL_FIELDS.length)).toEqual([...CANONICAL_FIELDS]);
  // These come back as they are, so a caller needn't check what it passes in.
  for (const value of [null, undefined, 'text', 5]) expect(normalize(value)).toBe(value);
  expect(normalize([1])).toEqual([1]);
});
