import { isObject, own } from '#shared/settings/rules.ts';
import { readJson, writeWhole } from '../lib/files.ts';
import { guard } from '../lib/guard.ts';
import type { Place } from '../shell/index.ts';
import type { WindowKind } from './windowTable.ts';

/** Where the streamer has put the windows that lie over a game, from one run to the next. */
export function createWindowPlaces(path: () => string) {
  let places: Partial<Record<WindowKind, Place>> | null = null;
  function known() {
    if (!places) {
      const saved = readJson(path(), 'window');
      places = isObject(saved) ? saved : {};
    }
    return places;
  }

  return {
    of(kind: WindowKind): Place | undefined {
      const [x, y] = [Number(own(known()[kind], 'x')), Number(own(known()[kind], 'y'))];
      return Number.isInteger(x) && Number.isInteger(y) ? { x, y } : undefined;
    },
    keep(kind: WindowKind, place: Place) {
      const { x, y } = known()[kind] ?? {};
      if (x === place.x && y === place.y) return;
      const now = { ...known(), [kind]: place };
      places = now;
      // Two windows that close together are written side by side.
      const outdated = () => places !== now;
      void guard('window', 'keeping where it stands', () =>
        writeWhole(path(), JSON.stringify(now), { outdated }),
      );
    },
  };
}
export type WindowPlaces = ReturnType<typeof createWindowPlaces>;
