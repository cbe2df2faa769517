import { membersOf, own } from '#shared/settings/rules.ts';
import { entriesOf, mergeEntries } from '../threeWay.ts';
import type { Agreed } from './decide.ts';
import type { OverlayKey } from './shape.ts';

/**
 * Where a setting lists what the streamer changes entry by entry, on whichever PC is at hand; an empty name for one that
 * is a list itself.
 */
const LISTS: Partial<Record<OverlayKey, string>> = {
  actions: 'items',
  goals: 'items',
  timers: 'items',
  alertBoxOverlay: 'variants',
  labels: 'custom',
  nativeTts: 'aliases',
  keywords: '',
};

export const holdsList = (key: OverlayKey) => Object.hasOwn(LISTS, key);
const listIn = (key: OverlayKey, value: unknown) => (LISTS[key] ? own(value, LISTS[key]) : value);

/** What both sides will have agreed on. */
export const agreedEntries = (key: OverlayKey, value: unknown): Pick<Agreed, 'entries'> =>
  holdsList(key) ? { entries: entriesOf(listIn(key, value)) } : {};

/** `kept` with what the other side did to its list. */
export function withBoth(key: OverlayKey, kept: unknown, other: unknown, agreed: Agreed | undefined) {
  const entries = mergeEntries(listIn(key, kept), listIn(key, other), agreed?.entries);
  return LISTS[key] ? { ...membersOf(kept), [LISTS[key]]: entries } : entries;
}
