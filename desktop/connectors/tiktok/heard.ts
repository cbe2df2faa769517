import { join } from 'node:path';
import { isText, itemsOf } from '#shared/settings/rules.ts';
import { readJson } from '../../lib/files.ts';
import { createSavedFile } from '../../lib/savedFile.ts';
import { createSeen } from '../../lib/seen.ts';

/** The last minutes of a busy room. */
const IDS_MAX = 10_000;
const SAVE_MS = 30_000;

/**
 * The messages that the app has had, by their ids. TikTok repeats the last minutes for whoever comes in, and that may
 * be this app after a restart in the middle of a live.
 */
export function createHeard(userDataDir: string) {
  const path = join(userDataDir, 'tiktok-heard.json');
  const before = new Set(itemsOf(readJson(path, 'tiktok')).filter(isText));
  const ids = createSeen(IDS_MAX);
  for (const id of before) ids.add(id);
  const file = createSavedFile({ path, area: 'tiktok', delayMs: SAVE_MS, content: ids.all });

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
