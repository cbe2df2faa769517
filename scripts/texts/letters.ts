// Letters that a reader of the language would stumble over: of another alphabet, or of the other Chinese.

/** Beside Latin ones, which names and codes have everywhere. */
const ALPHABETS: Partial<Record<string, string>> = {
  ja: '\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}ー',
  ko: '\\p{Script=Hangul}',
  'zh-TW': '\\p{Script=Han}',
  ru: '\\p{Script=Cyrillic}',
};

/** Old encodings hold just the signs that their country writes. */
const ENCODINGS: Partial<Record<string, string>> = { ja: 'shift_jis', ko: 'euc-kr', 'zh-TW': 'big5' };

/** Every sign that two bytes can stand for. */
function signsOf(encoding: string) {
  const bytes: number[] = [];
  for (let lead = 0x81; lead <= 0xfe; lead += 1) {
    for (let trail = 0x40; trail <= 0xfe; trail += 1) bytes.push(lead, trail, 0x0a);
  }
  return new Set(new TextDecoder(encoding).decode(new Uint8Array(bytes)));
}
const signs = new Map<string, Set<string>>();

/** The first letter that doesn't belong there; what the English text has may stay. */
export function strangeLetter(language: string, key: string, value: string) {
  const own = new RegExp(`[\\P{L}\\p{Script=Latin}\\p{Script=Common}${ALPHABETS[language] ?? ''}]`, 'u');
  const encoding = ENCODINGS[language];
  if (encoding && !signs.has(encoding)) signs.set(encoding, signsOf(encoding));
  const isWritten = (letter: string) =>
    !encoding || !/[\p{Script=Han}\p{Script=Hangul}]/u.test(letter) || signs.get(encoding)!.has(letter);
  const strange = [...value].find(
    letter => !key.includes(letter) && !(own.test(letter) && isWritten(letter)),
  );
  // A Latin "c" inside a Russian word looks right, and no search finds it.
  return strange ?? /\p{Script=Cyrillic}[a-z]|[a-z]\p{Script=Cyrillic}/iu.exec(value)?.[0];
}
