import type { AiVerdict } from '#shared/contract/bot.ts';
import { cut, isList, isObject, isText, type Members, own } from '#shared/settings/rules.ts';
import { orElse } from '../../../lib/guard.ts';

/** What a violation counts as where the model names none. */
export const UNNAMED = 'harassment';

const withoutFence = (raw: string) =>
  raw
    .trim()
    .replace(/^```(?:json)?/i, '')
    .replace(/```$/, '')
    .trim();
const readObject = (text: string): Members | null => {
  const value = orElse(null, () => JSON.parse(text));
  return isObject(value) ? value : null;
};

/** From the first brace to the one that closes it. Braces in quotes are words. */
function firstObject(text: string) {
  const rest = text.slice(text.indexOf('{'));
  let depth = 0;
  for (const { 0: token, index } of rest.matchAll(/"(?:[^"\\]|\\.)*"|[{}]/gs)) {
    if (token === '{') depth++;
    if (token === '}' && --depth === 0) return rest.slice(0, index + 1);
  }
  return '';
}

/** The verdict in what the model wrote; null when there is none. */
export function parseVerdict(raw: string): Members | null {
  const text = withoutFence(raw);
  return readObject(text) ?? readObject(firstObject(text));
}

/** Null unless it holds a list. */
export function parseVerdicts(raw: string): unknown[] | null {
  const value = orElse(null, () => JSON.parse(withoutFence(raw)));
  return isList(value) ? value : null;
}

/** Only a real "true" flags: a reply that merely speaks of a violation never does. */
export function readVerdict(verdict: unknown): AiVerdict {
  if (own(verdict, 'violation') !== true) return { flagged: false };
  const [category, reason] = [own(verdict, 'category'), own(verdict, 'reason')];
  return {
    flagged: true,
    category: (isText(category) && category) || UNNAMED,
    reason: cut((isText(reason) && reason.trim()) || 'violation', 300),
  };
}
