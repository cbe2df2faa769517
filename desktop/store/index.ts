import { join } from 'node:path';
import { DEFAULTS, type SettingsTree } from '#shared/settings/index.ts';
import { isObject, type Members, own, put } from '#shared/settings/rules.ts';
import type { BuildInfo } from '../buildInfo.ts';
import { coalesce } from '../lib/coalesce.ts';
import type { Keeper } from '../lib/keeper.ts';
import { overlayImages, type PictureFolder } from '../media/index.ts';
import type { Shell } from '../shell/index.ts';
import { createConfigFile } from './configFile.ts';
import { cleanPictures, pictureFiles } from './pictures.ts';
import { createRelayOperations } from './relay.ts';
import { unmaskSecrets } from './secrets.ts';
import { createSettingsOperations } from './settings.ts';
import { createTreeWriter, inBlocks } from './treeWriter.ts';
import type { Store } from './types.ts';
import { createVault, type VaultDeps } from './vault.ts';

export type { BackupFile, PreparedRestore } from './backup.ts';
export * as backup from './backup.ts';
export { createBackupWriter } from './backupWriter.ts';
export { requestAround } from './changes.ts';
export { movesFolders } from './folders.ts';
export { keepCopy, keepPart, keepSettings } from './keepCopy.ts';
export { withoutLostPages } from './keyIds.ts';
export { loadSettings } from './load/sections.ts';
export { mergeInto } from './merge.ts';
export { hostVariables, withoutKeys } from './requestKeys.ts';
export { stamp } from './rollingCopies.ts';
export { sealedTexts } from './sealedTexts.ts';
export { maskSecrets, SECRET_MASK, unmaskValue } from './secrets.ts';
export { movesKeys, movesRequests, variablesOfHosts } from './sentTo.ts';
export type { Settings, Store } from './types.ts';

/** Each chat line may change them, and those who hear of it look at all of them. */
const TOLD_MS = 1000;
const DAY_MS = 86_400_000;

interface Deps extends Pick<VaultDeps, 'recordSync'> {
  keeper: Keeper;
  shell: Pick<Shell, 'on' | 'paths' | 'secrets'>;
  build: Pick<BuildInfo, 'isSandbox' | 'version'>;
}

export function createStore({ keeper, shell, build, recordSync }: Deps): Store {
  const vaultDeps = { secrets: shell.secrets, recordSync };
  const vault = createVault(vaultDeps);
  const writer = createTreeWriter(vault.sealMember, { indented: true });
  const file = createConfigFile({
    keeper,
    vault,
    version: build.version,
    isBlank: build.isSandbox,
    ...vaultDeps,
    content: () => inBlocks(pieces()),
  });

  let tree: SettingsTree | null = null;
  let pictures: PictureFolder | null = null;
  let copies: NodeJS.Timeout | undefined;

  const persistListeners: (() => void)[] = [];
  const tellSoon = coalesce(tell, TOLD_MS);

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

  function pieces() {
    if (vault.mayRetry()) writer.forget();
    return writer.write(current());
  }

  function flushNow(): boolean {
    // A new sign-in that a locked keychain refused may wait with nothing else to write, and this may be the quit.
    const mayRetry = vault.mayRetry({ anyway: true });
    if (mayRetry) writer.forget();
    return tree === null || !(mayRetry || file.isWaiting()) || file.saveAtOnce(true);
  }

  function tell() {
    tellSoon.cancel();
    for (const listener of persistListeners) {
      try {
        listener();
      } catch (error) {
        // Listeners hear of a change; none may stop it.
        console.error('[store] persist listener:', (error as Error).message);
      }
    }
  }
  function persist() {
    tell();
    file.edited();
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
      const loaded = file.load();
      tree = loaded.tree;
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
      copies ??= setInterval(file.keepDated, DAY_MS).unref();
    },
    persist,
    persistSoon() {
      tellSoon.request();
      file.changed();
    },
    flushNow,
    filePath: () => (tree ? file.path() : null),
    _writeCount: file.writes,
    close() {
      clearInterval(copies);
      tellSoon.cancel();
      flushNow();
      for (const release of letGo) release();
    },

    onPersist(listener: () => void) {
      if (typeof listener === 'function') persistListeners.push(listener);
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
