import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import { isGeneratorObject } from 'node:util/types';
import {
  copyInPlace,
  copyOf,
  type Holds,
  isMissing,
  PATIENT,
  parseAs,
  retryBusySync,
  writeWhole,
  writeWholeSync,
} from './files.ts';
import { orElse } from './guard.ts';
import type { Part, Stage, Subject, Works } from './keeper.ts';

interface Options {
  /** In the user data folder, or a whole path. */
  name: string;
  /** Names the owner in the log. */
  area: string;
  subject?: Subject;
  stage?: Exclude<Stage, 'lines'>;
  /**
   * Taken at each save, whole: what it answers must not change while it is written. Kept as JSON. What is too long to be
   * made in one go comes from a generator, as blocks of the file itself.
   */
  content: () => unknown;
  /** Can be found again without it: there is no copy, and no word of it. */
  isCache?: boolean;
  /** More copies than the one beside it, the newest first. */
  copies?: () => readonly string[];
  /** What is added to the name of one that can't be read. */
  asideAs?: (at: number) => string;
  /** For files that hold secrets: 0o600. */
  mode?: number;
  /** For one that is large and could be made anew: how long its changes may wait. */
  waitMs?: () => number;
}

/** Either what the file's JSON is, or what reads it and fails where it is damaged. */
export type FileOptions<Saved> = Options &
  ({ holds: Holds; read?: undefined } | { read: (bytes: Buffer) => Saved; holds?: undefined });

export interface Damage {
  subject: Subject;
  path: string;
  /** When the copy was written that is used instead; null when there is none. */
  copyFrom: number | null;
  /** The last version, where it is left to the streamer to put it back. */
  leftAt?: string;
}

const isInBlocks = (made: unknown): made is Generator<Uint8Array> => isGeneratorObject(made);
/** The state that it tells is the one of its first block. */
function begun(blocks: Generator<Uint8Array>) {
  const first = blocks.next();
  return (function* () {
    if (first.done) return;
    yield first.value;
    yield* blocks;
  })();
}
const succeeds = (step: () => void) =>
  orElse(false, () => {
    step();
    return true;
  });

/** It couldn't be read, and its successor was never written. */
export const wasSetAside = (path: string) =>
  !existsSync(path) &&
  orElse(false, () => readdirSync(dirname(path)).some(name => name.startsWith(`${basename(path)}.corrupt`)));

