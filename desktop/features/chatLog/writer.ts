import { appendFile, mkdir, rm, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { coalesce } from '../../lib/coalesce.ts';
import { cutBack } from '../../lib/lineFile.ts';
import { messageOf } from '../../lib/messageOf.ts';

const WRITE_MS = 2000;
/** While a disk is full, the newest ones wait for room. */
const WAITING_MAX = 50_000;

/** Appends lines to files, all that came within two seconds at once. What can't be written waits for the next time. */
export function createLineWriter(onWritten: () => Promise<unknown>) {
  const waiting = new Map<string, string[]>();
  /** A crash, or a full disk, may have left half a line at their end. */
  const torn = new Set<string>();
  let complaint = '';
  // One after the other, so that lines keep their order.
  let work: Promise<unknown> = Promise.resolve();

  /** False when there is no room. */
  async function append(path: string, lines: string[]) {
    // Others may come meanwhile.
    const sent = lines.splice(0);
    const text = `${torn.has(path) ? '\n' : ''}${sent.join('\n')}\n`;
    const size = await stat(path).then(
      found => found.size,
      () => 0,
    );
    try {
      await mkdir(dirname(path), { recursive: true });
      await appendFile(path, text);
      torn.delete(path);
      complaint = '';
      return true;
    } catch (error) {
      lines.unshift(...sent);
      if (!cutBack(path, size)) torn.add(path);
      const why = messageOf(error);
      if (why !== complaint) console.warn(`[chatLog] append failed, tried again soon: ${path}:`, why);
      complaint = why;
      soon.request();
      return false;
    }
  }

  async function writeAll() {
    let hasRoom = true;
    // A stream that is deleted meanwhile may go on: its new lines wait until the old file is gone.
    for (const [path, lines] of [...waiting]) {
      if (lines.length > 0) hasRoom = await append(path, lines);
      if (lines.length === 0 && waiting.get(path) === lines) waiting.delete(path);
    }
    if (hasRoom) await onWritten();
  }

  function flush() {
    soon.cancel();
    work = work.then(writeAll);
    return work;
  }
  const soon = coalesce(() => void flush(), WRITE_MS);

  return {
    /** `isNew`: nothing stands in the file yet. */
    add(path: string, line: string, isNew: boolean) {
      let lines = waiting.get(path);
      if (!lines) {
        lines = [];
        waiting.set(path, lines);
        if (!isNew) torn.add(path);
      }
      lines.push(line);
      lines.splice(0, lines.length - WAITING_MAX);
      soon.request();
    },
    flush,
    /** The file goes, with all that waits for it. */
    remove(path: string) {
      waiting.delete(path);
      work = work.then(() => rm(path, { force: true })).catch(() => {});
      return work;
    },
  };
}
