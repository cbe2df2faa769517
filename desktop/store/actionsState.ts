import type { Settings } from '#shared/settings/index.ts';
import { isList, membersOf, own, toText } from '#shared/settings/rules.ts';

/** By id. */
type States = Map<string, { name: string; on: boolean }>;

export function snapshotActionsState(settings: Settings): States | null {
  const items = own(own(settings, 'actions'), 'items');
  if (!isList(items)) return null;
  const states: States = new Map();
  for (const item of items) {
    const id = toText(own(item, 'id'));
    if (id) states.set(id, { name: toText(own(item, 'name')), on: own(item, 'enabled') !== false });
  }
  return states;
}

/** A restored backup may bring thousands. */
const MOST_NAMED = 20;

/** Where `inside` was called from, as the last two steps of its place in the source. */
function callerOf(inside: (patch: never) => void): string {
  const trace: { stack?: string } = {};
  Error.captureStackTrace(trace, inside);
  const place = trace.stack?.split('\n')[1]?.match(/([^/\\(]+[/\\][^/\\]+:\d+):\d+\)?$/);
  return place?.[1] ?? '?';
}

/**
 * Names the actions that a save switched, added or removed: a toggle that "doesn't take" can then be matched with
 * the save that missed it, or with the one that took it back.
 */
export function logActionsStateDiff(
  before: States | null,
  settings: Settings,
  patch: unknown,
  save: (patch: never) => void,
) {
  const after = before && snapshotActionsState(settings);
  if (!after) return;
  const name = ([id, state]: [string, { name: string }]) => `"${state.name}"(${id})`;
  const parts = {
    toggled: [...after]
      .filter(([id, { on }]) => before.has(id) && before.get(id)?.on !== on)
      .map(entry => `${name(entry)}:${!entry[1].on}->${entry[1].on}`),
    added: [...after].filter(([id]) => !before.has(id)).map(name),
    removed: [...before].filter(([id]) => !after.has(id)).map(name),
  };
  const changes = Object.entries(parts)
    .filter(([, names]) => names.length > 0)
    .map(([kind, names]) => {
      const more = names.length > MOST_NAMED ? ` and ${names.length - MOST_NAMED} more` : '';
      return `${kind}=${names.slice(0, MOST_NAMED).join(' ')}${more}`;
    });
  if (changes.length === 0) return;
  const keys = Object.keys(membersOf(patch)).join(',');
  console.log(`[actions-state] ${changes.join(' | ')} | patchKeys=[${keys}] caller=${callerOf(save)}`);
}
