import { appendFileSync } from 'node:fs';
import { join } from 'node:path';
import { dayFileName } from './dayFiles.ts';
import { type LineFile, openLineFile } from './lineFile.ts';

/** Append-only files, one a channel and local day. A line that can't be written is lost, and nothing else. */
export function createDayLog(folder: string) {
  const open = new Map<string, LineFile>();
  const failed = new Set<string>();
  const yesterdays: Promise<void>[] = [];
  let ended = false;

  const pathFor = (channel: string) => join(folder, dayFileName(channel));

  function appendNow(channel: string, line: string) {
    try {
      appendFileSync(pathFor(channel), line);
    } catch {}
  }

  function fileOf(channel: string) {
    const path = pathFor(channel);
    const current = open.get(channel);
    if (current?.path === path) return current;
    if (current) yesterdays.push(current.end());
    open.delete(channel);
    try {
      const file = openLineFile(path);
      open.set(channel, file);
      return file;
    } catch (error) {
      // This warning is itself a console line, which may be what can't be written.
      if (!failed.has(path)) {
        failed.add(path);
        console.warn(`[crashLogger] open ${path} failed:`, (error as Error).message);
      }
      return null;
    }
  }

  return {
    pathFor,
    appendNow,
    append(channel: string, line: string) {
      if (ended) appendNow(channel, line);
      else fileOf(channel)?.append(line);
    },
    /** Resolves once all that waits is written. Later lines are written before their call returns. */
    async end() {
      ended = true;
      const todays = [...open.values()];
      open.clear();
      await Promise.all([...yesterdays, ...todays.map(file => file.end())]);
    },
  };
}
export type DayLog = ReturnType<typeof createDayLog>;
