import { ENGLISH, howOften, longSpan } from '#shared/relay/dropWords.ts';

// How the report counts and lists in its English sentences.

export const duration = (ms: number) => longSpan(ENGLISH, ms);
export const times = (count: number) => howOften(ENGLISH, count);
export const listed = (words: readonly string[]) => ENGLISH.formatList(words);
