import { isList, isObject, isText, itemsOf, type Members, membersOf, own, put, toText } from './rules.ts';

/** The way to a value: names of members, and ids of records in a list. */
export type Place = readonly string[];

/** What somebody changed in a tree. Without `to` the value was removed. */
export interface Edit {
  at: Place;
  to?: unknown;
  /** The ids of a list whose records were moved. */
  order?: readonly string[];
}

function readEdit(sent: unknown): Edit {
  const order = own(sent, 'order');
  return {
    at: itemsOf(own(sent, 'at')).map(toText),
    to: own(sent, 'to'),
    order: isList(order) ? order.map(toText) : undefined,
  };
}

/** The edits of a save. Without a place, one would replace all settings. */
export const readEdits = (body: unknown): Edit[] =>
  itemsOf(own(body, 'edits'))
    .map(readEdit)
    .filter(({ at }) => at.length > 0);

const hasId = (id: string) => (item: unknown) => own(item, 'id') === id;

/** The value at a place such as ["sendaroBot", "customCommands", "cmd_hi"]. */
export const at = (tree: unknown, place: Place): unknown =>
  place.reduce((node, step) => (isList(node) ? node.find(hasId(step)) : own(node, step)), tree);

/** Null for a list that holds anything but records, each with an id of its own. */
function idsOf(list: readonly unknown[]): string[] | null {
  const ids = list.map(item => own(item, 'id')).filter(isText);
  return new Set(ids.filter(Boolean)).size === list.length ? ids : null;
}

/** What is edited one by one. Null for what is edited whole: texts, numbers, lists without ids. */
function partsOf(node: unknown): Members | null {
  if (!isList(node)) return isObject(node) ? node : null;
  const ids = idsOf(node);
  return ids && Object.fromEntries(node.map((item, index) => [ids[index], item]));
}

/** What was done to `before` to make it `after`. Parts that are the same object cost nothing. */
export function editsBetween(before: unknown, after: unknown): Edit[] {
  const edits: Edit[] = [];
  const place: string[] = [];

  function compare(old: unknown, next: unknown) {
    if (old === next) return;
    const [was, is] = [partsOf(old), partsOf(next)];
    if (!was || !is || isList(old) !== isList(next)) {
      if (JSON.stringify(old) !== JSON.stringify(next)) edits.push({ at: [...place], to: next });
      return;
    }
    const compareAt = (name: string) => {
      place.push(name);
      compare(own(was, name), own(is, name));
      place.pop();
    };
    for (const name of Object.keys(was)) if (!Object.hasOwn(is, name)) compareAt(name);
    for (const name of Object.keys(is)) compareAt(name);
    if (!isList(old) || !isList(next)) return;
    // Records that are new come last by themselves.
    const order = idsOf(next)!;
    const left = idsOf(old)!.filter(id => Object.hasOwn(is, id));
    const added = order.filter(id => !Object.hasOwn(was, id));
    if ([...left, ...added].some((id, index) => id !== order[index])) edits.push({ at: [...place], order });
  }

  compare(before, after);
  return edits;
}

/** Records that the order doesn't name stay where they are. */
function inOrder(list: unknown, order: readonly string[]): unknown {
  if (!isList(list)) return list;
  const named = [...new Set(order)].map(id => list.find(hasId(id))).filter(Boolean);
  const isNamed = new Set(named);
  return list.map(item => (isNamed.has(item) ? named.shift() : item));
}

/**
 * A copy with the edits in it, which shares all that they leave alone. Whoever deletes a record wins over those who
 * edit something in it.
 */
export function withEdits<Tree>(tree: Tree, edits: readonly Edit[]): Tree {
  /** Made here, and so free to be changed: a map may get thousands of edits. */
  const copies = new Set<unknown>();
  function copyOf(node: unknown) {
    if (copies.has(node)) return node as object;
    const copy = isList(node) ? [...node] : { ...membersOf(node) };
    copies.add(copy);
    return copy;
  }

  function change(node: unknown, [step, ...rest]: Place, { to, order }: Edit): unknown {
    if (step === undefined) return order ? inOrder(node, order) : to;
    const before = at(node, [step]);
    const isNew = to !== undefined && !(isList(node) && rest.length > 0);
    if (before === undefined && !isNew) return node;
    const after = change(before, rest, { at: rest, to, order });
    if (after === before) return node;
    const copy = copyOf(node);
    if (isList(copy)) {
      const index = before === undefined ? copy.length : copy.indexOf(before);
      copy.splice(index, 1, ...(after === undefined ? [] : [after]));
    } else if (after === undefined) delete (copy as Members)[step];
    else put(copy, step, after);
    return copy;
  }

  return edits.reduce<unknown>((node, edit) => change(node, edit.at, edit), tree) as Tree;
}

/**
 * The next value, made of the old one wherever the two are alike. Every save sends the whole settings again: what is
 * drawn from a part that didn't change must not notice.
 */
export const keepSame = <Value>(old: unknown, next: Value): Value =>
  withEdits(old, editsBetween(old, next)) as Value;
