import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Members } from '#shared/settings/rules.ts';
import { writeWholeSync } from '../lib/files.ts';
import { build } from './backup.ts';
import type { Store } from './types.ts';

const folderBeside = (file: string) => join(dirname(file), 'backups');

/** Within a second there may be two, and none replaces the other. Answers where it lies. */
function keepNew(bytes: Buffer | string, folder: string, name: string): string {
  let copy = join(folder, name);
  for (let next = 2; existsSync(copy); next++) copy = join(folder, name.replace(/\.json$/, `-${next}.json`));
  writeWholeSync(copy, bytes, { mode: 0o600 });
  return copy;
}

/** The streamer's way back, never pruned and never loaded by itself. Answers where it lies. */
export const keepCopy = (file: string, folder: string, name: string) =>
  keepNew(readFileSync(file), folder, name);

/** Of the settings as they are now, ahead of something that replaces them. Answers where it lies. */
export function keepSettings(store: Pick<Store, 'flushNow' | 'filePath'>, name: string): string {
  if (!store.flushNow()) throw new Error("config.json can't be written");
  const file = store.filePath() ?? '';
  return keepCopy(file, folderBeside(file), name);
}

/** Of some of them alone: a restore leaves all others as they are by then. */
export function keepPart(
  store: Pick<Store, 'filePath'>,
  { settings, version }: { settings: Members; version: string },
  name: string,
): string {
  const backup = build({ settings, connections: {}, version });
  return keepNew(JSON.stringify(backup, null, 2), folderBeside(store.filePath() ?? ''), name);
}
