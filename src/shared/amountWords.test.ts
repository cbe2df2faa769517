/*
 * Checks in German how the amount of an event reads, since its plurals, separators and currency
 * signs show at once if a text or number skips the translation. New events go through "normalize"
 * first, rows of the older log through "withAmounts" and "eventOf", so each case covers the way
 * from raw fields to finished words.
 */
import { expect, test } from 'vitest';
import { withAmounts } from '../../desktop/features/analytics/viewers/rowEvent.ts';
import { normalize } from '../../desktop/platforms/normalize.ts';
import { eventOf } from '../features/analytics/rowEvent.ts';
import { formatNumber, t, tp } from '../i18n/node.ts';
import { valueInText, valueWords, type Words } from './amountWords.ts';

const german: Words = {
  t: (text, values) => t(text, values, 'de'),
  tp: (count, one, other) => tp(count, one, other, null, 'de'),
  formatNumber: (value, options) => formatNumber(value, options, 'de').replace(/\s/g, ' '),
};

// A third column is given only where the streamer's own text gets the bare number; otherwise both
// results must be the same.
test.each([
  [{ type: 'sub', value: '14 mo', months: 14, isResub: true, tier: '1000' }, '14 Monate'],
  [{ type: 'sub', platform: 'kick', value: '1 mo' }, '1 Monat'],
  [{ type: 'sub', value: 'T2', tier: '2000' }, 'Stufe 2'],
  [
    { type: 'gift', platform: 'youtube', giftName: 'Membership', repeatCount: 5, value: '5x Membership' },
    '5x',
  ],
  [{ type: 'gift', platform: 'tiktok', giftName: 'Rose', repeatCount: 2, value: '2x Rose' }, '2x Rose'],
  [{ type: 'kofi_tip', platform: 'kofi', value: '5.00 EUR' }, '5,00 €'],
  [{ type: 'superchat', platform: 'youtube', value: '€5.00', amountMicros: 5e6, currency: 'EUR' }, '5,00 €'],
  [{ type: 'reward', value: 'Water!' }, 'Water!'],
  [{ type: 'follow', value: null }, ''],
  [{ type: 'cheer', value: '1500', bits: 1500 }, '1.500 Bits', '1500'],
  [{ type: 'raid', value: 1240 }, '1.240 Zuschauer', '1240'],
  [{ type: 'ad_break', value: 90 }, '90\u00a0s', '90'],
])('%j brought %s', (event, words, inText = words) => {
  // The row is spread last, so its platform replaces "twitch".
  const sent = normalize({ kind: 'event', platform: 'twitch', ...event });
  expect([valueWords(sent, german), valueInText(sent, german)]).toEqual([words, inText]);
});

test.each([
  [{ t: 'sub', v: '14 mo' }, '14 Monate'],
  [{ t: 'gift_sub', v: '5x' }, '5x'],
  [{ t: 'tip', v: '5.00 EUR' }, '5,00 €'],
  [{ t: 'cheer', v: '250', bits: 250 }, '250 Bits'],
  [{ t: 'gift', gn: 'Rose', rc: 3, v: '3x Rose' }, '3x Rose'],
])('the old row %j reads %s', (row, words) => {
  const logged = withAmounts({ at: 1, k: 'twitch:ann', p: 'twitch', u: 'Ann', ...row });
  expect(valueWords(eventOf(logged), german)).toBe(words);
});
