import { isGeneratorObject } from 'node:util/types';
import { coalesce } from './coalesce.ts';
import { writeWhole, writeWholeSync } from './files.ts';

interface Options {
  path: string;
  /** Names the owner in the log. */
  area: string;
  /** A burst of changes is one write. */
  delayMs: number | (() => number);
  /** Kept as JSON. What is too long to be made in one go comes from a generator, as blocks of the file itself. */
  content: () => unknown;
}

const isInBlocks = (made: unknown): made is Generator<Uint8Array> => isGeneratorObject(made);

/** Keeps one JSON file in step with what its owner holds in memory. */
export function createSavedFile({ path, area, delayMs, content }: Options) {
  // One after the other: an older list that finishes late must never replace a newer one.
  let writes = Promise.resolve();
  /** Rises with every write that didn't wait for its turn: what is still under way is older. */
  let atOnce = 0;
  let complaint = '';

  /** Tried again by itself: a full disk may have room long before the next change comes. */
  function failed(error: unknown) {
    // The message may name another temporary file each time.
    const { code, message } = error as NodeJS.ErrnoException;
    const why = code ?? message;
    if (why !== complaint) console.warn(`[${area}] could not save ${path}:`, error);
    complaint = why;
    soon.request();
  }

  async function writeNext() {
    const before = atOnce;
    const made = content();
    const file = isInBlocks(made) ? made : JSON.stringify(made);
    await writeWhole(path, file, { outdated: () => atOnce !== before });
    complaint = '';
  }
  function write() {
    writes = writes.then(writeNext).catch(failed);
  }
  const soon = coalesce(write, delayMs);

  return {
    changed: soon.request,
    saveNow() {
      soon.cancel();
      write();
      return writes;
    },
    /** On disk when it returns, for what must survive a crash in the next moment, and for the end of the process. */
    saveAtOnce() {
      soon.cancel();
      try {
        const made = content();
        const whole = isInBlocks(made) ? Buffer.concat([...made]) : JSON.stringify(made);
        // A virus scanner may hold the file: nothing waits for it for longer than a moment, and it is tried again.
        writeWholeSync(path, whole);
        atOnce++;
      } catch (error) {
        failed(error);
      }
    },
    /** Writes what waits, if anything does, and ends with the last write. */
    flush() {
      soon.flush();
      return writes;
    },
  };
}
