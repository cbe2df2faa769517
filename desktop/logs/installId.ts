import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { writeWholeSync } from '../lib/files.ts';

/** Names this install without naming the person or the PC. An id that can't be saved still serves this run. */
export function installIdAt(folder: string): string {
  const path = join(folder, 'install-id');
  try {
    const saved = readFileSync(path, 'utf8').trim();
    if (/^[\da-f]{32}$/.test(saved)) return saved;
  } catch {}
  const id = randomBytes(16).toString('hex');
  try {
    writeWholeSync(path, id);
  } catch {}
  return id;
}
