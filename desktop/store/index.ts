import { join } from 'node:path';
import { DEFAULTS, type SettingsTree } from '#shared/settings/index.ts';
import { isObject, type Members, own, put } from '#shared/settings/rules.ts';
import type { BuildInfo } from '../buildInfo.ts';
import { setAside } from '../lib/files.ts';
import { overlayImages, type PictureFolder } from '../media/index.ts';
import type { Shell } from '../shell/index.ts';
import { loadConfig } from './configFile.ts';
import { cleanPictures, pictureFiles } from './pictures.ts';
import { createRelayOperations } from './relay.ts';
import { createSaver } from './saver.ts';
import { unmaskSecrets } from './secrets.ts';
import { createSettingsOperations } from './settings.ts';
import { createTreeWriter } from './treeWriter.ts';
import type { Store } from './types.ts';
import { createVault, type VaultDeps } from './vault.ts';

export type { BackupFile, PreparedRestore } from './backup.ts';
export * as backup from './backup.ts';
export { createBackupWriter } from './backupWriter.ts';
export { requestAround } from './changes.ts';
export { movesFolders } from './folders.ts';
export { keepCopy, keepSettings } from './keepCopy.ts';
export { withoutLostPages } from './keyIds.ts';
export { loadSettings } from './load/sections.ts';
export { mergeInto } from './merge.ts';
export { withoutKeys } from './requestKeys.ts';
export { stamp } from './rollingCopies.ts';
export { sealedTexts } from './sealedTexts.ts';
export { maskSecrets, SECRET_MASK, unmaskValue } from './secrets.ts';
export { movesKeys } from './sentTo.ts';
export type { Settings, Store } from './types.ts';

interface Deps extends Pick<VaultDeps, 'recordSync'> {
  shell: Pick<Shell, 'on' | 'paths' | 'secrets'>;
  build: Pick<BuildInfo, 'isSandbox' | 'version'>;
}

