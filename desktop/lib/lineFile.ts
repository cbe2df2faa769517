import { appendFile, close, closeSync, fstatSync, openSync, readSync, truncateSync } from 'node:fs';
import { orElse } from './guard.ts';

/** A crash may have left half a line, which the next one would spoil. */
export function endsInHalfALine(path: string) {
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
 * A log that only grows. Lines that wait are written together, one write at a time, so they keep their order; what can't
 * be written is lost. Fails when the file can't be opened.
 */
export function openLineFile(path: string) {
  const file = openSync(path, 'a');
  let waiting = endsInHalfALine(path) ? '\n' : '';
  let writing = false;
  let closed: (() => void) | null = null;

  function pump() {
    if (writing) return;
    if (!waiting) {
      if (closed) close(file, closed);
      return;
    }
    const lines = waiting;
    const { size } = fstatSync(file);
    waiting = '';
    writing = true;
    appendFile(file, lines, error => {
      writing = false;
      // A full disk may have taken half of it.
      if (error) orElse(undefined, () => truncateSync(path, size));
      pump();
    });
  }

  return {
    path,
    append(line: string) {
      waiting += line;
      pump();
    },
    /** Closes the file once all that waits is written. */
    end: () =>
      new Promise<void>(resolve => {
        closed = resolve;
        pump();
      }),
  };
}
export type LineFile = ReturnType<typeof openLineFile>;
