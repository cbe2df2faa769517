/*
 * Joins names with commas and a translated "and"; an empty list gives empty text.
 */
import { t } from './index.ts';

/** "Twitch, Kick and YouTube". */
export function joinList(names: readonly string[]) {
  const last = names.at(-1) ?? '';
  return names.length < 2 ? last : t('{list} and {last}', { list: names.slice(0, -1).join(', '), last });
}
