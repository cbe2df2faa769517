/*
 * Ranks palette entries against a typed query. The query is split into words, each word takes its
 * best score over an entry's names, paths and keywords, and the sum plus a bonus for the kind
 * orders the list. One word without a match removes the entry.
 */
import { searchLetters } from '#shared/searchLetters.ts';
import type { PaletteEntry, PaletteKind } from './entries.ts';

const BONUS: Record<PaletteKind, number> = { page: 8, action: 6, section: 2, setting: 0, guide: 0 };

/** All letters of the word, in their order. */
function isScattered(word: string, field: string) {
  let at = 0;
  for (const letter of field) if (letter === word[at]) at += 1;
  return at === word.length;
}

/**
 * A whole field counts 100, its beginning 60, a match after a space 45, one elsewhere 20 and
 * scattered letters 6, each times the weight.
 */
function scoreField(field: string, word: string, weight: number) {
  if (!field) return 0;
  if (field === word) return 100 * weight;
  const at = field.indexOf(word);
  if (at === 0) return 60 * weight;
  if (at > 0) return (/\s/.test(field[at - 1]!) ? 45 : 20) * weight;
  return word.length >= 3 && field.length <= 60 && isScattered(word, field) ? 6 * weight : 0;
}

/** Between the names of a label, in every language. */
const COLON = /\s?: |：/;

function scoreEntry(entry: PaletteEntry, words: readonly string[]) {
  // Each part of a label counts alone too: 'tts' equals the first part of 'TTS: Voices' and gets
  // 300, not 180.
  const names = [entry.label, ...entry.label.split(COLON), entry.labelEn];
  const fields: [text: string, weight: number][] = [
    ...names.map(name => [searchLetters(name), 3] as [string, number]),
    [searchLetters(entry.path), 1.5],
    [searchLetters(entry.pathEn), 1.5],
    [searchLetters(entry.keywords), 1],
  ];
  let sum = 0;
  for (const word of words) {
    const best = Math.max(...fields.map(([text, weight]) => scoreField(text, word, weight)));
    if (best === 0) return 0;
    sum += best;
  }
  return sum + BONUS[entry.kind];
}

/** The entries that hold every word of the query, the best first. */
export function scorePaletteEntries(entries: readonly PaletteEntry[], query: string, limit = 12) {
  const words = searchLetters(query.trim()).split(/\s+/).filter(Boolean);
  if (words.length === 0) return [];
  const scored = entries
    .map(entry => ({ entry, score: scoreEntry(entry, words) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score);
  // With a best score of 323, whatever is under 64.6 is dropped, so weak scattered matches don't
  // trail a good one.
  const least = (scored[0]?.score ?? 0) / 5;
  return scored
    .filter(({ score }) => score >= least)
    .slice(0, limit)
    .map(({ entry }) => entry);
}
