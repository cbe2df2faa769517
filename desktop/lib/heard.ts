import { join } from 'node:path';
import { isText, itemsOf } from '#shared/settings/rules.ts';
import { readJson } from './files.ts';
import { createSavedFile } from './savedFile.ts';
import { createSeen } from './seen.ts';

const SAVE_MS = 5000;

interface Options {
  userDataDir: string;
  platform: string;
  /** How many of the last ones are kept. */
  max: number;
}

/**
 * The messages of a platform that the app has had, by their ids. Some repeat the last minutes for whoever comes in, and
 * that may be this app after a restart in the middle of a live.
 */
export function createHeard({ userDataDir, platform, max }: Options) {
  const path = join(userDataDir, `${platform}-heard.json`);
  const before = new Set(itemsOf(readJson(path, platform)).filter(isText));
  const ids = createSeen(max);
  for (const id of before) ids.add(id);
  const file = createSavedFile({ path, area: platform, delayMs: SAVE_MS, content: ids.all });

  return {
    /** Remembers the message. True when it is new. */
    add(id: string) {
      file.changed();
      return ids.add(id);
    },
    /** It came before the app was started. */
    isOfLastRun: (id: string) => before.has(id),
    /** Ends with the last write. */
    flush: file.flush,
  };
}
export type Heard = ReturnType<typeof createHeard>;
