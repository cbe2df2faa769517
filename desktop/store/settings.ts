/*
 * Takes settings in and shows them to pages, the second being the reverse of the first. A patch
 * has key ids, masks and short file addresses turned back into stored values, hands its pictures
 * to files, is cleaned, and only then merged into the live tree; after that the write is asked for
 * and listeners are told. On the way out `show` hides the same things again, be it for all
 * settings, one place or the JSON. Both ways share the stored files and key ids, and ask `tree()`
 * anew, since `replaceSettings` puts another object in its place.
 */
import { flatten, type Leaves } from '#shared/flatten.ts';
import { at, type Place } from '#shared/settings/edits.ts';
import { type Settings, type SettingsTree, sanitizeSettingsPatch } from '#shared/settings/index.ts';
import { isList, isObject, type Members } from '#shared/settings/rules.ts';
import type { PictureFolder } from '../media/index.ts';
import { logActionsStateDiff, snapshotActionsState } from './actionsState.ts';
import { createChanges } from './changes.ts';
import { createKeyIds } from './keyIds.ts';
import { loadSettings } from './load/sections.ts';
import { migrateLegacyTriggers } from './load/triggers.ts';
import { applyPatch } from './merge.ts';
import { pictureFiles, withPictures } from './pictures.ts';
import {
  type Change,
  maskMember,
  maskSecrets,
  replaceMembers,
  unmaskSecrets,
  withoutHidden,
} from './secrets.ts';
import { createStoredFiles } from './storedFiles.ts';
import { createTreeWriter } from './treeWriter.ts';
import type { Store } from './types.ts';

interface Deps {
  tree: () => SettingsTree;
  pictures: () => PictureFolder | null;
  persist: () => void;
  keyIdsPath: () => string;
}

type SavedListener = (before: Leaves, after: Leaves) => void;

const pick = (settings: object, keys: readonly string[]) =>
  Object.fromEntries(keys.map(key => [key, (settings as Members)[key]]));

/** Every way in which `settings` changes and is shown. */
export function createSettingsOperations({ tree, pictures, persist, keyIdsPath }: Deps) {
  const listeners = new Set<(keys: string[]) => void>();
  let savedListener: SavedListener | null = null;
  const files = createStoredFiles(() => tree().settings);
  const keyIds = createKeyIds({ settings: () => tree().settings, path: keyIdsPath });
  // The first answer wins: a file's short address, then what `keyIds` hides, then the mask.
  // Undefined means that the value itself may stay, and that its members are looked at one by one.
  const show: Change = (value, name, parent, path) => {
    const short = files.shorten(value);
    if (short !== undefined) return short;
    const hidden = keyIds.hide(value, name, parent);
    // A request may hold more than its address.
    return isObject(hidden)
      ? replaceMembers(hidden, parent, path, show)
      : (hidden ?? maskMember(value, name, parent, path));
  };
  const shown = createTreeWriter(show, { indented: false });
  const changes = createChanges({ settings: () => tree().settings, shownAt });
  const noteWhole = (names: readonly string[]) => changes.note(names.map(name => ({ at: [name] })));

  // Walks to one place while keeping track of the names that decide about masking. An item of a
  // list has no name of its own and takes the list's as its parent: for `customSwatches` and then
  // an item, `name` ends as '' and `parent` as 'customSwatches'.
  function shownAt(place: Place): unknown {
    let node: unknown = withoutHidden(tree().settings);
    let [name, parent, inside] = ['', '', ''];
    for (const step of place) {
      [name, parent] = [isList(node) ? '' : step, inside];
      if (name) inside = name;
      node = at(node, [step]);
    }
    return show(node, name, parent, '') ?? replaceMembers(node, inside, '', show);
  }

  // A listener that throws is logged, and the others are still told.
  function tell(keys: string[]) {
    for (const listener of listeners) {
      try {
        listener(keys);
      } catch (error) {
        console.error('[store] settings listener:', (error as Error).message);
      }
    }
  }

  /** The reports' view of what a save touches; without a listener nobody walks the settings for it. */
  function leaves(keys: string[]): Leaves | null {
    // Null stands for a missing listener as well as for settings that can't be flattened; the save
    // goes on without a report in both cases.
    try {
      return savedListener && flatten(pick(tree().settings, keys));
    } catch {
      return null;
    }
  }

  function updateSettings(patch: Parameters<Store['updateSettings']>[0]) {
    const { settings } = tree();
    // Works from the inside out: key ids, then masks, then file addresses. Masks are filled from
    // the settings as they are before the merge. A patch that is no object counts as an empty one.
    const sent = isObject(patch) ? files.restore(unmaskSecrets(keyIds.restore(patch), settings)) : {};
    // Before cleaning, which would refuse a picture longer than any text may be.
    pictureFiles(sent, pictures());
    const clean = sanitizeSettingsPatch(sent);
    const keys = Object.keys(clean);

    // The merge below changes `settings` in place, so this and the actions' snapshot must be taken
    // before it.
    const before = leaves(keys);
    const actions = 'actions' in clean ? snapshotActionsState(settings) : null;
    changes.note(applyPatch(settings, clean));
    // An old backup brings them back.
    if ('triggers' in clean && migrateLegacyTriggers(settings)) noteWhole(['actions', 'triggers']);
    logActionsStateDiff(actions, settings, patch, updateSettings);

    persist();
    tell(keys);
    const after = before && leaves(keys);
    if (!before || !after) return;
    try {
      savedListener?.(before, after);
    } catch (error) {
      // Reports never stand in the way of a save.
      console.error('[store] saved listener:', (error as Error).message);
    }
  }

  return {
    updateSettings,
    // Only file addresses are put back here, not masks or key ids, so `next` has to bring the keys
    // themselves. The saved listener isn't called.
    replaceSettings(next: Parameters<Store['replaceSettings']>[0]) {
      const copy = files.restore({ ...next });
      pictureFiles(copy, pictures());
      // Filled up as at a start, so that a restart changes nothing.
      tree().settings = loadSettings(sanitizeSettingsPatch(copy));
      noteWhole(Object.keys(tree().settings));
      persist();
      tell(Object.keys(tree().settings));
    },
    // Masks nothing: the result carries the keys in full.
    settingsWithPictures: (): Settings => withPictures(tree().settings, pictures()),
    safeSettings: (): Settings => replaceMembers(withoutHidden(tree().settings), '', '', show),
    settingsEdits: changes.take,
    settingsJson: () => shown.write(withoutHidden(tree().settings)),
    shownAt,
    withKeys: <T extends object>(request: T) => keyIds.restoreOne(request as Members) as T,
    safeConnections: () => maskSecrets(tree().connections),
    storedFile: files.read,
    inFrame: files.inFrame,
    // Returns the function that ends the listening. A function added twice is held once, so one
    // removal ends it.
    onSettingsChange(listener: (keys: string[]) => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    // Holds a single listener: a new one takes the place of the last, and null ends the reports.
    onSettingsSaved(listener: SavedListener | null) {
      savedListener = typeof listener === 'function' ? listener : null;
    },
  };
}
