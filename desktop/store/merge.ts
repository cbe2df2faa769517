import { type Edit, editsBetween, type Place } from '#shared/settings/edits.ts';
import type { Settings, SettingsPatch } from '#shared/settings/index.ts';
import { isObject, own, put } from '#shared/settings/rules.ts';

/** Maps whose entries a page deletes by sending the map without them. A merge would bring them back. */
const WHOLE = [
  ['nativeTts', 'userVoices'],
  ['actions', 'variables'],
  ['actions', 'userVariables'],
  ['actions', 'groupMeta'],
  // Sparse: what a platform lacks follows the section's global switches.
  ['vrChatOverlay', 'eventTypesByPlatform', '*'],
  ['desktopChatOverlay', 'eventTypesByPlatform', '*'],
];
const isWhole = (place: Place) =>
  WHOLE.some(
    whole =>
      whole.length === place.length && whole.every((name, index) => name === '*' || name === place[index]),
  );

type Tell = (place: Place, before: unknown, after: unknown) => void;

function merge(target: object, patch: object, place: Place, tell: Tell) {
  for (const [name, value] of Object.entries(patch)) {
    const here = [...place, name];
    const stored = own(target, name);
    if (isObject(value) && isObject(stored) && !isWhole(here)) merge(stored, value, here, tell);
    else if (value !== undefined) {
      tell(here, stored, value);
      put(target, name, value);
    }
  }
}

/** Member by member; lists are replaced whole, and nothing is deleted. */
export const mergeInto = (target: object, patch: object) => merge(target, patch, [], () => {});

/** Merges a clean patch into the stored settings, and answers what that has changed. */
export function applyPatch(settings: Settings, clean: SettingsPatch): Edit[] {
  const edits: Edit[] = [];
  merge(settings, clean, [], (place, before, after) => {
    for (const { at, ...edit } of editsBetween(before, after)) edits.push({ ...edit, at: [...place, ...at] });
  });
  return edits;
}
