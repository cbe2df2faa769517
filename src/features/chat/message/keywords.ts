interface KeywordToken {
  type: 'space' | 'emoji' | 'keyword' | 'text';
  value: string;
}

/** Scripts that write their words without blanks between them. */
const UNSPACED = String.raw`[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]`;
const unspaced = new RegExp(UNSPACED, 'u');
const PUNCTUATION = `[.,!?;:"'’]`;
const MARKS = new RegExp(PUNCTUATION, 'g');
/** As a word is compared: "don't" is a keyword too, and "hype!" one without its mark. */
const bare = (word: string) => word.toLowerCase().replace(MARKS, '');

/** What no single piece between two blanks can be. */
const isPhrase = (keyword: string) => /\s/.test(keyword) || unspaced.test(keyword);

const literal = (text: string) => text.replace(/[\\^$.*+?()[\]{}|]/g, String.raw`\$&`);
/** A letter with which the word would go on. */
const MORE = String.raw`(?!${UNSPACED})[\p{L}\p{N}]`;
function phrasePattern(keyword: string) {
  const [before, behind] = [/^./u, /.$/u].map(edge => !unspaced.test(edge.exec(keyword)![0]));
  const words = keyword.split(/\s+/).map(literal).join(String.raw`\s+`);
  return `${before ? `(?<!${MORE})` : ''}${words}${behind ? `(?!${MORE})` : ''}${PUNCTUATION}*`;
}

function read(keywords: readonly string[]) {
  const wanted = keywords.map(word => word.trim().toLowerCase()).filter(Boolean);
  const phrases = wanted.filter(isPhrase).sort((a, b) => b.length - a.length);
  return {
    words: new Set(wanted.map(bare).filter(Boolean)),
    phrases: phrases.length > 0 ? new RegExp(`(${phrases.map(phrasePattern).join('|')})`, 'giu') : null,
  };
}
/** The same list serves every line until the streamer changes it. */
const known = new WeakMap<readonly string[], ReturnType<typeof read>>();

/** Splits a text at its blanks, so that the streamer's keywords can stand out. */
export function tokenizeKeywords(text: string, keywords: readonly string[]): KeywordToken[] {
  const { words, phrases } = known.get(keywords) ?? read(keywords);
  if (!known.has(keywords)) known.set(keywords, { words, phrases });
  const typeOf = (piece: string, isFound: boolean) => {
    if (/^\s/.test(piece)) return 'space';
    if (/\p{Extended_Pictographic}/u.test(piece)) return 'emoji';
    return isFound || words.has(bare(piece)) ? 'keyword' : 'text';
  };
  const parts = phrases ? text.split(phrases) : [text];
  return parts.flatMap((part, index) =>
    part
      .split(/(\s+)/)
      .filter(Boolean)
      .map(value => ({ type: typeOf(value, index % 2 === 1), value })),
  );
}
