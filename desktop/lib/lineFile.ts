import { appendFile, close, closeSync, fstatSync, mkdirSync, openSync, readSync } from 'node:fs';
import { dirname } from 'node:path';
import { messageOf } from './messageOf.ts';

/** A crash may have left half a line, which the next one would spoil. */
function endsInHalfALine(path: string) {
  const file = openSync(path, 'r');
  try {
    const { size } = fstatSync(file);
    const last = Buffer.alloc(1);
    return size > 0 && readSync(file, last, 0, 1, size - 1) === 1 && last.toString() !== '\n';
  } finally {
    closeSync(file);
  }
}

/**
 * A file that only grows. Lines that wait are written together, one write at a time, so they keep their order; one
 * that can't be written is lost, and nothing else. Fails when the file can't be opened.
 */
export function openLineFile(path: string, onError?: (error: Error) => void) {
  const file = openSync(path, 'a');
  let waiting = '';
  let writing = false;
  /** A full disk may have taken half a line too. */
  let torn = endsInHalfALine(path);
  let closed: (() => void) | null = null;
  const written: (() => void)[] = [];

  function pump() {
    if (writing) return;
    if (!waiting) {
      for (const tell of written.splice(0)) tell();
      if (closed) close(file, closed);
      return;
    }
    const lines = torn ? `\n${waiting}` : waiting;
    waiting = '';
    writing = true;
    appendFile(file, lines, error => {
      torn = error !== null;
      if (error) onError?.(error);
      writing = false;
      pump();
    });
  }

  return {
    path,
    append(line: string) {
      waiting += line;
      pump();
    },
    /** Resolves once nothing waits any more. */
    written: () =>
      new Promise<void>(resolve => {
        written.push(resolve);
        pump();
      }),
    /** Closes the file once all that waits is written. */
    end: () =>
      new Promise<void>(resolve => {
        closed = resolve;
        pump();
      }),
  };
}
export type LineFile = ReturnType<typeof openLineFile>;

/**
 * Appends each line to the file that it names, which may be another one every month. Never fails: a full disk costs
 * lines, and the log tells of it once.
 */
export function createLineLog(area: string) {
  let file: LineFile | null = null;
  /** The last one, which may still be writing. */
  let before: Promise<void> | undefined;
  let complaint = '';

  function complain(error: unknown) {
    const why = messageOf(error);
    if (why !== complaint) console.warn(`[${area}] write stream error:`, why);
    complaint = why;
  }

  return {
    append(path: string, line: string) {
      try {
        if (file?.path !== path) {
          before = file?.end();
          file = null;
          mkdirSync(dirname(path), { recursive: true });
          file = openLineFile(path, complain);
        }
        file.append(`${line}\n`);
      } catch (error) {
        complain(error);
      }
    },
    /** Resolves once nothing waits any more. */
    written: () => Promise.all([before, file?.written()]),
    /** Ends with the last line; another one opens the file again. */
    async end() {
      const ending = file;
      file = null;
      await Promise.all([before, ending?.end()]);
    },
  };
}
