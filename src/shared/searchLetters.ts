import { sameLetters } from './sameLetters.ts';

/** Latin letters that Unicode takes for no other one with an accent, as keyboards without them have it. */
const ALONE: Readonly<Record<string, string>> = {
  ł: 'l',
  ø: 'o',
  ı: 'i',
  ß: 'ss',
  æ: 'ae',
  œ: 'oe',
  đ: 'd',
  ð: 'd',
  þ: 'th',
  ħ: 'h',
};
const ALONE_LETTERS = new RegExp(`[${Object.keys(ALONE).join('')}]`, 'g');
/** In other scripts they make another letter: "が" is no "か", and "й" no "и". */
const ACCENTS = /(?<=\p{sc=Latin})\p{M}+/gu;
const APOSTROPHES = /[’‘ʼ´`′]/g;
/** Long words have them where a line may break. */
const SOFT_HYPHENS = /\u00AD/g;

/** What most names are made of: a hundred thousand of them are looked through at once. */
const PLAIN_WORD = /^[!-_a-~]*$/;
const PLAIN = /^[\0-_a-\x7F]*$/;

/** As searches compare texts: nobody types an accent, a wide letter or a curved apostrophe to find something. */
export function searchLetters(typed: string): string {
  if (PLAIN_WORD.test(typed)) return typed.toLowerCase();
  const text = sameLetters(typed);
  if (PLAIN.test(text)) return text;
  return text
    .normalize('NFD')
    .replace(ACCENTS, '')
    .normalize()
    .replace(ALONE_LETTERS, letter => ALONE[letter]!)
    .replace(APOSTROPHES, "'")
    .replace(SOFT_HYPHENS, '');
}

/** YouTube's names begin with "@", which people leave out or type before any other. */
export const searchName = (name: string) => searchLetters(name).replace(/^\s*@/, '');

/** A letter with its accents, which narrow Japanese letters have as letters of their own. */
const TYPED = /.[\p{M}\uFF9E\uFF9F]*/gsu;

/** A text in parts: every other one, beginning with the second, is what was searched for, as it stands there. */
export function foundParts(text: string, wanted: string): string[] {
  const sought = searchLetters(wanted.trim());
  if (!sought) return [text];
  let letters = '';
  /** Where each unit of the letters was typed: one letter may stand for two, such as "œ". */
  const places: { from: number; to: number }[] = [];
  for (const { 0: typed, index } of text.matchAll(TYPED)) {
    const own = searchLetters(typed);
    letters += own;
    for (let unit = 0; unit < own.length; unit++) places.push({ from: index, to: index + typed.length });
  }
  const parts: string[] = [];
  let end = 0;
  for (let at = letters.indexOf(sought); at >= 0; at = letters.indexOf(sought, at + sought.length)) {
    const { from } = places[at]!;
    if (from < end) continue;
    const { to } = places[at + sought.length - 1]!;
    parts.push(text.slice(end, from), text.slice(from, to));
    end = to;
  }
  return [...parts, text.slice(end)];
}
