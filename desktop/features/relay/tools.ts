/*
 * Resolves where the two streaming programs lie in one folder and checks both are there, without
 * starting them. When a pack exists, a missing program despite a 'ready' state sets off a new
 * fetch in the background, while the caller gets false at once. The pack's state then selects the
 * explanation a caller can show.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ToolsPack } from './toolsPack/index.ts';

const onWindows = process.platform === 'win32';

interface Deps {
  folder: string;
  /** Fetches them; null where they came with the app. */
  pack: Pick<ToolsPack, 'status' | 'ensure' | 'retry'> | null;
  t: Translate;
}

/** FFmpeg and MediaMTX, which do the work. */
export function createTools({ folder, pack, t }: Deps) {
  const path = (name: 'ffmpeg' | 'mediamtx') => join(folder, onWindows ? `${name}.exe` : name);

  return {
    path,
    ffmpeg: () => path('ffmpeg'),
    status: () => pack?.status() ?? null,
    retry: () => void pack?.retry(),
    arePresent() {
      const areThere = existsSync(path('ffmpeg')) && existsSync(path('mediamtx'));
      // A virus scanner took one away.
      if (!areThere && pack?.status().state === 'ready') void pack.ensure();
      return areThere;
    },
    /** Why they aren't there, and what to do. */
    problem() {
      const state = pack?.status().state;
      if (state === 'downloading') {
        const detail = t("Sendaro gets them once after it's installed, in about a minute.");
        return { title: t('The streaming tools are still downloading.'), detail };
      }
      if (state === 'failed') {
        const detail = t('Sendaro keeps trying on its own.');
        return { title: t("The streaming tools didn't download."), detail };
      }
      // Reached without a pack, and also while a pack still says 'ready' although a file is gone:
      // arePresent() starts the fetch, but the state turns to 'downloading' only a moment later.
      const detail = t('Install Sendaro again; your settings and platforms stay.');
      return { title: t('The streaming tools are missing.'), detail };
    },
  };
}
export type Tools = ReturnType<typeof createTools>;
