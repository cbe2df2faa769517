/*
 * Compares whole lines, so that amount, source, capital letter and time are checked together.
 */
import { expect, test } from 'vitest';
import { passed } from '../../../test/hub.ts';
import { eventLine } from './words.ts';

test.each([
  ['raid', { value: 45 }, 'Raided with 45 viewers on Twitch, now'],
  ['gift', { giftCount: 5 }, 'Gifted 5 subs on Twitch, now'],
  ['sub', { value: '14 mo', isResub: true, months: 14 }, 'Subscribed (14 months) on Twitch, now'],
  [
    'kofi_tip',
    { platform: 'kofi', provider: 'streamlabs', value: '5.00 EUR' },
    'Tipped €5.00 on Streamlabs, now',
  ],
] as const)('Home says how much a %s brought', (type, fields, line) => {
  expect(eventLine(passed(type, fields), 'now')).toBe(line);
});
