import { copyFileSync, existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { SettingsTree } from '#shared/settings/index.ts';
import { isObject, own } from '#shared/settings/rules.ts';
import { PATIENT, retryBusySync, setAside, writeWholeSync } from '../lib/files.ts';
import { defaultTree, loadTree, renameLegacyKeys } from './load/index.ts';
import { listRollingBackups, rewriteCopies, writeRollingBackup } from './rollingCopies.ts';
import { replaceMembers } from './secrets.ts';
import { createVault, isEnvelope, type Vault, type VaultDeps } from './vault.ts';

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

/** Some editors put a byte-order mark in front. */
const parse = (bytes: Buffer): unknown => JSON.parse(bytes.toString().replace(/^\uFEFF/, ''));

/** A config with every secret sealed that an older version left readable; the same bytes when there is none. */
function sealConfig(bytes: Buffer, deps: VaultDeps): Buffer {
  const vault = createVault(deps);
  const tree = vault.open(parse(bytes));
  if (!vault.hasPlain()) return bytes;
  return Buffer.from(JSON.stringify(replaceMembers(tree, '', '', vault.sealMember), null, 2));
}

function loadFrom(path: string, vault: Vault, tries?: number) {
  const bytes = retryBusySync(() => readFileSync(path), tries);
  const parsed = parse(bytes);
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
  if (!there && !lost) {
    console.log('[store] no config yet: starting from defaults (fresh install)');
    return { tree: defaultTree({ version }), write: 'now', blocked: false };
  }

  let blocked = false;
  for (const path of [file, ...listRollingBackups(backups)]) {
    let loaded: ReturnType<typeof loadFrom>;
    try {
      // While a scanner holds it, the config would give way to the copy of an earlier start.
      loaded = loadFrom(path, vault, path === file ? PATIENT : undefined);
    } catch (error) {
      if (path !== file) console.warn('[store] backup', path, 'unusable:', (error as Error).message);
      else if (there) blocked = !keepDamaged(file, error);
      continue;
    }
    const { bytes, tree, changed } = loaded;
    if (path === file) writeRollingBackup(bytes, backups);
    else console.warn('[store] restored settings from backup', path);
    // An older version left the secrets readable, and in every copy too.
    const plain = vault.hasPlain() && vault.available();
    if (plain) rewriteCopies(backups, copy => sealConfig(copy, vaultDeps));
    return { tree, write: path !== file ? 'now' : changed || plain ? 'soon' : 'no', blocked };
  }
  console.warn('[store] no usable backup: reverting to defaults');
  return { tree: defaultTree(null), write: 'now', blocked };
}
