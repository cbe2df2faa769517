import { isList, membersOf, own } from './rules.ts';

/** The way to a value: names of members, and ids of records in a list. */
export type Steps = readonly string[];

const hasId = (id: string) => (item: unknown) => own(item, 'id') === id;

/** The value at the end of steps such as ["sendaroBot", "customCommands", "cmd_hi"]. */
export const at = (holder: unknown, steps: Steps): unknown =>
  steps.reduce((node, step) => (isList(node) ? node.find(hasId(step)) : own(node, step)), holder);

/**
 * A copy with another value there, or without it when that is undefined. What stands in the way and holds nothing is
 * replaced.
 */
export function put<Holder>(holder: Holder, [step, ...rest]: Steps, value: unknown): Holder {
  if (step === undefined) return value as Holder;
  const next = put(at(holder, [step]), rest, value);
  if (isList(holder)) {
    const index = holder.findIndex(hasId(step));
    const place = index < 0 ? holder.length : index;
    return holder.toSpliced(place, 1, ...(next === undefined ? [] : [next])) as Holder;
  }
  const members = { ...membersOf(holder), [step]: next };
  if (next === undefined) delete members[step];
  return members as Holder;
}
