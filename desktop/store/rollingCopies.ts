import { mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { writeWholeSync } from '../lib/files.ts';

export const CONFIG_BACKUPS_KEEP = 10;
const NAME = /^config-\d{8}-\d{6}\.json$/;

/** Local time as "20260131-235959", for file names. */
export function stamp(at = new Date()): string {
  const two = (value: number) => String(value).padStart(2, '0');
  const date = `${at.getFullYear()}${two(at.getMonth() + 1)}${two(at.getDate())}`;
  return `${date}-${two(at.getHours())}${two(at.getMinutes())}${two(at.getSeconds())}`;
}

/** Newest first. */
export function listRollingBackups(dir: string): string[] {
  try {
    return readdirSync(dir)
      .filter(name => NAME.test(name))
      .sort()
      .reverse()
      .map(name => join(dir, name));
  } catch {
    return [];
  }
}

/** Keeps the newest ten states of the file, not the newest ten starts. Never fails the start. */
export function writeRollingBackup(bytes: Buffer, dir: string) {
  try {
    const [newest] = listRollingBackups(dir);
    if (newest && readFileSync(newest).equals(bytes)) return;
    mkdirSync(dir, { recursive: true });
    writeWholeSync(join(dir, `config-${stamp()}.json`), bytes, { mode: 0o600 });
    for (const old of listRollingBackups(dir).slice(CONFIG_BACKUPS_KEEP)) rmSync(old, { force: true });
  } catch (error) {
    console.warn('[store] rolling config backup failed:', (error as Error).message);
  }
}

/** Every copy of the config in the folder, the ones made before a restore included. */
const copiesIn = (dir: string) =>
  readdirSync(dir)
    .filter(name => /^(config|before-restore)-.*\.json$/.test(name))
    .map(name => join(dir, name));

/** Changes the copies in place; one that can't be read or written stays as it is. */
export function rewriteCopies(dir: string, change: (bytes: Buffer) => Buffer) {
  for (const path of copiesIn(dir)) {
    try {
      const bytes = readFileSync(path);
      const next = change(bytes);
      if (next !== bytes) writeWholeSync(path, next, { mode: 0o600 });
    } catch (error) {
      console.warn('[store] a config backup stays as it is:', path, (error as Error).message);
    }
  }
}
