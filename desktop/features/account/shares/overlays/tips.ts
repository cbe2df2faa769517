import { isObject, itemsOf, own } from '#shared/settings/rules.ts';
import type { OverlayKey } from './shape.ts';

/** The carrousel keeps what belongs to one tip in lists beside each other. */
const LISTS = { tips: '', tipImages: '', tipConditions: 'always', tipConditionArgs: '', tipRules: null };
const mapLists = (change: (list: string, missing: unknown) => unknown) =>
  Object.fromEntries(Object.entries(LISTS).map(([list, missing]) => [list, change(list, missing)]));

/** With one entry for each tip. */
export function withTips(key: OverlayKey, value: unknown): unknown {
  if (key !== 'carrouselOverlay' || !isObject(value)) return value;
  const tips = itemsOf(value.tips).map((_, index) =>
    mapLists((list, missing) => itemsOf(value[list])[index] ?? missing),
  );
  const others = Object.entries(value).filter(([name]) => !Object.hasOwn(LISTS, name));
  return { ...Object.fromEntries(others), tips };
}

/** As it is stored. */
export function withoutTips(key: OverlayKey, value: unknown): unknown {
  if (key !== 'carrouselOverlay' || !isObject(value)) return value;
  return { ...value, ...mapLists(list => itemsOf(value.tips).map(tip => own(tip, list))) };
}
