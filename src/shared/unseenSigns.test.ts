/*
 * Pins both sides of `withoutUnseen`: what it takes out (unseen signs, surplus marks, very wide
 * characters) and what has to come through unchanged, such as joined emoji and scripts that need
 * their joiners.
 */
import { expect, it } from 'vitest';
import { withoutUnseen } from './unseenSigns.ts';

it('drops what nobody sees', () => {
  const signs = [
    '\u00AD',
    '\u034F',
    '\u200B',
    '\u200C',
    '\u200D',
    '\u202E',
    '\u2060',
    '\u3164',
    '\uFE0F',
    '\uFEFF',
  ];
  for (const sign of [...signs, '\u{E0000}', '\u{E0061}', '\uFE0F\u200D']) {
    expect(withoutUnseen(`ba${sign}d 1${sign}${sign}`)).toBe('bad 1');
  }
});

it('piles no marks upon a letter', () => {
  // Each round holds four real marks and U+034F, which is dropped first and so takes none of the
  // four places. Of 200 marks the first four stay.
  const marks = '\u0301\u034F\u0302\u0308\u030C'.repeat(50);
  expect(withoutUnseen(`hi${marks} you`)).toBe('hi\u0301\u0302\u0308\u030C you');
});

it('lets no line push the others off the screen by its width', () => {
  // Only the wide signs go, not the spaces: of 99 spaces, two stand between the three signs kept
  // and 97 trail.
  expect(withoutUnseen('﷽ '.repeat(100).trim())).toBe(`﷽ ﷽ ﷽${' '.repeat(97)}`);
  expect(withoutUnseen('⸻𒐫꧅𒈙 hi')).toBe('⸻𒐫꧅ hi');
});

it.each([
  ['families and professions', '👨‍👩‍👧 👩🏽‍💻 ❤️‍🔥'],
  ['hearts, keycaps and flags', '❤️ 1️⃣ 🇩🇪 🏴󠁧󠁢󠁥󠁮󠁧󠁿 🏳️‍🌈'],
  ['Persian, Hindi and Hebrew', 'می‌خواهم क्‍ष שלום\u200F!'],
  ['Vietnamese, Thai, Burmese and Tibetan', 'Tie\u0302\u0301ng Việt, ที่นี้ มั้ย, မြှော့်, བསྒྲུབས'],
  ['German and Japanese', 'Grüße, 日本語 ﾃｽﾄ'],
])('leaves %s as they are', (_, text) => {
  expect(withoutUnseen(text)).toBe(text);
});
