import { isObject, type Members, membersOf, own } from './rules.ts';

/** Maps whose records count as they were saved: a limit without its numbers is none. */
const WHOLE_RECORDS = ['rateLimits'];

/**
 * A saved value wins; the defaults fill in what the file lacks, however deep, since every version adds switches that
 * older files don't have.
 */
export function layered(defaults: unknown, saved: unknown): Members {
  const result = { ...(structuredClone(defaults) as object), ...membersOf(saved) } as Members;
  for (const [name, usual] of Object.entries(membersOf(defaults))) {
    if (!isObject(usual)) continue;
    const kept = own(saved, name);
    result[name] = WHOLE_RECORDS.includes(name)
      ? { ...structuredClone(usual), ...membersOf(kept) }
      : layered(usual, kept);
  }
  return result;
}

/** Exactly the default records; saved ones under other names are dropped. */
export const sameRecords = (defaults: unknown, saved: unknown): Members =>
  Object.fromEntries(
    Object.entries(membersOf(defaults)).map(([name, record]) => [name, layered(record, own(saved, name))]),
  );
