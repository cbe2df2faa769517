/**
 * Words as people read them, whatever letters they are typed in. Whoever is kept from a word writes "𝐰𝐨𝐫𝐝", or puts one
 * letter of another alphabet in it.
 */

/** Nobody can tell these from Latin letters. */
const TWINS = 'аa еe оo рp сc уy хx іi οo';
/** Read as Latin letters beside some, and as nothing else. */
const ALIKE =
  'јj ѕs ԁd һh ӏl ԛq ԝw кk тt мm нh вb пn гr ьb νv αa βb εe ηn ιi κk μu ρp τt υu χx ωw γy ΗH ΝN ΥY ᴀa ʙb ᴄc ᴅd ᴇe ꜰf ɢg ʜh ɪi ᴊj ᴋk ʟl ᴍm ɴn ᴏo ᴘp ʀr ꜱs ᴛt ᴜu ᴠv ᴡw ʏy ᴢz ɑa ɡg σo яr єe ƒf ∂d';

const pairs = (table: string) => table.split(' ').map(([one = '', other = '']) => [one, other] as const);
const inCapitals = (table: string) => pairs(table.toUpperCase()).filter(([one]) => one !== one.toLowerCase());
const TO_LATIN = new Map([...inCapitals(`${TWINS} ${ALIKE}`), ...pairs(`${TWINS} ${ALIKE}`)]);
/** Only Cyrillic is written in Latin letters so. */
const TO_CYRILLIC = new Map(
  [...inCapitals(TWINS), ...pairs(TWINS)]
    .filter(([one]) => /\p{sc=Cyrillic}/u.test(one))
    .map(([one, latin]) => [latin, one]),
);
const TWIN_LETTERS = new Set(TWINS.replaceAll(' ', ''));

/** Nothing else can be typed in it: what most lines are made of. */
const PLAIN = /^[\0-\x7F\xC0-\u0130]*$/;
const SMALL_CAPITAL = '[\u0250-\u02AF\u1D00-\u1D22\uA730\uA731]';
const GREEK = '[\u0370-\u03FF]';
const CYRILLIC = '[\u0400-\u058F]';
const OTHERS = '[\u0370-\u058F]';
const LATIN = String.raw`[\p{sc=Latin}]\p{M}*`;
/** Where a word has letters of two alphabets, two of them stand side by side. */
const MIXED = new RegExp(
  `${SMALL_CAPITAL}|${LATIN}${OTHERS}|${OTHERS}\\p{M}*${LATIN}|${GREEK}\\p{M}*${CYRILLIC}|${CYRILLIC}\\p{M}*${GREEK}`,
  'u',
);
const BOTH_OTHERS = new RegExp(`${GREEK}.*${CYRILLIC}|${CYRILLIC}.*${GREEK}`, 's');
/** Lines through letters, under and around them. What a language needs is one sign with its letter by now. */
const DRAWN_ON = /[\u0300-\u036F\u1AB0-\u1AFF\u1DC0-\u1DFF\u20D0-\u20FF\uFE20-\uFE2F]/g;
/** White letters on black. Unicode says of none which one it is. */
const BOXED = /[\u{1F150}-\u{1F169}\u{1F170}-\u{1F189}]/u;
/** Two of them are the flag of a country. */
const FLAG_SIGNS = /\p{Regional_Indicator}+/gu;

const countOf = (text: string, isCounted: (letter: string) => boolean) =>
  [...text.toLowerCase()].filter(isCounted).length;

/** A word in the alphabet of its other letters. */
function inOneAlphabet(word: string) {
  if (!MIXED.test(word)) return word;
  const isOther = (letter: string) => /[\u0370-\u058F]/.test(letter);
  const others = countOf(word, letter => isOther(letter) && !TWIN_LETTERS.has(letter));
  const latin = countOf(word, letter => !isOther(letter) && !TWIN_LETTERS.has(letter));
  const table = others > latin && !BOTH_OTHERS.test(word) ? TO_CYRILLIC : TO_LATIN;
  return Array.from(word, letter => table.get(letter) ?? letter).join('');
}

let countries: Intl.DisplayNames | undefined;
function isFlag(pair: string) {
  const code = Array.from(pair, sign => String.fromCharCode(sign.codePointAt(0)! - 0x1f1e6 + 65)).join('');
  countries ??= new Intl.DisplayNames('en', { type: 'region', fallback: 'none' });
  return code.length === 2 && countries.of(code) !== undefined;
}
/** "🇳🇦🇸🇹🇾" is a word, which nothing but its length tells from flags. Its letters are then those in boxes. */
const withSpeltFlags = (typed: string) =>
  typed.replace(FLAG_SIGNS, signs =>
    signs.match(/.{1,2}/gu)!.every(isFlag)
      ? signs
      : signs.replace(/./gu, sign => String.fromCodePoint(sign.codePointAt(0)! - 0x1f1e6 + 0x1f170)),
  );

/** One letter with its marks, or one sign. */
function plainLetter(typed: string) {
  if (BOXED.test(typed)) return String.fromCharCode(65 + ((typed.codePointAt(0)! - 0x1f150) % 32));
  const plain = typed.normalize('NFKC').replace(DRAWN_ON, '');
  // "⒩" is one letter, and "™" are no two.
  const [, inside] = /^\((\w)\)$/.exec(plain) ?? [];
  return inside ?? (plain.length === 1 || /^\p{L}/u.test(typed) ? plain : typed);
}

export interface Letters {
  typed: string;
  /** The same text in plain letters. */
  text: string;
  /** Where each of its units was typed, and the end of all; null when nothing has moved. */
  places: readonly number[] | null;
}

function read(typed: string): Letters {
  if (PLAIN.test(typed)) return { typed, text: typed, places: null };
  const signs = withSpeltFlags(typed);
  const isPlain =
    signs === signs.normalize('NFKC') &&
    !MIXED.test(signs) &&
    !BOXED.test(signs) &&
    signs.search(DRAWN_ON) < 0;
  if (isPlain) return { typed, text: typed, places: null };
  let text = '';
  const places: number[] = [];
  for (const { 0: letter, index } of signs.matchAll(/.\p{M}*/gsu)) {
    const plain = plainLetter(letter);
    text += plain;
    for (let unit = 0; unit < plain.length; unit++) places.push(index);
  }
  places.push(typed.length);
  return { typed, text: text.replace(/[\p{L}\p{M}∂]+/gu, inOneAlphabet), places };
}

let last = read('');

/** Read once for all who look through the same line. */
export function lettersOf(typed: string): Letters {
  if (last.typed !== typed) last = read(typed);
  return last;
}

/** As texts are compared: neither capitals nor blanks matter either. */
export function sameLetters(typed: string): string {
  const { text, places } = lettersOf(typed);
  // Korean syllables and Japanese sounds can be typed in parts.
  return (places ? text.normalize() : text).toLowerCase().replace(/\s+/g, ' ');
}

/** What was typed between two places of the plain text. Half a letter counts as the whole. */
export function typedAt({ typed, places }: Letters, start: number, end: number) {
  if (!places) return { index: start, typed: typed.slice(start, end) };
  let after = end;
  while (after < places.length - 1 && places[after] === places[after - 1]) after++;
  return { index: places[start]!, typed: typed.slice(places[start], places[after]) };
}
