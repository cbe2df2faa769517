import type { Body } from '#shared/contract/index.ts';
import { SERVER_OWNED_PATHS, type ServerOwnedPath } from '#shared/ownedSettings.ts';
import type { Settings } from '#shared/settings/index.ts';
import type { Members } from '#shared/settings/rules.ts';
import { at, isSame, keepSame, put } from './same.ts';
import type { Slice } from './slice.ts';

const SAVE_AFTER_MS = 250;
const TOO_LARGE = 413;

type Patch = Body<'POST /api/settings'>;
export type OwnedValues = Partial<Record<ServerOwnedPath, unknown>>;
/** Units, each with the number of its last edit. */
type Edits = ReadonlyMap<string, number>;

interface Deps {
  settings: Slice<Settings>;
  save: (patch: Patch) => Promise<{ ok: boolean; status?: number }>;
  /** Told when an edit can't be taken, since the server's settings never arrived. */
  onRefused: () => void;
}

const OWNED = SERVER_OWNED_PATHS.map(path => ({ path, steps: path.split('.') }));

/**
 * The window's copy of the settings. Several pages and the app's own engines write to one tree, so a save sends only
 * what was edited here, and everything else follows the server. A unit of that is a top-level key, or one of the
 * values that engines write inside a key.
 */
export function createSettingsEditor({ settings, save, onRefused }: Deps) {
  /** The server's last word on each unit. Null until it has spoken. */
  let known: Map<string, unknown> | null = null;
  /** What was edited. A unit leaves when a save with its last edit has succeeded. */
  const edited = new Map<string, number>();
  /**
   * What the running save sent. The server answers every save with a frame for all pages. Here it must not touch
   * what it echoes: it may have trimmed a text that is still being typed, or masked a key.
   */
  let echoed = new Set<string>();
  let edits = 0;
  let saving = false;
  /** Something was to be saved while another save was still running. */
  let isDue = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  /** What the server has said since about a unit that is being saved. It counts once the save is done. */
  const later = new Map<string, unknown>();

  function adopt(unit: string, value: unknown) {
    const steps = unit.split('.');
    settings.change(all => {
      const before = at(all, steps);
      const after = keepSame(before, value);
      return after === before ? all : put(all, steps, after);
    });
  }

  /** Takes what is new about a unit, unless it is the streamer's right now. */
  function learn(unit: string, value: unknown) {
    if (value === undefined || (known?.has(unit) && isSame(known.get(unit), value))) return;
    known ??= new Map();
    known.set(unit, value);
    if (echoed.has(unit)) return;
    if (edited.has(unit)) later.set(unit, value);
    else adopt(unit, value);
  }

  function takeOwned(values: OwnedValues) {
    for (const { path } of OWNED) learn(path, values[path]);
  }

  function take(sent: Partial<Settings>) {
    for (const [key, value] of Object.entries(sent)) learn(key, value);
    for (const { path, steps } of OWNED) learn(path, at(sent, steps));
    echoed.clear();
  }

  function patchOf(units: Edits): Patch {
    const all = settings.now() as Members;
    const keys = [...units.keys()].filter(unit => !unit.includes('.'));
    const owned = OWNED.map(({ path }) => path).filter(path => units.has(path));
    const patch: Patch = Object.fromEntries(keys.map(key => [key, all[key]]));
    return owned.length > 0 ? { ...patch, _ownedEdits: owned } : patch;
  }

  /** Answers false for more than the server takes at once. */
  async function post(sent: Edits) {
    echoed = new Set(sent.keys());
    later.clear();
    const { ok, status } = await save(patchOf(sent));
    if (!ok) {
      echoed.clear();
      return status !== TOO_LARGE;
    }
    for (const [unit, edit] of sent) {
      if (edited.get(unit) !== edit) continue;
      edited.delete(unit);
      if (later.has(unit)) adopt(unit, later.get(unit));
    }
    return true;
  }

  /** A section full of sounds may be too large by itself. It waits for its next edit, and holds back no other. */
  async function postApart(sent: Edits) {
    const keyOf = (unit: string) => unit.split('.')[0];
    for (const key of new Set([...sent.keys()].map(keyOf))) {
      const alone = new Map([...sent].filter(([unit]) => keyOf(unit) === key));
      if (await post(alone)) continue;
      for (const [unit, edit] of alone) if (edited.get(unit) === edit) edited.delete(unit);
    }
  }

  /** One at a time: two requests may overtake each other, and the older value would stay. */
  async function send() {
    isDue = saving;
    if (saving || edited.size === 0) return;
    saving = true;
    const sent = new Map(edited);
    if (!(await post(sent))) await postApart(sent);
    saving = false;
    if (isDue) send();
  }

  function plan() {
    clearTimeout(timer);
    timer = setTimeout(send, SAVE_AFTER_MS);
  }

  return {
    /** Takes a `settings` frame. */
    take,
    /** Takes a `settingsOwned` frame. */
    takeOwned,
    /** Takes the settings of a fresh connection. What couldn't be saved meanwhile is sent again. */
    takeAll(sent: Partial<Settings>) {
      echoed.clear();
      take(sent);
      if (edited.size > 0) plan();
    },

    edit<Key extends keyof Settings>(key: Key, value: Settings[Key]) {
      // A section built on the defaults would replace the streamer's own.
      if (!known) return onRefused();
      const before = settings.now();
      if (isSame(before[key], value)) return;
      const after = { ...before, [key]: value };
      edits += 1;
      edited.set(key, edits);
      for (const { path, steps } of OWNED)
        if (steps[0] === key && !isSame(at(before, steps), at(after, steps))) edited.set(path, edits);
      settings.set(after);
      plan();
    },

    /** For a page that is closing: what it still has to save. */
    unsaved: () => (edited.size > 0 ? patchOf(edited) : null),
    stop: () => clearTimeout(timer),
  };
}
export type SettingsEditor = ReturnType<typeof createSettingsEditor>;
