import { copyFileSync, existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { SettingsTree } from '#shared/settings/index.ts';
import { isObject, own } from '#shared/settings/rules.ts';
import { retryBusySync, setAside, writeWholeSync } from '../lib/files.ts';
import { defaultTree, loadTree, renameLegacyKeys } from './load/index.ts';
import { listRollingBackups, rewriteCopies, writeRollingBackup } from './rollingCopies.ts';
import { isEnvelope, sealConfig, type Vault, type VaultDeps } from './vault.ts';

/** Data folders of the app under its earlier names. */
const OLDER_FOLDERS = ['Ostrell Labs', 'Ostrell'];
const SET_ASIDE = /^config\.json\.corrupt\.\d+\.bak$/;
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

function loadFrom(path: string, vault: Vault) {
  const bytes = retryBusySync(() => readFileSync(path));
  // An editor may have left a byte-order mark.
  const parsed: unknown = JSON.parse(bytes.toString().replace(/^\uFEFF/, ''));
  if (!isObject(parsed)) throw new Error('config root is not an object');
  renameLegacyKeys(parsed);
  const states = AUTH_KEYS.map(key => `${key}=${signInState(own(parsed, key))}`);
  console.log(`[store] config.json size=${bytes.length} bytes from ${path}`);
  console.log(`[store] auth on disk: ${states.join(' ')}`);
  return { bytes, ...loadTree(vault.open(parsed)) };
}

/** Whether the damaged file is safe under another name, so that a new one may take its place. */
function keepDamaged(file: string, error: unknown): boolean {
  const copy = `${file}.corrupt.${Date.now()}.bak`;
  console.warn('[store] config load failed:', (error as Error).message, 'keeping a copy at', copy);
  try {
    copyFileSync(file, copy);
    return true;
  } catch (failure) {
    console.warn('[store] backup of corrupt config failed:', (failure as Error).message);
    return setAside(file, 'store') !== null;
  }
}

interface Deps extends VaultDeps {
  vault: Vault;
  version: string;
  /** A practice copy starts blank: with an older config it would sign in as the streamer. */
  blank: boolean;
}

interface Loaded {
  tree: SettingsTree;
  /** The file doesn't hold this tree yet: it must be written before anything else, or soon. */
  write: 'now' | 'soon' | 'no';
  /** The damaged file couldn't be kept anywhere, so nothing may be written over it. */
  blocked: boolean;
}

/** Loads the config; from its newest sound copy when it is damaged, and only then from the defaults. */
export function loadConfig(file: string, { vault, version, blank, ...vaultDeps }: Deps): Loaded {
  const folder = dirname(file);
  const backups = join(folder, 'backups');
  // A file that was set aside, but whose successor never got written, is no fresh install.
  const lost = existsSync(folder) && readdirSync(folder).some(name => SET_ASIDE.test(name));
  if (!existsSync(file) && !lost && !blank) adoptOlderConfig(file);
  const there = existsSync(file);
  try {
    const { bytes, tree, changed } = loadFrom(file, vault);
    const plain = vault.hasPlain() && vaultDeps.secrets.available();
    const seal = (copy: Buffer) => sealConfig(copy, vaultDeps);
    writeRollingBackup(plain ? seal(bytes) : bytes, backups);
    if (plain) rewriteCopies(backups, seal);
    return { tree, write: changed || plain ? 'soon' : 'no', blocked: false };
  } catch (error) {
    if (!there && !lost) {
      console.log('[store] no config yet: starting from defaults (fresh install)');
      return { tree: defaultTree({ version }), write: 'now', blocked: false };
    }
    const blocked = there && !keepDamaged(file, error);
    for (const backup of listRollingBackups(backups)) {
      try {
        const { tree } = loadFrom(backup, vault);
        console.warn('[store] restored settings from backup', backup);
        return { tree, write: 'now', blocked };
      } catch (failure) {
        console.warn('[store] backup', backup, 'unusable:', (failure as Error).message);
      }
    }
    console.warn('[store] no usable backup: reverting to defaults');
    return { tree: defaultTree(null), write: 'now', blocked };
  }
}
