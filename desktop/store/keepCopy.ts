import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { writeWholeSync } from '../lib/files.ts';
import type { Store } from './types.ts';

/**
 * The streamer's way back, never pruned and never loaded by itself. Within a second there may be two, and none replaces
 * the other. Answers where it lies.
 */
export function keepCopy(file: string, folder: string, name: string): string {
  let copy = join(folder, name);
  for (let next = 2; existsSync(copy); next++) copy = join(folder, name.replace(/\.json$/, `-${next}.json`));
  writeWholeSync(copy, readFileSync(file), { mode: 0o600 });
  return copy;
}

/** Of the settings as they are now, ahead of something that replaces them. Answers where it lies. */
export function keepSettings(store: Pick<Store, 'flushNow' | 'filePath'>, name: string): string {
  if (!store.flushNow()) throw new Error("config.json can't be written");
  const file = store.filePath() ?? '';
  return keepCopy(file, join(dirname(file), 'backups'), name);
}
