import { closeSync, openSync, readdirSync, readSync } from 'node:fs';
import { join } from 'node:path';
import { orElse } from './guard.ts';

const LOOK_MS = 200;
const TOLD_AFTER_MS = 2000;
/** Whoever may not read a file for so long has lost the right to it, and nobody holds it. */
const DENIED_MS = 30_000;

/** Why it can't be read right now; empty when it can, or isn't there. */
function holdOn(path: string) {
  try {
    const file = openSync(path, 'r');
    try {
      readSync(file, Buffer.alloc(1), 0, 1, 0);
    } finally {
      closeSync(file);
    }
    return '';
  } catch (error) {
    const { code = '' } = error as NodeJS.ErrnoException;
    return ['EBUSY', 'EPERM', 'EACCES'].includes(code) ? code : '';
  }
}

/**
 * Ends once no other program, such as a virus scanner, holds a JSON file of the folder or of those right inside it: read
 * before, it would pass for damaged. `tell` hears of one that is held for longer than a moment.
 */
export async function untilFree(folder: string, tell: (path: string) => void) {
  const files = orElse([], () => readdirSync(folder, { withFileTypes: true })).flatMap(entry => {
    const path = join(folder, entry.name);
    return entry.isDirectory() ? orElse([], () => readdirSync(path)).map(name => join(path, name)) : [path];
  });
  for (const path of files.filter(name => name.endsWith('.json'))) {
    for (let waited = 0; ; waited += LOOK_MS) {
      const why = holdOn(path);
      if (!why || (why !== 'EBUSY' && waited >= DENIED_MS)) break;
      if (waited === TOLD_AFTER_MS) tell(path);
      await new Promise(resolve => setTimeout(resolve, LOOK_MS));
    }
  }
}
