import { appendFileSync, mkdirSync, statSync, truncateSync } from 'node:fs';
import { appendFile, mkdir, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { orElse } from './guard.ts';
import type { Part, Subject, Works } from './keeper.ts';
import { endsInHalfALine } from './lineFile.ts';

/** For each file: some hours of a lively chat. */
const WAITING_MAX = 100_000;

export interface LinesOptions {
  /** Names the owner in the log. */
  area: string;
  subject: Subject;
}

/** Lines for files that only grow, such as one a month. */
export function keepLines(works: Works, { area, subject }: LinesOptions) {
  const waiting = new Map<string, string[]>();
  /** Those that end with a whole line. */
  const sound = new Set<string>();
  // One after the other, so that lines keep their order.
  let work: Promise<unknown> = Promise.resolve();
  let isWriting = false;
  let stuckAt = '';

  /** The step that follows takes off what a full disk still had room for, or the next try would bring it twice. */
  function prepare(path: string, lines: readonly string[]) {
    // A drive that doesn't answer for a moment may well hold lines.
    const size = orElse(null, () => statSync(path, { throwIfNoEntry: false })?.size ?? 0);
    const isTorn = !sound.has(path) && orElse(false, () => endsInHalfALine(path));
    sound.delete(path);
    return { text: `${isTorn ? '\n' : ''}${lines.join('\n')}\n`, size };
  }
  function written(path: string, lines: string[], count: number) {
    sound.add(path);
    lines.splice(0, count);
    if (lines.length === 0 && waiting.get(path) === lines) waiting.delete(path);
  }
  function refused(path: string, lines: string[], size: number | null) {
    stuckAt = path;
    if (size !== null) orElse(undefined, () => truncateSync(path, size));
    lines.splice(0, lines.length - WAITING_MAX);
  }

  async function append(path: string, lines: string[], count: number) {
    const sent = lines.slice(0, count);
    if (sent.length === 0) return;
    const { text, size } = prepare(path, sent);
    try {
      await mkdir(dirname(path), { recursive: true });
      await appendFile(path, text, { flush: true });
      written(path, lines, sent.length);
    } catch (error) {
      refused(path, lines, size);
      throw error;
    }
  }

  async function writeAll(taken: (readonly [string, string[], number])[]) {
    isWriting = true;
    const done = await Promise.allSettled(taken.map(one => append(...one)));
    isWriting = false;
    const failure = done.find(({ status }) => status === 'rejected');
    if (failure) throw (failure as PromiseRejectedResult).reason;
    if (waiting.size > 0) works.later();
  }

  const part: Part = {
    area,
    subject,
    stage: 'lines',
    // They may wait for what was refused elsewhere.
    path: () => (waiting.has(stuckAt) ? stuckAt : ([...waiting.keys()][0] ?? '')),
    isSpare: false,
    isApart: () => [...waiting.keys()].some(works.isElsewhere),
    isWaiting: () => !isWriting && waiting.size > 0,
    isDue: () => true,
    take() {
      const taken = [...waiting].map(([path, lines]) => [path, lines, lines.length] as const);
      return () => {
        const step = work.then(() => writeAll(taken));
        work = step.catch(() => {});
        return step;
      };
    },
    writeAtOnce() {
      for (const [path, lines] of [...waiting]) {
        const { text, size } = prepare(path, lines);
        try {
          mkdirSync(dirname(path), { recursive: true });
          appendFileSync(path, text, { flush: true });
          written(path, lines, lines.length);
        } catch (error) {
          refused(path, lines, size);
          throw error;
        }
      }
    },
    settled: () => work,
  };
  works.join(part);

  return {
    append(path: string, line: string) {
      const lines = waiting.get(path);
      if (lines) lines.push(line);
      else waiting.set(path, [line]);
      works.later();
    },
    /** Ends once all that came so far is on disk, or was refused. */
    async written() {
      await work;
      await works.save();
      await work;
    },
    /** The file goes, with all that waits for it. */
    remove(path: string) {
      waiting.delete(path);
      sound.delete(path);
      work = work.then(() => rm(path, { force: true })).catch(() => {});
      return work;
    },
  };
}
export type KeptLines = ReturnType<typeof keepLines>;