export function keepFile<Saved>(works: Works, options: FileOptions<Saved>) {
  const { name, area, subject = 'rest', stage = 'state', content, isCache = false, mode } = options;
  const { copies = () => [], asideAs = at => `.corrupt.${at}.bak`, waitMs } = options;
  const read = options.read ?? ((bytes: Buffer) => parseAs(options.holds, bytes) as Saved);
  const path = () => works.pathOf(name);
  const copy = () => copyOf(path());

  /** Rises with every change. */
  let version = 0;
  let written = 0;
  let writes = 0;
  let isWriting = false;
  let last: Promise<unknown> = Promise.resolve();
  /** A damaged version lies there, which must not take the copy's place. */
  let isDamaged = false;
  /** It couldn't be kept anywhere else yet. */
  let isBlocked = false;
  /** What was written before this version holds what nobody may read any more. */
  let closedSince = 0;
  let isDue = !options.waitMs;
  let due: NodeJS.Timeout | undefined;

  /** Whether the damaged file is safe under another name, so that a new one may take its place. */
  function keepAside() {
    const aside = path() + asideAs(Date.now());
    for (const step of [copyInPlace, renameSync]) {
      if (!succeeds(() => retryBusySync(() => step(path(), aside)))) continue;
      console.warn(`[${area}] it is kept as ${basename(aside)}`);
      return true;
    }
    return false;
  }

  function place() {
    if (isBlocked) isBlocked = existsSync(path()) && !keepAside();
    if (isBlocked) throw new Error('a damaged file stands in the way');
    return path();
  }
  const mayStay = () => !isDamaged && written >= closedSince;
  const how = () => ({ mode, ...(!isCache && mayStay() && { copy: copy() }) });
  function done(now: number) {
    if (written < closedSince) orElse(undefined, () => rmSync(copy(), { force: true }));
    written = now;
    writes++;
    isDamaged = false;
    isDue = !waitMs;
    clearTimeout(due);
    due = undefined;
    // It has changed while it was written.
    if (waitMs && version !== now) changed();
  }

  const part: Part = {
    area,
    subject,
    stage,
    path,
    isSpare: waitMs !== undefined,
    isApart: () => waitMs !== undefined || works.isElsewhere(path()),
    isWaiting: () => version !== written,
    isDue: () => isDue && !isWriting,
    take() {
      const now = version;
      const before = writes;
      const made = content();
      const whole = isInBlocks(made) ? begun(made) : JSON.stringify(made);
      async function write() {
        const outdated = () => writes !== before;
        isWriting = true;
        try {
          await writeWhole(place(), whole, { ...how(), temporary: `${path()}.tmp`, outdated });
          if (!outdated()) done(now);
        } finally {
          isWriting = false;
          if (version !== now) works.later();
        }
      }
      return () => {
        const writing = write();
        last = writing.catch(() => {});
        return writing;
      };
    },
    writeAtOnce(isPatient) {
      const made = content();
      const whole = isInBlocks(made) ? Buffer.concat([...made]) : JSON.stringify(made);
      const tries = isPatient ? PATIENT : undefined;
      writeWholeSync(place(), whole, { ...how(), temporary: `${path()}.now.tmp`, tries });
      done(version);
    },
    settled: () => last,
  };
  const leave = works.join(part);

  function open(): Saved | null {
    let file = path();
    try {
      return read(retryBusySync(() => readFileSync(file), PATIENT));
    } catch (error) {
      // Only where nothing else of it is left was it never written.
      if (isMissing(error) && (isCache || (!existsSync(copy()) && !wasSetAside(file)))) return null;
      console.warn(`[${area}] ${basename(file, '.json')} load failed:`, (error as Error).message, file);
      isBlocked = !isMissing(error) && !keepAside();
      if (isBlocked) console.warn(`[${area}] nothing is saved: it can neither be copied nor moved`);
    }
    if (isCache) return null;
    isDamaged = true;
    for (file of [copy(), ...copies()]) {
      try {
        const saved = read(readFileSync(file));
        console.warn(`[${area}] restored ${subject} from backup`, file);
        works.damaged({ subject, path: path(), copyFrom: statSync(file).mtimeMs });
        return saved;
      } catch (error) {
        if (!isMissing(error)) console.warn(`[${area}] backup`, file, 'unusable:', (error as Error).message);
      }
    }
    works.damaged({ subject, path: path(), copyFrom: null });
    return null;
  }

  function changed() {
    version++;
    if (!waitMs) return works.later();
    due ??= setTimeout(() => {
      due = undefined;
      isDue = true;
      works.soon();
    }, waitMs());
  }

  return {
    path,
    /** What lies on disk, or in its newest sound copy. Null when there is nothing. */
    load() {
      const saved = open();
      if (isDamaged) {
        version++;
        works.soon();
      }
      return saved;
    },
    /** It was taken away, and begins anew all the same. */
    tellGone: (leftAt: string) => works.damaged({ subject, path: path(), copyFrom: null, leftAt }),
    /** The version before the one that lies there; null when there is none. */
    loadCopy: () => orElse(null, () => read(readFileSync(copy()))),
    /** By chat, or by itself. */
    changed,
    /** By hand, or with an answer that says so. */
    edited() {
      version++;
      works.soon();
    },
    isWaiting: () => version !== written,
    /** On disk when it ends. */
    async saveNow() {
      version++;
      isDue = true;
      await works.save();
      await last;
    },
    /** On disk when it returns, for what must survive a crash in the next moment. False when the disk refused it. */
    saveAtOnce(isPatient = false) {
      version++;
      return works.saveAtOnce(part, isPatient);
    },
    /** Said ahead of the change: what lies on disk until then, nobody may read any more, and no copy keeps it. */
    forgetCopy() {
      closedSince = version + 1;
    },
    writes: () => writes,
    /** The file is kept no longer; what waits goes with it. */
    leave() {
      clearTimeout(due);
      leave();
    },
  };
}
export type KeptFile<Saved = unknown> = ReturnType<typeof keepFile<Saved>>;
