import { at, type Edit, editsBetween, type Place } from '#shared/settings/edits.ts';
import type { Settings } from '#shared/settings/index.ts';

/** Lists whose records ask websites. Another address gives each of its keys another id. */
const REQUESTS = ['events', 'actions'];
/** What engines change without a save. Pages draw goals and timers of every frame, so none may bring older ones. */
const IN_PLACE: Place[] = [
  ['goals', 'items'],
  ['timers', 'items'],
  ['actions', 'variables'],
];

interface Deps {
  settings: () => Settings;
  /** These sections as pages may see them. */
  shown: (names: readonly string[]) => object;
}

/** What has changed in the settings since pages last heard of it. Its values are read when they are sent. */
export function createChanges({ settings, shown }: Deps) {
  /** By their text. What was reordered comes last: its new records are there by then. */
  const places = new Map<string, Place>();
  const orders = new Map<string, Place>();
  const known = new Map<Place, unknown>();

  const note = (edits: readonly Edit[]) => {
    for (const { at: place, order } of edits) (order ? orders : places).set(place.join('\n'), place);
  };

  function look() {
    for (const place of IN_PLACE) {
      const now = at(settings(), place);
      // Nobody has told what it was before the first look.
      const edits = known.has(place) ? editsBetween(known.get(place), now) : [{ at: [], to: now }];
      if (edits.length === 0) continue;
      note(edits.map(edit => ({ ...edit, at: [...place, ...edit.at] })));
      known.set(place, structuredClone(now));
    }
  }

  function editOf(place: Place, tree: object): Edit[] {
    const list = place.findIndex((name, index) => index > 0 && REQUESTS.includes(name));
    if (list > 0 && place.length > list + 2) return editOf(place.slice(0, list + 2), tree);
    const to = at(tree, place);
    // Pages see no more of a hidden key than a flag beside it, and ask for the viewers that they show.
    if (to === undefined && at(settings(), place) !== undefined) {
      return place.length === 1 || place[1] === 'userVariables' ? [] : editOf(place.slice(0, -1), tree);
    }
    return [{ at: place, to }];
  }

  return {
    note,
    take(): Edit[] {
      look();
      const tree = shown([...places.values(), ...orders.values()].map(([name = '']) => name));
      const values = [...places.values()].flatMap(place => editOf(place, tree));
      const moved = [...orders.values()].map(place => ({
        at: place,
        order: (at(tree, place) as { id: string }[] | undefined)?.map(({ id }) => id) ?? [],
      }));
      places.clear();
      orders.clear();
      return [...values, ...moved];
    },
  };
}
