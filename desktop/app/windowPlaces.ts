/*
 * Remembers one place for each kind of window in a kept file. The file is read at the first
 * question, and after that the copy in memory answers and is what gets saved.
 */
import { isObject, own } from '#shared/settings/rules.ts';
import type { Keeper } from '../lib/keeper.ts';
import type { Place } from '../shell/index.ts';
import type { WindowKind } from './windowTable.ts';

/** Where the streamer has put the windows that lie over a game, from one run to the next. */
export function createWindowPlaces(keeper: Keeper) {
  const file = keeper.file({
    name: 'window-places.json',
    area: 'window',
    holds: 'object',
    content: () => places,
  });
  let places: Partial<Record<WindowKind, Place>> | null = null;
  function known() {
    if (!places) {
      const saved = file.load();
      places = isObject(saved) ? saved : {};
    }
    return places;
  }

  return {
    of(kind: WindowKind): Place | undefined {
      // The file may hold anything, so a place counts only if both sides are whole numbers. A
      // missing side becomes NaN and gives undefined.
      const [x, y] = [Number(own(known()[kind], 'x')), Number(own(known()[kind], 'y'))];
      return Number.isInteger(x) && Number.isInteger(y) ? { x, y } : undefined;
    },
    keep(kind: WindowKind, place: Place) {
      const { x, y } = known()[kind] ?? {};
      if (x === place.x && y === place.y) return;
      places = { ...known(), [kind]: place };
      file.edited();
    },
  };
}
export type WindowPlaces = ReturnType<typeof createWindowPlaces>;
