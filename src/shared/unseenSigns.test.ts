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

it.each([
  ['families and professions', '👨‍👩‍👧 👩🏽‍💻 ❤️‍🔥'],
  ['hearts, keycaps and flags', '❤️ 1️⃣ 🇩🇪 🏴󠁧󠁢󠁥󠁮󠁧󠁿 🏳️‍🌈'],
  ['Persian, Hindi and Hebrew', 'می‌خواهم क्‍ष שלום\u200F!'],
  ['German and Japanese', 'Grüße, 日本語 ﾃｽﾄ'],
])('leaves %s as they are', (_, text) => {
  expect(withoutUnseen(text)).toBe(text);
});
