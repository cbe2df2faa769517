import type { Action } from '#shared/settings/actions.ts';

/** Stands for the actions without a group. */
export const UNGROUPED = '__ungrouped__';

export interface ActionGroup {
  key: string;
  actions: Action[];
}
type Looks = Record<string, { icon?: string; color?: string }>;
interface Library {
  items: Action[];
  groupMeta: Looks;
}

export const keyOf = ({ group }: Action) => group?.trim() || UNGROUPED;
const nameOf = (key: string) => (key === UNGROUPED ? '' : key);

export const groupNames = (actions: readonly Action[]) =>
  [...new Set(actions.map(({ group }) => group?.trim() ?? ''))].filter(Boolean).sort();

/** In the order of their first actions; those without a group come last. */
export function groupsOf(actions: readonly Action[], placeOf = keyOf): ActionGroup[] {
  const groups = new Map<string, Action[]>();
  for (const action of actions) {
    const key = placeOf(action);
    groups.set(key, [...(groups.get(key) ?? []), action]);
  }
  return [...groups]
    .map(([key, list]) => ({ key, actions: list }))
    .sort((a, b) => Number(a.key === UNGROUPED) - Number(b.key === UNGROUPED));
}

export type Drop = { kind: 'row'; id: string; position: 'above' | 'below' } | { kind: 'group'; key: string };

/** Puts an action beside another one, whose group it joins, or at the end of a group. */
export function moveAction(actions: readonly Action[], id: string, drop: Drop): Action[] {
  const moved = actions.find(action => action.id === id);
  const others = actions.filter(action => action !== moved);
  const isThere = (action: Action) =>
    drop.kind === 'row' ? action.id === drop.id : keyOf(action) === drop.key;
  const at = others.findLastIndex(isThere);
  if (!moved || (drop.kind === 'row' && at < 0)) return [...actions];
  const group = drop.kind === 'group' ? nameOf(drop.key) : (others[at]!.group ?? '');
  const before = drop.kind === 'row' && drop.position === 'above';
  return others.toSpliced(at < 0 ? others.length : before ? at : at + 1, 0, { ...moved, group });
}

/**
 * What the arrow keys do to an action: it changes places with its neighbour, or joins the next group at its nearer end.
 * Null at the ends of the list.
 */
export function stepAction(shown: readonly ActionGroup[], id: string, step: 1 | -1) {
  const group = shown.findIndex(({ actions }) => actions.some(action => action.id === id));
  const actions = shown[group]?.actions ?? [];
  const at = actions.findIndex(action => action.id === id);
  const neighbour = actions[at + step];
  if (neighbour) {
    // The lower one moves up: a group stands where its first action does.
    const [moved, other] = step > 0 ? [neighbour.id, id] : [id, neighbour.id];
    const drop: Drop = { kind: 'row', id: other, position: 'above' };
    return { moved, drop, at: at + step, count: actions.length, joins: null };
  }
  const next = shown[group + step];
  const nearest = step > 0 ? next?.actions[0] : next?.actions.at(-1);
  if (!next || !nearest) return null;
  const drop: Drop = { kind: 'row', id: nearest.id, position: step > 0 ? 'above' : 'below' };
  const count = next.actions.length + 1;
  return { moved: id, drop, at: step > 0 ? 0 : count - 1, count, joins: next.key };
}

/** An empty name dissolves the group. */
export function renameGroup({ items, groupMeta }: Library, key: string, typed: string): Library {
  const name = typed.trim();
  const { [key]: look, ...others } = groupMeta;
  return {
    items: items.map(action => (keyOf(action) === key ? { ...action, group: name } : action)),
    groupMeta: look && name ? { ...others, [name]: look } : others,
  };
}

/** With all that is in it. */
export function removeGroup({ items, groupMeta }: Library, key: string): Library {
  const { [key]: _, ...others } = groupMeta;
  return { items: items.filter(action => keyOf(action) !== key), groupMeta: others };
}
