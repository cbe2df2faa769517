import { mkdir, rm } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { moveFile } from '../../../lib/files.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { throttle } from '../../../lib/throttle.ts';
import type { Entries } from '../entries.ts';
import { isMedia, isSong, titleOf } from '../mediaFiles.ts';
import type { Preparing } from '../preparing.ts';
import { directUrl } from './directUrl.ts';
import { download, TooBig } from './download.ts';

const MOST_BYTES = 20_000_000_000;
const TELL_EVERY_MS = 500;
const UNNAMED = msg('Video from a link');

interface Deps {
  /** Finished downloads stay: each may be the only copy. */
  folder: string;
  entries: Entries;
  preparing: Preparing;
  t: Translate;
}

/** Adds videos that lie on the web. */
export function createFromLink({ folder, entries, preparing, t }: Deps) {
  const running = new Map<string, { ending: AbortController; done: Promise<void> }>();

  async function fetchFile(id: string, url: string, { signal }: AbortController) {
    const path = join(folder, `${id}.part`);
    let seen = { received: 0, total: 0 };
    const tell = throttle(() => {
      const { received, total } = seen;
      const progress = total > 0 ? received / total : 0;
      preparing.note(id, { state: 'downloading', progress, received });
    }, TELL_EVERY_MS);
    try {
      await mkdir(folder, { recursive: true });
      const { name, bytes } = await download({
        url,
        path,
        maxBytes: MOST_BYTES,
        signal,
        onProgress(received, total) {
          seen = { received, total };
          tell.call();
        },
        t,
      });
      const source = join(folder, `${id}${isMedia(name) ? extname(name).toLowerCase() : '.media'}`);
      await moveFile(path, source);
      if (!entries.find(id)) return await rm(source, { force: true });
      entries.change(id, { source, name: titleOf(name) || t(UNNAMED), audio: isSong(name) });
      console.log(`[video] downloaded ${name} (${Math.round(bytes / 1e6)} MB)`);
      tell.cancel();
      void preparing.enqueue(id);
    } catch (error) {
      tell.cancel();
      if (signal.aborted) return;
      console.warn('[video] download:', messageOf(error), messageOf((error as Error).cause ?? ''));
      const reason = error instanceof TooBig ? t('That file is over 20 GB.') : messageOf(error);
      preparing.note(id, { state: 'error', error: reason });
    } finally {
      running.delete(id);
    }
  }

  return {
    /** Answers the new id at once; the download goes on. */
    add(link: string): string {
      const url = directUrl(link, t);
      entries.checkRoom();
      const [id = ''] = entries.add([{ name: t(UNNAMED), source: '', audio: false, imported: true }]);
      const ending = new AbortController();
      preparing.note(id, { state: 'downloading', progress: 0, received: 0 });
      running.set(id, { ending, done: fetchFile(id, url, ending) });
      return id;
    },
    isRunning: (id: string) => running.has(id),
    forget: (id: string) => running.get(id)?.ending.abort(),
    async stop() {
      const all = [...running.values()];
      for (const { ending } of all) ending.abort();
      await Promise.all(all.map(({ done }) => done));
    },
  };
}
