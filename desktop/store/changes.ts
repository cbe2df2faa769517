import { at, type Edit, editsBetween, type Place } from '#shared/settings/edits.ts';
import type { Settings } from '#shared/settings/index.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';

/** What engines change without a save. Pages draw goals and timers of every frame, so none may bring older ones. */
const IN_PLACE: Place[] = [
  ['goals', 'items'],
  ['timers', 'items'],
  ['actions', 'variables'],
];

/** Each of more is looked for in its list for longer than it takes to send the whole section. */
const MOST_OF_SECTION = 300;

interface Deps {
  settings: () => Settings;
  shownAt: (place: Place) => unknown;
}

/** The place of the web request that holds this one. Another address gives each of its keys another id. */
export function requestAround(place: Place): Place | null {
  const list = place.findIndex((name, index) => index > 0 && ['events', 'actions'].includes(name));
  return list > 0 && place.length > list + 2 ? place.slice(0, list + 2) : null;
}

/** What has changed in the settings since pages last heard of it. Its values are read when they are sent. */
export function createChanges({ settings, shownAt }: Deps) {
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

  /** After a restored backup, say. */
  function joinMany() {
    for (const [section, many] of Map.groupBy([...places.values()], ([name = '']) => name)) {
      if (many.length <= MOST_OF_SECTION) continue;
      for (const place of many) places.delete(place.join('\n'));
      places.set(section, [section]);
    }
  }

  function editOf(changed: Place): Edit[] {
    const place = requestAround(changed) ?? changed;
    const to = shownAt(place);
    // Pages see no more of a hidden key than a flag beside it, and ask for the viewers that they show.
    if (to === undefined && at(settings(), place) !== undefined) {
      return place.length === 1 || place[1] === 'userVariables' ? [] : editOf(place.slice(0, -1));
    }
    return [{ at: place, to }];
  }

  return {
    note,
    take(): Edit[] {
      look();
      joinMany();
      const values = [...places.values()].flatMap(editOf);
      const moved = [...orders.values()].map(place => ({
        at: place,
        order: itemsOf(at(settings(), place)).map(item => toText(own(item, 'id'))),
      }));
      places.clear();
      orders.clear();
      return [...values, ...moved];
    },
  };
}
