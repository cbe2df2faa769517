import {
  appendFile,
  close,
  closeSync,
  fstatSync,
  mkdirSync,
  openSync,
  readSync,
  truncateSync,
} from 'node:fs';
import { dirname } from 'node:path';
import { orElse } from './guard.ts';
import { messageOf } from './messageOf.ts';

const RETRY_MS = 5000;
/** Some hours of a lively chat. */
const KEPT_CHARACTERS = 32 * 1024 * 1024;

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

/** Takes off what a full disk still had room for, or the next try would bring it twice. False when that fails too. */
export const cutBack = (path: string, size: number) =>
  orElse(false, () => {
    truncateSync(path, size);
    return true;
  });

interface Options {
  onError?: (error: Error) => void;
  /** What a full disk refuses waits for room. Without it, it is lost. */
  patient?: boolean;
}

/**
 * A file that only grows. Lines that wait are written together, one write at a time, so they keep their order. Fails
 * when the file can't be opened.
 */
export function openLineFile(path: string, { onError, patient = false }: Options = {}) {
  const file = openSync(path, 'a');
  let waiting = '';
  let writing = false;
  let torn = endsInHalfALine(path);
  let retry: NodeJS.Timeout | undefined;
  let closed: (() => void) | null = null;
  const written: (() => void)[] = [];

  function rest() {
    for (const tell of written.splice(0)) tell();
    if (closed) close(file, closed);
  }

  function keep(refused: string) {
    waiting = refused + waiting;
    if (waiting.length > KEPT_CHARACTERS)
      waiting = waiting.slice(waiting.indexOf('\n', waiting.length - KEPT_CHARACTERS) + 1);
  }

  function pump() {
    if (writing) return;
    clearTimeout(retry);
    retry = undefined;
    if (!waiting) return rest();
    const lines = waiting;
    const { size } = fstatSync(file);
    waiting = '';
    writing = true;
    appendFile(file, torn ? `\n${lines}` : lines, error => {
      writing = false;
      torn = error !== null && (torn || !cutBack(path, size));
      if (error) onError?.(error);
      if (!error || !patient) return pump();
      keep(lines);
      if (!closed) retry = setTimeout(pump, RETRY_MS);
      rest();
    });
  }

  return {
    path,
    append(line: string) {
      waiting += line;
      if (!retry) pump();
    },
    /** Resolves once nothing waits any more but for room on the disk. */
    written: () =>
      new Promise<void>(resolve => {
        written.push(resolve);
        pump();
      }),
    /** Closes the file once all that waits is written, or was refused once more. */
    end: () =>
      new Promise<void>(resolve => {
        closed = resolve;
        pump();
      }),
  };
}
export type LineFile = ReturnType<typeof openLineFile>;

/**
 * Appends each line to the file that it names, which may be another one every month. Never fails: what a full
 * disk refuses is written once there is room, and the log tells of it once.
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
          file = openLineFile(path, { onError: complain, patient: true });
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