export function createStore({ shell, build, recordSync }: Deps): Store {
  const vaultDeps = { secrets: shell.secrets, recordSync };
  const vault = createVault(vaultDeps);
  const writer = createTreeWriter(vault.sealMember, { indented: true });
  const saver = createSaver({ path: writablePath, pieces, onStuck: isStuck => onStuck?.(isStuck) });

  let tree: SettingsTree | null = null;
  let file: string | null = null;
  let pictures: PictureFolder | null = null;
  /** A damaged config lies at the file's place and could not be kept anywhere else yet. */
  let blocked = false;

  const persistListeners: (() => void)[] = [];
  let onStuck: ((isStuck: boolean) => void) | null = null;

  const letGo = [
    shell.on('beforeQuit', flushNow),
    shell.on('willQuit', flushNow),
    () => process.off('exit', flushNow),
  ];
  process.on('exit', flushNow);

  function current(): SettingsTree {
    if (!tree) throw new Error('the settings are read before they are loaded');
    return tree;
  }

  function writablePath() {
    if (file && blocked) blocked = setAside(file, 'store') === null;
    if (blocked) throw new Error('the damaged settings file can neither be copied nor moved');
    return file;
  }

  function pieces() {
    if (vault.mayRetry()) writer.forget();
    return writer.write(current());
  }

  function flushNow(): boolean {
    // A new sign-in that a locked keychain refused may wait with nothing else to write, and this may be the quit.
    if (vault.mayRetry({ anyway: true })) {
      writer.forget();
      saver.request();
    }
    return saver.flushNow();
  }

  function persist() {
    for (const listener of persistListeners) {
      try {
        listener();
      } catch (error) {
        // Listeners hear of a change; none may stop it.
        console.error('[store] persist listener:', (error as Error).message);
      }
    }
    saver.request();
  }

  /** A new sign-in or a sign-out replaces a secret that couldn't be opened. */
  function forget(path: string) {
    if (vault.forget(path)) writer.forget();
  }

  function setMembers(slice: object, place: string, patch: object) {
    for (const [name, value] of Object.entries(patch)) {
      // Empty text is no sign-out: a page sends back the empty field that it was shown.
      if (value !== '') forget(`.${place}.${name}`);
      put(slice, name, value);
    }
  }

  const updater =
    <K extends keyof SettingsTree>(slice: K) =>
    (patch: Partial<SettingsTree[K]>) => {
      setMembers(current()[slice], slice, patch);
      persist();
    };

  /** Entry by entry, so that one provider's switch never wipes another's token. */
  function updateEntries(slice: 'connections' | 'donations', patch: object) {
    const entries = current()[slice] as Members;
    for (const [name, members] of Object.entries(unmaskSecrets(patch, entries))) {
      if (!isObject(members)) continue;
      if (!isObject(own(entries, name))) put(entries, name, {});
      setMembers(own(entries, name) as Members, `${slice}.${name}`, members);
    }
    persist();
  }

  const operations: Omit<Store, 'all' | 'joinedAt' | 'pictures' | keyof SettingsTree> = {
    init() {
      flushNow();
      const folder = shell.paths.userData();
      const path = join(folder, 'config.json');
      const options = { vault, version: build.version(), blank: build.isSandbox(), ...vaultDeps };
      const loaded = loadConfig(path, options);
      tree = loaded.tree;
      file = path;
      blocked = loaded.blocked;
      pictures = overlayImages.createPictureFolder(join(folder, 'overlay-images'));
      writer.forget();
      if (pictureFiles(tree.settings, pictures)) {
        console.log('[store] overlay pictures moved out of the settings into overlay-images');
        persist();
      }
      try {
        cleanPictures(tree.settings, pictures, join(folder, 'backups'));
      } catch {
        // They stay until the next start.
      }
      if (loaded.write !== 'no') persist();
      if (loaded.write === 'now') flushNow();
      // The first write of a large tree takes long; here nobody is live yet.
      else pieces();
    },
    persist,
    flushNow,
    filePath: () => file,
    _writeCount: saver.count,
    close() {
      flushNow();
      for (const release of letGo) release();
    },

    onPersist(listener: () => void) {
      if (typeof listener === 'function') persistListeners.push(listener);
    },
    onStuck(listener: (isStuck: boolean) => void) {
      onStuck = listener;
    },
    stillSealed: vault.closedPlaces,
    // The copy may be another PC's, whose secrets don't open here: that is no failure of this one's.
    unsealed: part => createVault({ ...vaultDeps, recordSync: () => {} }).open(part),
    ...createSettingsOperations({
      tree: current,
      pictures: () => pictures,
      persist,
      keyIdsPath: () => join(shell.paths.userData(), 'key-ids'),
    }),
    ...createRelayOperations({ relay: () => current().relay, persist, forget }),
    updateConnections: (patch: object) => updateEntries('connections', patch),
    updateDonations: (patch: object) => updateEntries('donations', patch),
    updateTwitchAuth: updater('twitchAuth'),
    updateTwitchBotAuth: updater('twitchBotAuth'),
    updateSpotifyAuth: updater('spotifyAuth'),
    updateYoutubeAuth: updater('youtubeAuth'),
    updateInstagramAuth: updater('instagramAuth'),
    updateKickAuth: updater('kickAuth'),
    updateRumble: updater('rumble'),
    updateKofi: updater('kofi'),
  };

  const slices = Object.keys(DEFAULTS) as (keyof SettingsTree)[];
  const getters = {
    all: current,
    joinedAt: () => current().meta.firstRunAt || null,
    pictures: () => pictures,
    ...Object.fromEntries(slices.map(name => [name, () => current()[name]])),
  };
  for (const [name, get] of Object.entries(getters)) {
    Object.defineProperty(operations, name, { get, enumerable: true });
  }
  return operations as Store;
}
