/*
 * Holds that disguised spellings read as the plain word, and that listedWord finds hidden words
 * without taking innocent lines for them.
 */
import { expect, test } from 'vitest';
import { sameLetters } from './sameLetters.ts';
import { listedWord } from './wordLists.ts';

test.each([
  ['nastyword', '𝐧𝐚𝐬𝐭𝐲𝐰𝐨𝐫𝐝 ｎａｓｔｙｗｏｒｄ ⓝⓐⓢⓣⓨⓦⓞⓡⓓ 🅽🅰🆂🆃🆈🆆🅾🆁🅳 ɴᴀꜱᴛʏᴡᴏʀᴅ ⒩⒜⒮⒯⒴⒲⒪⒭⒟ nаstywоrd NАSTYWΟRD'],
  ['nasty', '🇳🇦🇸🇹🇾'],
  ['nastyword', 'n̶a̶s̶t̶y̶w̶o̶r̶d̶ n⃞a⃞s⃞t⃞y⃞w⃞o⃞r⃞d⃞ ηαѕтуωσя∂'],
  // The other letters of a word say which alphabet it is in.
  ['сука', 'сyкa СУКA cукa'],
  ['ガ', 'ｶﾞ'],
])('"%s" is the same word as %s', (word, typed) => {
  // A spelling that is read otherwise would add a second member to the set. In "cукa" only "к" is
  // no twin, so Cyrillic leads 1 to 0 and the Latin letters turn Cyrillic.
  expect(new Set(typed.split(' ').map(sameLetters))).toEqual(new Set([word]));
});

// "™" and "½" would unfold into several signs, so they stay as typed; three valid pairs stay
// flags.
test('what is written in one alphabet is no word of another', () => {
  const lines = ['на заре рот и нос', 'το νέο', 'ass™ ½ 👩🏽‍💻 🇮🇹🇮🇹🇮🇹', 'über çok'];
  expect(lines.map(sameLetters)).toEqual(lines);
});

// The entry comes back as its list has it, both blanks included.
test('a list finds its words within others, and as often as it changes', () => {
  const found = ['Nasty, bad  phrase', 'phrase', ' ,\n'].map(list => listedWord(list, 'a BAD phrase'));
  expect(found).toEqual(['bad  phrase', 'phrase', undefined]);
});

test.each([
  ['nasty', 'so n.a.s.t.y!', 'n a s t y', 'n_a_s_t_y', '🇳 🇦 🇸 🇹 🇾', 'nástý'],
  ['schwul', 'S-c-h-w-u-l'],
])('"%s" is found behind signs and accents', (word, ...lines) => {
  expect(lines.filter(line => !listedWord(word, line))).toEqual([]);
});

// Joined across the full stop, "grass. Hit" would hold "shit".
test('innocent lines hold no word of a list', () => {
  const lines = [
    'schwül heute',
    'grass. Hit it',
    'a hot pass, it is',
    'the U.S.A. is big',
    '我、操、作',
    'plan a, b or c',
  ];
  expect(lines.map(line => listedWord('schwul, shit, asshit, sab, 操作, abc', line))).toEqual(
    lines.map(() => undefined),
  );
});
