import { PATIENT, writeWhole, writeWholeSync } from '../lib/files.ts';
import { inBlocks } from './treeWriter.ts';

const PERSIST_DELAY_MS = 200;
/** A full disk may have room again long before the next change comes. */
const RETRY_MS = 2000;

interface Deps {
  /** Null while there is nothing to write to yet. Throws while the file there must not be replaced. */
  path: () => string | null;
  /** The file's content as it is at this moment. */
  pieces: () => Buffer[];
  /** True at each write that failed again, false once one succeeds after that. */
  onStuck: (isStuck: boolean) => void;
}

/**
 * Writes the config a moment after the first change of a burst. The work on the disk happens beside the event
 * loop; only `flushNow` waits for it.
 */
export function createSaver({ path, pieces, onStuck }: Deps) {
  let dirty = false;
  let timer: NodeJS.Timeout | null = null;
  let writing = false;
  /** A write came due while the last one was still under way. */
  let due = false;
  /** Rises with every finished write, so that a slower one can tell that it is outdated. */
  let written = 0;

  /** A full disk would otherwise say the same five times a second. */
  let complaint = '';
  /** In a row. One alone may be a virus scanner that looks at the file. */
  let failures = 0;

  function failed(error: unknown) {
    dirty = true;
    const { code = '', message } = error as NodeJS.ErrnoException;
    if (message !== complaint) console.error('[store] settings save failed:', code, message);
    complaint = message;
    failures++;
    if (failures > 1) onStuck(true);
  }

  function succeeded() {
    written++;
    complaint = '';
    if (failures > 1) onStuck(false);
    failures = 0;
  }

  function schedule(ms = PERSIST_DELAY_MS) {
    timer ??= setTimeout(() => {
      timer = null;
      if (writing) due = true;
      else void writeSoon();
    }, ms).unref();
  }

  async function writeSoon() {
    if (!dirty) return;
    writing = true;
    dirty = false;
    const before = written;
    const outdated = () => written !== before;
    try {
      const file = path();
      if (!file) throw new Error('the store has no file yet');
      await writeWhole(file, inBlocks(pieces()), { mode: 0o600, temporary: `${file}.tmp`, outdated });
      if (!outdated()) succeeded();
    } catch (error) {
      if (!outdated()) {
        failed(error);
        schedule(RETRY_MS);
      }
    }
    writing = false;
    if (due) schedule();
    due = false;
  }

  return {
    request() {
      dirty = true;
      schedule();
    },
    /** The file is on disk when it returns; false when it couldn't be written. */
    flushNow(): boolean {
      if (timer) clearTimeout(timer);
      timer = null;
      if (!dirty && !writing) return true;
      try {
        const file = path();
        if (!file) return false;
        writeWholeSync(file, Buffer.concat(pieces()), {
          mode: 0o600,
          temporary: `${file}.now.tmp`,
          tries: PATIENT,
        });
        dirty = false;
        succeeded();
        return true;
      } catch (error) {
        failed(error);
        return false;
      }
    },
    count: () => written,
  };
}
