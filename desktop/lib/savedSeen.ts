import { join } from 'node:path';
import { isText, itemsOf } from '#shared/settings/rules.ts';
import { readJson } from './files.ts';
import { createSavedFile } from './savedFile.ts';
import { createSeen } from './seen.ts';

const SAVE_MS = 5000;

interface SavedOptions {
  path: string;
  /** Names the owner in the log. */
  area: string;
  /** How many of the last ones are kept. */
  max: number;
}

/** Texts that are known again after a restart. */
export function createSavedSeen({ path, area, max }: SavedOptions) {
  const before = new Set(itemsOf(readJson(path, area)).filter(isText));
  const texts = createSeen(max);
  for (const text of before) texts.add(text);
  const file = createSavedFile({ path, area, delayMs: SAVE_MS, content: texts.all });

  return {
    /** Remembers the text. True when it is new. */
    add(text: string) {
      file.changed();
      return texts.add(text);
    },
    has: texts.has,
    /** It came before the app was started. */
    isOfLastRun: (text: string) => before.has(text),
    /** Ends with the last write. */
    flush: file.flush,
  };
}
export type SavedSeen = ReturnType<typeof createSavedSeen>;

interface Options extends Pick<SavedOptions, 'max'> {
  userDataDir: string;
  platform: string;
}

/**
 * The messages of a platform that the app has had, by their ids. Some repeat the last minutes for whoever comes in, and
 * that may be this app after a restart in the middle of a live.
 */
export const createHeard = ({ userDataDir, platform, max }: Options) =>
  createSavedSeen({ path: join(userDataDir, `${platform}-heard.json`), area: platform, max });
export type Heard = ReturnType<typeof createHeard>;
