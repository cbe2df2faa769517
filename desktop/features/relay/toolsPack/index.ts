import { existsSync } from 'node:fs';
import { chmod, mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { ToolsPackState } from '#shared/contract/relay.ts';
import { own } from '#shared/settings/rules.ts';
import { createBackoff } from '../../../lib/backoff.ts';
import { moveFile, readJson, writeJson } from '../../../lib/files.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { download, isProgram, reasonOf } from './download.ts';
import type { Pack, PackedFile } from './manifest.ts';

export { readPack } from './manifest.ts';

const RETRY_MS = [10_000, 30_000, 60_000, 300_000];
const STALL_MS = 30_000;
const LOOK_AGAIN_MS = 60_000;

interface Deps {
  folder: string;
  pack: Pack;
  /** Base addresses, the best first. */
  sites: readonly string[];
  /** The relay runs these programs right now. */
  busy: () => boolean;
  onChange(state: ToolsPackState): void;
  stallMs?: number;
}

const sum = (files: readonly PackedFile[], of: (file: PackedFile) => number) =>
  files.reduce((total, file) => total + of(file), 0);

/**
 * The programs that do the relay's work. They come from the internet after the installation, and are replaced only
 * when all have arrived whole and nothing runs them.
 */
export function createToolsPack({ folder, pack, sites, busy, onChange, stallMs = STALL_MS }: Deps) {
  const { id, files } = pack;
  const record = join(folder, 'pack.json');
  const pathOf = ({ name }: PackedFile) => join(folder, name);
  const arrivedPath = (file: PackedFile) => `${pathOf(file)}.download`;
  const canStream = () => files.every(file => !file.required || existsSync(pathOf(file)));
  const isCurrent = () =>
    files.every(file => existsSync(pathOf(file))) && own(readJson(record, 'relay'), 'id') === id;

  const totalBytes = sum(files, file => file.packedBytes);
  const idle = {
    percent: 100,
    gotBytes: 0,
    totalBytes: 0,
    needBytes: 0,
    error: '',
    reason: '',
    retryAt: 0,
  } as const;
  const empty = {
    ...idle,
    percent: 0,
    totalBytes,
    needBytes: totalBytes + sum(files, file => file.bytes),
  };
  let state: ToolsPackState = canStream() ? { ...idle, state: 'ready' } : { ...empty, state: 'downloading' };
  let running: Promise<void> | null = null;
  let again: NodeJS.Timeout | undefined;
  /** The site that worked last. */
  let best = 0;
  const retries = createBackoff({ steps: RETRY_MS, spread: 0 });
  const stopped = new AbortController();

  function change(next: Partial<ToolsPackState>) {
    state = { ...state, ...next };
    onChange(state);
  }
  function later(ms: number) {
    if (!stopped.signal.aborted) again = setTimeout(ensure, ms);
  }

  /** From whichever site has it. A drive that refuses would refuse the next one too. */
  async function fetchFile(file: PackedFile, before: number) {
    for (let tried = 1; ; tried++) {
      const site = sites[best]!;
      let got = before;
      try {
        return await download(site + file.file, arrivedPath(file), file, {
          stallMs,
          signal: stopped.signal,
          onBytes(count) {
            got += count;
            const percent = Math.min(99, Math.floor((got * 100) / totalBytes));
            // Each change goes to every page.
            if (percent !== state.percent) change({ percent, gotBytes: got });
          },
        });
      } catch (error) {
        const isDrive = ['disk', 'blocked'].includes(reasonOf(error));
        if (isDrive || tried === sites.length || stopped.signal.aborted) throw error;
        console.warn(
          `[relay] ${file.name} from ${site} didn't work (${messageOf(error)}), trying the next address`,
        );
        best = (best + 1) % sites.length;
      }
    }
  }

  /** All of them or none: what was there comes back when one can't be replaced. */
  async function replace(arrived: readonly PackedFile[]) {
    const replaced: PackedFile[] = [];
    const oldPath = (file: PackedFile) => `${pathOf(file)}.old`;
    try {
      for (const file of arrived) {
        if (process.platform !== 'win32') await chmod(arrivedPath(file), 0o755);
        if (existsSync(pathOf(file))) await moveFile(pathOf(file), oldPath(file));
        replaced.push(file);
        await moveFile(arrivedPath(file), pathOf(file));
      }
    } catch (error) {
      for (const file of replaced) {
        if (existsSync(pathOf(file))) await moveFile(pathOf(file), arrivedPath(file));
        if (existsSync(oldPath(file))) await moveFile(oldPath(file), pathOf(file));
      }
      throw error;
    }
    await writeJson(record, { id });
    await Promise.all(replaced.map(file => rm(oldPath(file), { force: true }).catch(() => {})));
  }

  async function update() {
    await mkdir(folder, { recursive: true });
    change({ ...empty, state: 'downloading' });
    const arrived: PackedFile[] = [];
    let got = 0;
    for (const file of files) {
      if (!(await isProgram(pathOf(file), file))) {
        // One that had to wait for the relay to stop, or for the rest.
        if (!(await isProgram(arrivedPath(file), file))) await fetchFile(file, got);
        arrived.push(file);
      }
      got += file.packedBytes;
    }
    // The relay may have begun to run the old ones meanwhile.
    if (canStream() && busy()) {
      change({ ...idle, state: 'ready' });
      return later(LOOK_AGAIN_MS);
    }
    await replace(arrived);
    console.log(`[relay] streaming tools ready (${id})`);
    retries.reset();
    change({ ...idle, state: 'ready', gotBytes: totalBytes, totalBytes });
  }

  async function run() {
    if (isCurrent()) {
      if (state.state !== 'ready') change({ ...idle, state: 'ready' });
      return;
    }
    if (canStream() && busy()) return later(LOOK_AGAIN_MS);
    try {
      await update();
    } catch (error) {
      if (stopped.signal.aborted) return;
      const message = messageOf(error);
      console.warn("[relay] couldn't download the streaming tools:", message);
      const wait = retries.next();
      later(wait);
      // Those of an earlier version stream as well.
      if (canStream()) change({ ...idle, state: 'ready' });
      else {
        change({ state: 'failed', error: message, reason: reasonOf(error), retryAt: Date.now() + wait });
      }
    }
  }

  /** Fetches what is missing, now or after the run that is under way. Never fails: a failure becomes the state. */
  function ensure() {
    clearTimeout(again);
    running ??= run().finally(() => {
      running = null;
    });
    return running;
  }

  return {
    folder,
    ensure,
    /** The streamer won't wait. */
    retry() {
      retries.reset();
      return ensure();
    },
    status: () => state,
    async stop() {
      stopped.abort();
      clearTimeout(again);
      await running;
      clearTimeout(again);
    },
  };
}
export type ToolsPack = ReturnType<typeof createToolsPack>;
