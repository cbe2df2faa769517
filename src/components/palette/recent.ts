/*
 * Keeps the ids of the last five chosen palette entries as stored JSON, and moves an id that is
 * chosen again to the front.
 */
import { isList, isText } from '#shared/settings/rules.ts';
import { keepJson, recallJson } from '../../services/stored.ts';

const STORED = 'commandPalette.recent';
const MOST = 5;

/** Ids of what was chosen last, the newest first. */
export function readRecent(): string[] {
  // Anything but a list counts as empty, and items that aren't text are dropped.
  const kept = recallJson(STORED);
  return isList(kept) ? kept.filter(isText).slice(0, MOST) : [];
}

export const rememberRecent = (id: string) =>
  keepJson(STORED, [id, ...readRecent().filter(other => other !== id)].slice(0, MOST));
