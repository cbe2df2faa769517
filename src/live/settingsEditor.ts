import type { Body } from '#shared/contract/index.ts';
import {
  ENTRY_DEPTHS,
  type OwnedEdit,
  SERVER_OWNED_PATHS,
  type ServerOwnedPath,
} from '#shared/ownedSettings.ts';
import type { Settings } from '#shared/settings/index.ts';
import { at, put } from '#shared/settings/places.ts';
import type { Members } from '#shared/settings/rules.ts';
import { changedPlaces, isSame, keepSame } from './same.ts';
import type { Slice } from './slice.ts';
import { withStoredFiles } from './storedFiles.ts';

const SAVE_AFTER_MS = 250;
const TOO_LARGE = 413;

type Patch = Body<'POST /api/settings'>;
export type OwnedValues = Partial<Record<ServerOwnedPath, unknown>>;

/** A top-level key, or a value that engines write inside one, or an entry of such a value. */
type Unit = readonly [path: string, ...entry: string[]];
const stepsOf = ([path, ...entry]: Unit) => [...path.split('.'), ...entry];
const keyOf = ([path]: Unit) => path.split('.')[0]!;
const isOwned = ([path]: Unit) => path.includes('.');

/** Units by their own text, each with the number of its last edit. */
type Edits = ReadonlyMap<string, number>;
const nameOf = (unit: Unit) => JSON.stringify(unit);
const unitsOf = (edits: Edits) => [...edits.keys()].map((name): Unit => JSON.parse(name));

interface Deps {
  settings: Slice<Settings>;
  save: (patch: Patch) => Promise<{ ok: boolean; status?: number }>;
  /** Told when an edit can't be taken, since the server's settings never arrived. */
  onRefused: () => void;
}

const OWNED = SERVER_OWNED_PATHS.map(path => ({
  path,
  steps: path.split('.'),
  depth: ENTRY_DEPTHS[path] ?? 0,
}));

/**
 * The window's copy of the settings. Several pages and the app's own engines write to one tree, so a save sends only
 * the units that were edited here, and everything else follows the server.
 */
export function createSettingsEditor({ settings, save, onRefused }: Deps) {
  /** The server's last word on each path. Null until it has spoken. */
  let known: Map<string, unknown> | null = null;
  /** What was edited. A unit leaves when a save with its last edit has succeeded. */
  const edited = new Map<string, number>();
  /**
   * What the running save sent. The server answers every save with a frame for all pages. Here it must not touch
   * what it echoes, files aside: it may have trimmed a text that is still being typed, or masked a key.
   */
  let echoed = new Map<string, unknown>();
  /** What the server has said since about a unit that is being saved. It counts once the save is done. */
  const later = new Map<string, unknown>();
  let edits = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let running: Promise<boolean> = Promise.resolve(true);
  let next: Promise<boolean> | null = null;

  const now = (unit: Unit) => at(settings.now(), stepsOf(unit));

  function adopt(unit: Unit, value: unknown) {
    const steps = stepsOf(unit);
    settings.change(all => {
      const before = at(all, steps);
      const after = keepSame(before, value);
      return after === before ? all : put(all, steps, after);
    });
  }

  /** Takes what is new at a path, unless it is the streamer's right now. */
  function learn(path: string, value: unknown, depth = 0) {
    if (value === undefined) return;
    known ??= new Map();
    const before = known.get(path);
    known.set(path, value);
    for (const entry of changedPlaces(before, value, depth)) {
      const unit: Unit = [path, ...entry];
      const name = nameOf(unit);
      const stored = at(value, entry);
      if (echoed.has(name)) {
        const saved = { sent: echoed.get(name), before: at(before, entry), stored };
        adopt(unit, withStoredFiles(now(unit), saved));
      } else if (edited.has(name)) later.set(name, stored);
      else adopt(unit, stored);
    }
  }

  function takeOwned(values: OwnedValues) {
    for (const { path, depth } of OWNED) learn(path, values[path], depth);
  }

  function take(sent: Partial<Settings>) {
    for (const [key, value] of Object.entries(sent)) learn(key, value);
    for (const { path, steps, depth } of OWNED) learn(path, at(sent, steps), depth);
    echoed.clear();
  }

  function patchOf(sent: Edits): Patch {
    const all = settings.now() as Members;
    const units = unitsOf(sent);
    const owned = units.filter(isOwned).map(unit => (unit.length > 1 ? unit : unit[0]) as OwnedEdit);
    const patch: Patch = Object.fromEntries(units.map(keyOf).map(key => [key, all[key]]));
    return owned.length > 0 ? { ...patch, _ownedEdits: owned } : patch;
  }

  async function post(sent: Edits) {
    echoed = new Map(unitsOf(sent).map(unit => [nameOf(unit), now(unit)]));
    later.clear();
    const { ok, status } = await save(patchOf(sent));
    if (!ok) {
      echoed.clear();
      return { ok, isTooLarge: status === TOO_LARGE };
    }
    for (const [name, edit] of sent) {
      if (edited.get(name) !== edit) continue;
      edited.delete(name);
      if (later.has(name)) adopt(JSON.parse(name), later.get(name));
    }
    return { ok, isTooLarge: false };
  }

  /** A section full of sounds may be too large by itself. It waits for its next edit, and holds back no other. */
  async function postApart(sent: Edits) {
    let allSaved = true;
    for (const key of new Set(unitsOf(sent).map(keyOf))) {
      const alone = new Map([...sent].filter(([name]) => keyOf(JSON.parse(name)) === key));
      const { ok, isTooLarge } = await post(alone);
      allSaved &&= ok;
      if (isTooLarge) for (const [name, edit] of alone) if (edited.get(name) === edit) edited.delete(name);
    }
    return allSaved;
  }

  async function postEdited() {
    if (edited.size === 0) return true;
    const sent = new Map(edited);
    const { ok, isTooLarge } = await post(sent);
    return isTooLarge ? postApart(sent) : ok;
  }

  /** One at a time: two requests may overtake each other, and the older value would stay. */
  function send() {
    clearTimeout(timer);
    next ??= running.then(() => {
      next = null;
      running = postEdited();
      return running;
    });
    return next;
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
      edited.set(nameOf([key]), edits);
      for (const { path, steps, depth } of OWNED) {
        if (steps[0] !== key) continue;
        for (const entry of changedPlaces(at(before, steps), at(after, steps), depth))
          edited.set(nameOf([path, ...entry]), edits);
      }
      settings.set(after);
      plan();
    },

    /** Whether the server's settings have arrived. Nothing can be edited before. */
    isReady: () => known !== null,
    /** Sends at once what waits. Answers whether the server has it all then. */
    saved: send,
    /** For a page that is closing: what it still has to save. */
    unsaved: () => (edited.size > 0 ? patchOf(edited) : null),
    stop: () => clearTimeout(timer),
  };
}
export type SettingsEditor = ReturnType<typeof createSettingsEditor>;
