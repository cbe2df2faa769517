/*
 * Checks that texts and queries are folded to the same letters, and that foundParts leads a match
 * back to what was typed.
 */
import { expect, test } from 'vitest';
import { foundParts, searchLetters, searchName } from './searchLetters.ts';

test.each([
  ['eleve', 'Élève'],
  ['angela', 'Ângela'],
  ["t'aime", 't’aime'],
  ['obs', 'ＯＢＳ'],
  ['evenement', 'Événe\u00ADment'],
  ['lodz strasse soren iskele', 'Łódź Straße Søren İskele'],
  ['sıkıntı', 'SIKINTI'],
  ['viet dung', 'Việt Dũng'],
])('"%s" finds "%s"', (query, text) => {
  expect(searchLetters(text)).toBe(searchLetters(query));
});

test('marks that make another letter count, and a name begins behind its "@"', () => {
  const others = ['か が', 'и й', 'ハ パ', 'ก กั'].map(pair => pair.split(' ').map(searchLetters));
  for (const [one, other] of others) expect(one).not.toBe(other);
  expect(['@YukiNeko', 'yukineko', '@', '안녕'].map(searchName)).toEqual([
    'yukineko',
    'yukineko',
    '',
    '안녕',
  ]);
});

test('what was found is marked as it stands there', () => {
  expect(foundParts('Un élève, deux ÉLÈVES', 'eleve ')).toEqual(['Un ', 'élève', ', deux ', 'ÉLÈVE', 'S']);
  expect(foundParts('Große Straße (a+b)', 'asse')).toEqual(['Große Str', 'aße', ' (a+b)']);
  expect([foundParts('a', ' '), foundParts('ガ', 'カ')]).toEqual([['a'], ['ガ']]);
  // A match at the very start leaves an empty part before it, so that matches keep the odd
  // indexes.
  expect(foundParts('ｶﾞﾝﾊﾞﾚ!', 'ガンバレ')).toEqual(['', 'ｶﾞﾝﾊﾞﾚ', '!']);
  expect(foundParts('Cœur, ß', 'o')).toEqual(['C', 'œ', 'ur, ß']);
  // "ß" is read as "ss": its first "s" already marks the whole letter, so the second one starts
  // before the end reached and is passed over.
  expect(foundParts('Spaß', 's')).toEqual(['', 'S', 'pa', 'ß', '']);
});
