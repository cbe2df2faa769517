import { coalesce } from './coalesce.ts';
import { writeJson } from './files.ts';

interface Options {
  path: string;
  /** Names the owner in the log. */
  area: string;
  /** A burst of changes is one write. */
  delayMs: number;
  content: () => unknown;
}

/** Keeps one JSON file in step with what its owner holds in memory. */
export function createSavedFile({ path, area, delayMs, content }: Options) {
  // One after the other: an older list that finishes late must never replace a newer one.
  let writes = Promise.resolve();

  function write() {
    writes = writes
      .then(() => writeJson(path, content()))
      .catch(error => console.warn(`[${area}] could not save ${path}:`, error));
  }
  const soon = coalesce(write, delayMs);

  return {
    changed: soon.request,
    saveNow() {
      soon.cancel();
      write();
      return writes;
    },
    /** Writes what waits, if anything does, and ends with the last write. */
    flush() {
      soon.flush();
      return writes;
    },
  };
}
export type SavedFile = ReturnType<typeof createSavedFile>;
