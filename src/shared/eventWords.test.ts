/*
 * Pins down the English wording of `eventWords`, verb and amount apart, and which events
 * `writtenWith` gives a text for. The first table runs through the translator as it is made
 * without arguments.
 */
import { expect, test } from 'vitest';
import { createTranslator } from '../i18n/core.ts';
import { eventWords, writtenWith } from './eventWords.ts';

/**
 * Spread into an event below; without a currency the amount is expected in US dollars.
 */
const money = (value: number, unit: string, currency?: string) => ({ money: { value, unit, currency } });

// The edge cases matter most here. A quantity of 0 still reads as one sub, three roses with 1 coin
// stay "1 coin" because nothing is multiplied, and a raid whose `detail` is 0 doesn't fall back on
// the 12 in `value`.
test.each([
  [null, 'event', ''],
  [{ eventClass: 'ban' }, 'ban', ''],
  [{ eventClass: 'resub', platform: 'youtube' }, 'is still a member', ''],
  [{ eventClass: 'gift_sub', quantity: 0 }, 'gifted a sub', ''],
  [{ eventClass: 'gift_sub', quantity: 1200 }, 'gifted 1,200 subs', ''],
  [{ eventClass: 'gift_sub', platform: 'youtube', quantity: 5 }, 'gifted 5 memberships', ''],
  [
    { eventClass: 'virtual_gift', quantity: 3, detail: 'Rose', ...money(1, 'coins') },
    'sent 3x Rose',
    '1 coin',
  ],
  [{ eventClass: 'virtual_gift', ...money(5, 'coins') }, 'sent a gift', '5 coins'],
  [{ eventClass: 'cheer', ...money(1000, 'bits') }, 'cheered', '1,000 bits'],
  [{ eventClass: 'tip', ...money(1250, 'currency') }, 'tipped', '$1,250.00'],
  [{ eventClass: 'tip', ...money(5, 'currency', 'EUR') }, 'tipped', '€5.00'],
  [{ eventClass: 'tip', ...money(5, 'currency', 'Robux') }, 'tipped', '5 Robux'],
  [{ eventClass: 'superchat', ...money(-1, 'currency') }, 'sent a Super Chat', ''],
  [{ eventClass: 'raid', value: 12 }, 'raided with 12 viewers', ''],
  [{ eventClass: 'raid', detail: 0, value: 12 }, 'raided', ''],
])('%j reads "%s" "%s"', (event, verb, amount) => {
  expect(eventWords(event, createTranslator())).toEqual({ verb, amount });
});

test.each([
  ['a Super Chat', { platform: 'youtube', eventClass: 'superchat' }, 'hi'],
  ['a rant', { platform: 'rumble', eventClass: 'tip' }, 'hi'],
  ['Stars, whose words are a line of chat', { platform: 'facebook', eventClass: 'tip' }, ''],
  ['a cheer, whose words are one', { platform: 'twitch', eventClass: 'cheer' }, ''],
])('what is written with %s', (_, event, words) => {
  // The spaces around "hi" show that the text is trimmed.
  expect(writtenWith({ text: ' hi ', ...event })).toBe(words);
});
