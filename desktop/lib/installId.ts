import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { writeWholeSync } from './files.ts';

/** This install's random id. An id that can't be saved still serves this run. */
export function readInstallId(userData: string): string {
  const file = join(userData, 'install-id');
  try {
    const id = readFileSync(file, 'utf8').trim();
    if (/^[0-9a-f]{32}$/.test(id)) return id;
  } catch {
    // None yet.
  }
  const id = randomBytes(16).toString('hex');
  try {
    writeWholeSync(file, id);
  } catch {
    // The next start makes another one.
  }
  return id;
}
