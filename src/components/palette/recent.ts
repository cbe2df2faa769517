import { isList, isText } from '#shared/settings/rules.ts';

const STORED = 'commandPalette.recent';
const MOST = 5;

/** Ids of what was chosen last, the newest first. */
export function readRecent(): string[] {
  try {
    const kept: unknown = JSON.parse(localStorage.getItem(STORED) ?? '');
    return isList(kept) ? kept.filter(isText).slice(0, MOST) : [];
  } catch {
    return [];
  }
}

export function rememberRecent(id: string) {
  const next = [id, ...readRecent().filter(other => other !== id)].slice(0, MOST);
  try {
    localStorage.setItem(STORED, JSON.stringify(next));
  } catch {
    // Without room for it the list stays as it was.
  }
}
