/** Viewers as the streamer types them into lists: "ann" is everybody called so, "kick:ann" the one on Kick. */
import { platformIds } from './platforms/list.ts';
import { toText } from './settings/rules.ts';

/** A name as names are compared. Many type an @ first, and YouTube's have one. */
export const loginKey = (name: unknown) => toText(name).trim().toLowerCase().replace(/^@/, '');

const PLACED = new RegExp(`^(?:${platformIds().join('|')}):`);
/** A typed name as lists are compared. */
export const listedName = (typed: unknown) => loginKey(typed).replace(/^([a-z]+:)\s*@?/, '$1');

/** Any of it may be missing. */
export interface Named {
  platform?: unknown;
  user?: unknown;
  userName?: unknown;
  uniqueId?: unknown;
}

/** By which a list may mean this viewer, the surest first: of some platforms the shown name is anybody's words. */
export function listNamesOf({ platform, user, userName, uniqueId }: Named): string[] {
  const names = [userName, uniqueId, user].map(loginKey).filter(Boolean);
  const placed = platform ? names.map(name => `${toText(platform)}:${name}`) : [];
  // Whoever calls themselves "kick:ann" isn't Kick's Ann.
  return [...placed, ...names.filter(name => !PLACED.test(name))];
}

/** Whether a list means somebody. It is read once, for however many are judged. */
export function viewerList(typed: readonly unknown[]) {
  const listed = new Set(typed.map(listedName).filter(Boolean));
  return (viewer: Named) => listed.size > 0 && listNamesOf(viewer).some(name => listed.has(name));
}
