import { readdirSync, readFileSync, rmSync } from 'node:fs';
import { basename, join } from 'node:path';
import { twoDigits } from '#shared/localTime.ts';
import { writeWholeSync } from '../lib/files.ts';

const CONFIG_BACKUPS_KEEP = 10;
const NAME = /^config-(\d{4})(\d\d)(\d\d)-(\d\d)(\d\d)(\d\d)\.json$/;

/** Local time as "20260131-235959", for file names. */
export function stamp(at = new Date()): string {
  const date = `${at.getFullYear()}${twoDigits(at.getMonth() + 1)}${twoDigits(at.getDate())}`;
  return `${date}-${twoDigits(at.getHours())}${twoDigits(at.getMinutes())}${twoDigits(at.getSeconds())}`;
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

/** Always later than the newest copy's, whatever the clock did since: names are the copies' order. */
function nextStamp(newest: string | undefined): string {
  const [year, month, day, hour, minute, second] = (basename(newest ?? '').match(NAME) ?? [])
    .slice(1)
    .map(Number);
  const later = newest ? new Date(year!, month! - 1, day, hour, minute, second! + 1).getTime() : 0;
  return stamp(new Date(Math.max(Date.now(), later)));
}

/** Keeps the newest ten states of the file, not the newest ten starts. Never fails the start. */
export function writeRollingBackup(bytes: Buffer, dir: string) {
  try {
    const [newest] = listRollingBackups(dir);
    if (newest && readFileSync(newest).equals(bytes)) return;
    writeWholeSync(join(dir, `config-${nextStamp(newest)}.json`), bytes, { mode: 0o600 });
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
