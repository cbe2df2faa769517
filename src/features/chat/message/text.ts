import { isNumber, isSwitch, isText } from '#shared/settings/rules.ts';

/** A value of a platform's record as viewers may read it. */
export function safeText(value: unknown): string {
  if (isNumber(value) || isSwitch(value)) return String(value);
  // "[object Object]" comes from a connector that joined a text with something else.
  return isText(value) && !/^\s*\[object [a-z]+\]\s*$/i.test(value) ? value : '';
}

/** Scripts whose letters change with their neighbours. */
const COMPLEX =
  /[\u0590-\u109f\u1780-\u18af\u1900-\u1aaf\u1b00-\u1cff\ua800-\uabff\ufb1d-\ufdff\ufe70-\ufeff\u{10800}-\u{11fff}\u{1e800}-\u{1efff}]/u;

const isComplexScript = (text: string) => COMPLEX.test(text);

/** For names in spaced capitals: letters that join would be torn apart, OBS's browser does it. */
export const keepJoined = (name: string) => (isComplexScript(name) ? { letterSpacing: 0 } : undefined);

const segmenter = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

/** What appears one after the other: letters, or the whole word where a letter alone would change its shape. */
export function wordUnits(word: string): string[] {
  if (/^[\x20-\x7e]*$/.test(word)) return word.split('');
  return isComplexScript(word) ? [word] : Array.from(segmenter.segment(word), ({ segment }) => segment);
}

/**
 * How many emoji a text is made of, or -1 when there is anything else in it. A heart with its variation selector
 * counts as text.
 */
export function emojiOnlyCount(text: string): number {
  const rest = text.replace(/\s+/g, '');
  return /^\p{Extended_Pictographic}+$/u.test(rest) ? Array.from(rest).length : -1;
}
