import { SERVER_OWNED_PATHS } from '#shared/ownedSettings.ts';
import { at, put } from '#shared/settings/places.ts';
import { isList, isObject, itemsOf, type Members, own, toText } from '#shared/settings/rules.ts';
import { maskSecrets } from '../../store/index.ts';

/** The patch without the engines' own values, except those in `keep`. The patch itself stays as it was sent. */
function stripServerOwned(patch: Members, keep: ReadonlySet<string>): Members {
  const stripped = { ...patch };
  for (const path of SERVER_OWNED_PATHS) {
    if (keep.has(path)) continue;
    const steps = path.split('.');
    const last = steps.pop()!;
    let holder: Members | undefined = stripped;
    for (const step of steps) {
      const inner = own(holder, step);
      if (holder && isObject(inner)) holder[step] = { ...inner };
      holder = isObject(inner) ? (holder?.[step] as Members) : undefined;
    }
    if (holder) delete holder[last];
  }
  return stripped;
}

/**
 * The patch of an editor whose copy of the engines' values may be old: they stay as they are stored, but for what
 * `edits` names as the streamer's own.
 */
export function withOwnedEdits(patch: Members, edits: unknown, settings: object): Members {
  const places = itemsOf(edits).map(edit => (isList(edit) ? edit : [edit]).map(toText));
  const whole = new Set(places.filter(({ length }) => length === 1).map(([path = '']) => path));
  let merged = stripServerOwned(patch, whole);
  for (const path of SERVER_OWNED_PATHS) {
    const steps = path.split('.');
    const entries = places.filter(([first, ...entry]) => first === path && entry.length > 0);
    if (whole.has(path) || entries.length === 0 || at(patch, steps) === undefined) continue;
    const value = entries.reduce(
      (stored, [, ...entry]) => put(stored, entry, at(patch, [...steps, ...entry])),
      at(settings, steps),
    );
    merged = put(merged, steps, value);
  }
  return merged;
}

/** The engines' values as pages may see them; a value whose section is missing is left out. */
export function ownedValues(settings: object): Partial<Record<(typeof SERVER_OWNED_PATHS)[number], unknown>> {
  const found = SERVER_OWNED_PATHS.flatMap(path => {
    const steps = path.split('.');
    const last = steps.pop()!;
    const holder = steps.reduce<unknown>((node, step) => own(node, step), settings);
    const value = own(holder, last);
    return value === undefined ? [] : [[path, maskSecrets({ [last]: value }, steps.at(-1))[last]]];
  });
  return Object.fromEntries(found);
}
