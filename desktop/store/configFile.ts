import { existsSync, readFileSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { SettingsTree } from '#shared/settings/index.ts';
import { isObject, own } from '#shared/settings/rules.ts';
import { copyOf, writeWholeSync } from '../lib/files.ts';
import { guard } from '../lib/guard.ts';
import type { Keeper } from '../lib/keeper.ts';
import { wasSetAside } from '../lib/keptFile.ts';
import { defaultTree, loadTree, renameLegacyKeys } from './load/index.ts';
import { listRollingBackups, rewriteCopies, writeRollingBackup } from './rollingCopies.ts';
import { replaceMembers } from './secrets.ts';
import { createVault, isEnvelope, type Vault, type VaultDeps } from './vault.ts';

/** Data folders of the app under its earlier names. */
const OLDER_FOLDERS = ['Ostrell Labs', 'Ostrell'];
const AUTH_KEYS = ['twitchAuth', 'twitchBotAuth', 'spotifyAuth', 'youtubeAuth', 'instagramAuth', 'kickAuth'];

/** Copies the config of an earlier name of the app. */
function adoptOlderConfig(file: string) {
  const folders = dirname(dirname(file));
  for (const name of OLDER_FOLDERS) {
    const older = join(folders, name, 'config.json');
    if (older === file || !existsSync(older)) continue;
    try {
      // Whole or not at all: half a copy would pass for a damaged config at the next start.
      writeWholeSync(file, readFileSync(older), { mode: 0o600 });
      console.log('[store] migrated config from', older);
      return;
    } catch (error) {
      console.warn('[store] migration failed:', (error as Error).message);
    }
  }
}

function signInState(slice: unknown): string {
  if (!isObject(slice)) return 'missing';
  const { tokens } = slice;
  if (!tokens) return 'no-tokens';
  if (isEnvelope(tokens)) return 'tokens(enc)';
  return own(tokens, 'access_token') ? 'tokens(plain)' : 'tokens(unknown-shape)';
}

/** Some editors put a byte-order mark in front. */
const parse = (bytes: Buffer): unknown => JSON.parse(bytes.toString().replace(/^\uFEFF/, ''));

/** A config with every secret sealed that an older version left readable; the same bytes when there is none. */
function sealConfig(bytes: Buffer, deps: VaultDeps): Buffer {
  const vault = createVault(deps);
  const tree = vault.open(parse(bytes));
  if (!vault.hasPlain()) return bytes;
  return Buffer.from(JSON.stringify(replaceMembers(tree, '', '', vault.sealMember), null, 2));
}

interface Deps extends VaultDeps {
  keeper: Keeper;
  vault: Vault;
  version: () => string;
  /** A practice copy starts blank: with an older config it would sign in as the streamer. */
  isBlank: () => boolean;
  /** The file's content as it is at this moment. */
  content: () => Iterable<Buffer>;
}

interface Loaded {
  tree: SettingsTree;
  /** The file doesn't hold this tree yet: it must be written before anything else, or soon. */
  write: 'now' | 'soon' | 'no';
}

/** `config.json`, with the dated copies of its last states. */
export function createConfigFile({ keeper, vault, version, isBlank, content, ...vaultDeps }: Deps) {
  const backups = () => join(keeper.folder(), 'backups');
  const file = keeper.file({
    name: 'config.json',
    area: 'store',
    subject: 'settings',
    mode: 0o600,
    copies: () => listRollingBackups(backups()),
    read(bytes) {
      const parsed = parse(bytes);
      if (!isObject(parsed)) throw new Error('config root is not an object');
      renameLegacyKeys(parsed);
      const states = AUTH_KEYS.map(key => `${key}=${signInState(own(parsed, key))}`);
      console.log(`[store] config.json size=${bytes.length} bytes from ${file.path()}`);
      console.log(`[store] auth on disk: ${states.join(' ')}`);
      return { bytes, ...loadTree(vault.open(parsed)) };
    },
    content,
  });

  /** Somebody may have taken it away to begin anew, or a virus scanner has: the next saves would replace its copy. */
  function keepLast() {
    const copy = copyOf(file.path());
    const last = () => listRollingBackups(backups())[0];
    const writtenAt = (path = '') => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;
    guard('store', 'the copy of a missing config', () => {
      if (writtenAt(copy) > writtenAt(last())) writeRollingBackup(readFileSync(copy), backups());
    });
    const leftAt = last();
    if (leftAt) file.tellGone(leftAt);
  }

  return {
    ...file,
    /** From its newest sound copy when it is damaged, and only then from the defaults. */
    load(): Loaded {
      const isLost = wasSetAside(file.path());
      if (!existsSync(file.path()) && !isLost && !isBlank()) adoptOlderConfig(file.path());
      if (!existsSync(file.path()) && !isLost) {
        console.log('[store] no config yet: starting from defaults (fresh install)');
        if (!isBlank()) keepLast();
        return { tree: defaultTree({ version: version() }), write: 'now' };
      }
      const loaded = file.load();
      if (!loaded) {
        console.warn('[store] no usable backup: reverting to defaults');
        return { tree: defaultTree(null), write: 'now' };
      }
      const { bytes, tree, changed } = loaded;
      const isRestored = file.isWaiting();
      if (!isRestored) writeRollingBackup(bytes, backups());
      // An older version left the secrets readable, and in every copy too.
      const isPlain = vault.hasPlain() && vault.available();
      if (isPlain) {
        file.forgetCopy();
        rewriteCopies(backups(), copy => sealConfig(copy, vaultDeps));
      }
      return { tree, write: isRestored ? 'now' : changed || isPlain ? 'soon' : 'no' };
    },
    /** Many never close the app. */
    keepDated: () =>
      guard('store', 'the daily copy', () => writeRollingBackup(readFileSync(file.path()), backups())),
  };
}
