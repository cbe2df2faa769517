import { type Members, membersOf, own } from '#shared/settings/rules.ts';

/** The maps inside a section that are filled up from the defaults one level down, by name. */
export interface Layers {
  [map: string]: Layers;
}

/** A saved value always wins, whatever it is; the defaults only fill in what the file lacks. */
export function layered(defaults: unknown, saved: unknown, layers: Layers = {}): Members {
  const result = { ...(structuredClone(defaults) as object), ...membersOf(saved) } as Members;
  for (const [name, inner] of Object.entries(layers)) {
    result[name] = layered(own(defaults, name), own(saved, name), inner);
  }
  return result;
}

/** Exactly the default records; saved ones under other names are dropped. */
export const sameRecords = (defaults: unknown, saved: unknown): Members =>
  Object.fromEntries(
    Object.entries(membersOf(defaults)).map(([name, record]) => [name, layered(record, own(saved, name))]),
  );
