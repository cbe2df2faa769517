/** Scripts of which one letter tells that a text isn't written in Latin letters. */
const SCRIPTS = `Cyrillic Greek Hangul Hiragana Katakana Han Arabic Hebrew Thai Devanagari Bengali Tamil Telugu Gujarati
  Kannada Malayalam Sinhala Lao Khmer Myanmar Georgian Armenian Tibetan`;
const OTHER_SCRIPT = `[${SCRIPTS.trim()
  .split(/\s+/)
  .map(script => `\\p{Script=${script}}`)
  .join('')}]`;
const isOtherScript = new RegExp(OTHER_SCRIPT, 'u');
const otherLetters = new RegExp(OTHER_SCRIPT, 'gu');

/** In fewer letters every language looks like some other: "hi" would be Catalan. */
const MIN_LATIN_LENGTH = 10;

/** The share of a text's letters that aren't Latin. */
export function otherScriptShare(text: string) {
  const letters = text.match(/\p{L}/gu)?.length ?? 0;
  return letters > 0 ? (text.match(otherLetters)?.length ?? 0) / letters : 0;
}

/**
 * The two-letter code of a chat line's language. Empty when nobody can tell; "und" when it is at least known to be
 * written in other than Latin letters.
 */
export async function detectLanguage(text: string) {
  const words = text
    .replace(/https?:\S*|@\w+/g, '')
    .replace(/\s+/g, ' ')
    .trim();
  const other = isOtherScript.test(words);
  if (!other && words.length < MIN_LATIN_LENGTH) return '';
  // Its tables are large, and most streamers never translate.
  const { eld } = await import('eld/extrasmall');
  return eld.detect(words).language || (other ? 'und' : '');
}
