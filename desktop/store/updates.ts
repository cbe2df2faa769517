import type { Settings, SettingsPatch } from '#shared/settings/index.ts';
import { isList, isObject, type Members, own, toText } from '#shared/settings/rules.ts';

/** Sections whose sparse event switches per platform follow the section's global ones. */
const EVENT_OVERRIDE_SLICES = ['vrChatOverlay', 'desktopChatOverlay'] as const;

/** An own member under any name: viewers may be called "__proto__". */
function put(target: Members, name: string, value: unknown) {
  Object.defineProperty(target, name, { value, writable: true, enumerable: true, configurable: true });
}

/** Member by member; lists are replaced whole, and nothing is deleted. */
export function deepMergeInto(target: Members, patch: Members) {
  for (const [name, value] of Object.entries(patch)) {
    const stored = own(target, name);
    if (isObject(value) && isObject(stored)) deepMergeInto(stored, value);
    else if (value !== undefined) put(target, name, value);
  }
}

/** Maps whose entries a page deletes by sending the map without them. A merge would bring them back. */
function replaceMaps(settings: Members, clean: Members) {
  const whole = { nativeTts: ['userVoices'], actions: ['variables', 'userVariables'] };
  for (const [section, maps] of Object.entries(whole)) {
    for (const name of maps) {
      const sent = own(own(clean, section), name);
      const stored = own(settings, section);
      if (isObject(sent) && isObject(stored)) put(stored, name, sent);
    }
  }
  for (const section of EVENT_OVERRIDE_SLICES) {
    const sent = own(own(clean, section), 'eventTypesByPlatform');
    const stored = own(own(settings, section), 'eventTypesByPlatform');
    if (!isObject(sent) || !isObject(stored)) continue;
    for (const [platform, map] of Object.entries(sent)) put(stored, platform, map);
  }
}

/** Merges a clean patch into the stored settings. */
export function applyPatch(settings: Settings, clean: SettingsPatch) {
  deepMergeInto(settings, clean);
  replaceMaps(settings, clean);
}

type ActionStates = Map<unknown, { name: string; on: boolean }>;

export function snapshotActionsState(settings: Settings): ActionStates | null {
  const items = own(own(settings, 'actions'), 'items');
  if (!isList(items)) return null;
  return new Map(
    items
      .filter(item => isObject(item) && item.id)
      .map(item => [
        own(item, 'id'),
        { name: toText(own(item, 'name')), on: own(item, 'enabled') !== false },
      ]),
  );
}

/**
 * Names the actions that a save switched, added or removed: a toggle that "doesn't take" can then be matched with
 * the save that missed it, or with the one that took it back.
 */
export function logActionsStateDiff(
  before: ActionStates | null,
  after: ActionStates | null,
  patch: unknown,
  caller: string,
) {
  if (!before || !after) return;
  const name = ([id, state]: [unknown, { name: string }]) => `"${state.name}"(${id})`;
  const toggled = [...after].filter(([id, { on }]) => (before.get(id)?.on ?? on) !== on);
  const parts = {
    toggled: toggled.map(entry => `${name(entry)}:${!entry[1].on}->${entry[1].on}`),
    added: [...after].filter(([id]) => !before.has(id)).map(name),
    removed: [...before].filter(([id]) => !after.has(id)).map(name),
  };
  const changes = Object.entries(parts)
    .filter(([, names]) => names.length > 0)
    .map(([kind, names]) => `${kind}=${names.join(' ')}`);
  if (changes.length === 0) return;
  const keys = isObject(patch) ? Object.keys(patch).join(',') : '';
  console.log(`[actions-state] ${changes.join(' | ')} | patchKeys=[${keys}] caller=${caller}`);
}

/** Where `inside` was called from, as the last two steps of its place in the source. */
export function callerOf(inside: (...args: never[]) => unknown): string {
  const trace: { stack?: string } = {};
  Error.captureStackTrace(trace, inside);
  const place = trace.stack?.split('\n')[1]?.match(/([^/\\(]+[/\\][^/\\(]+:\d+):\d+\)?$/);
  return place?.[1] ?? '?';
}
