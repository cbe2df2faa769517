const JAPANESE = /[\p{sc=Hira}\p{sc=Kana}\p{sc=Han}]/u;

/** What people of a script type for a sound, though a voice reads a number or a letter. */
const SOUNDS: readonly [among: RegExp, typed: RegExp, said: string][] = [
  [/\p{sc=Thai}/u, /(?<![\p{N}.,:-])5{3,}\+*(?![\p{N}.,:%-]|\s*(?:บาท|คน|ครั้ง|วัน|นาที))/gu, 'ฮ่าฮ่าฮ่า'],
  // Nobody knows whether the voice speaks Japanese.
  [/^[wｗ]{2,}$/u, /.+/u, ''],
  [JAPANESE, /(?<![A-Za-z\p{N}])[wｗ]+(?![A-Za-z\p{N}])/gu, 'わら'],
  [JAPANESE, /(?<![\p{N}.,:-])[8８]{4,}(?![\p{N}.,:%円人-])/gu, 'パチパチパチ'],
];

/** "ตลก 5555" laughs, and "おめでとう888888" claps. */
export const withLaughter = (text: string) =>
  SOUNDS.reduce(
    (said, [among, typed, sound]) => (among.test(text) ? said.replace(typed, sound) : said),
    text,
  );
