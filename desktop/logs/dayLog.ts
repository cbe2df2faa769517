import { appendFile, appendFileSync, close, openSync } from 'node:fs';
import { join } from 'node:path';
import { dayFileName } from './dayFiles.ts';

/** Lines that wait are written together, one write at a time, so they keep their order. */
function openDayFile(path: string) {
  const file = openSync(path, 'a');
  let waiting = '';
  let writing = false;
  let ending = false;

  function pump() {
    if (writing) return;
    if (!waiting) {
      if (ending) close(file);
      return;
    }
    const lines = waiting;
    waiting = '';
    writing = true;
    appendFile(file, lines, () => {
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
    end() {
      ending = true;
      pump();
    },
    /** For the last moment of the process, when nothing asynchronous begins any more. */
    endNow() {
      const lines = waiting;
      waiting = '';
      if (lines) appendFileSync(file, lines);
      this.end();
    },
  };
}

/** Append-only files, one a channel and local day. A line that can't be written is lost, and nothing else. */
export function createDayLog(folder: string) {
  const open = new Map<string, ReturnType<typeof openDayFile>>();
  const failed = new Set<string>();
  let ended = false;

  const pathFor = (channel: string) => join(folder, dayFileName(channel));

  function appendNow(channel: string, line: string) {
    try {
      appendFileSync(pathFor(channel), line);
    } catch {}
  }

  function append(channel: string, line: string) {
    if (ended) return appendNow(channel, line);
    const path = pathFor(channel);
    let file = open.get(channel);
    if (file?.path !== path) {
      file?.end();
      open.delete(channel);
      try {
        file = openDayFile(path);
      } catch (error) {
        // This warning is itself a console line, which may be what can't be written.
        if (!failed.has(path)) {
          failed.add(path);
          console.warn(`[crashLogger] open ${path} failed:`, (error as Error).message);
        }
        return;
      }
      open.set(channel, file);
    }
    file?.append(line);
  }

  return {
    pathFor,
    append,
    appendNow,
    /** Writes all that waits. Later lines are written before their call returns. */
    end() {
      ended = true;
      for (const file of open.values()) {
        try {
          file.endNow();
        } catch {}
      }
      open.clear();
    },
  };
}
export type DayLog = ReturnType<typeof createDayLog>;
