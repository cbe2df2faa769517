import { isAbsolute, relative, resolve } from 'node:path';
import { coalesce } from './coalesce.ts';
import { LOCKED } from './files.ts';
import { type Damage, type FileOptions, type KeptFile, keepFile } from './keptFile.ts';
import { type KeptLines, keepLines, type LinesOptions } from './keptLines.ts';

export type { KeptFile } from './keptFile.ts';
export type { KeptLines } from './keptLines.ts';

/** What somebody has pressed or was told is done. */
const BY_HAND_MS = 200;
/** As much of a stream as a crash may cost. */
const BY_CHAT_MS = 1000;
/** A full disk may have room long before the next change comes. */
const AGAIN_MS = 2000;

/**
 * Some platforms repeat the last minutes after a restart: what was heard is known before anything that it changed is
 * on disk, so that a crash in between may lose it, but never counts it twice. What an account has agreed to comes last:
 * alone, it would read as a change made here.
 */
const STAGES = ['heard', 'lines', 'state', 'agreed'] as const;
export type Stage = (typeof STAGES)[number];

/** What a streamer would miss. */
export type Subject = 'settings' | 'points' | 'notes' | 'chat' | 'streams' | 'rest';

/** Something that lies on disk as its owner holds it. */
export interface Part {
  area: string;
  subject: Subject;
  stage: Stage;
  /** Large, and could be made anew: it may be missing. */
  isSpare: boolean;
  /** Such as a chat log on another drive, which may sleep for seconds or be gone: nothing waits for it. */
  isApart(): boolean;
  path(): string;
  isWaiting(): boolean;
  /** False for what may wait longer than all others. */
  isDue(): boolean;
  /** Takes all that has changed, as it is now. What that answers writes it, and fails where the disk refuses it. */
  take(): () => Promise<unknown>;
  writeAtOnce(isPatient: boolean): void;
  /** Ends with what is being written. */
  settled(): Promise<unknown>;
}

interface Deps {
  /** Asked at each look: a practice copy has one of its own. */
  folder: () => string;
  /** An older version ran last, which didn't keep all of these files. */
  isAfterOlder?: () => boolean;
}

/** Keeps all files of the app's own in step with what their owners hold in memory. */
export function createKeeper({ folder, isAfterOlder = () => false }: Deps) {
  const parts = new Set<Part>();
  /** In a row. Once alone may be a virus scanner that looks at the file. */
  const refusals = new Map<Part, { times: number; why: string }>();
  const damages: Damage[] = [];
  const listeners = new Set<() => void>();
  /** Write-protected, or held by another program for so long: no disk that is full, and no reason to keep others waiting. */
  function isLocked(part: Part, often = 2) {
    const { times = 0, why = '' } = refusals.get(part) ?? {};
    return times >= often && LOCKED.includes(why);
  }
  /** What comes after it must not be on disk without it. A minute that counts twice is better than an evening lost. */
  const holdsUp = (part: Part, often?: number) =>
    part.subject === 'settings' || (part.stage === 'heard' && !isLocked(part, often));

  // One round after the other: an older state that finishes late must never replace a newer one.
  let rounds = Promise.resolve();

  const soon = coalesce(() => void save(), BY_HAND_MS);
  const later = coalesce(() => void save(), BY_CHAT_MS);
  const again = coalesce(() => void save(), AGAIN_MS);

  function tell() {
    for (const listener of listeners) listener();
  }

  function accepted(part: Part) {
    const times = refusals.get(part)?.times ?? 0;
    refusals.delete(part);
    if (times > 1) tell();
  }
  function refused(part: Part, error: unknown) {
    // The message may name another temporary file each time.
    const { code, message } = error as NodeJS.ErrnoException;
    const why = code ?? message;
    const before = refusals.get(part);
    if (why !== before?.why)
      console.warn(`[${part.area}] ${part.subject} save failed:`, code, message, part.path());
    const times = (before?.times ?? 0) + 1;
    refusals.set(part, { times, why });
    if (times === 2) tell();
    again.request();
  }

  async function write(part: Part, step: () => Promise<unknown>) {
    try {
      await step();
      accepted(part);
      return true;
    } catch (error) {
      refused(part, error);
      return false;
    }
  }

  async function round(isLast: boolean) {
    // All in one tick: what belongs together was changed together.
    const taken = [...parts]
      .filter(part => part.isWaiting() && (isLast || part.isDue()))
      .map(part => ({ part, step: takeFrom(part) }));
    for (const stage of STAGES) {
      const steps = taken.filter(({ part }) => part.stage === stage);
      const holdUps = await Promise.all(
        steps.map(async ({ part, step }) => {
          const isWaitedFor = !part.isApart() && (holdsUp(part) || !isLocked(part));
          const done = write(part, step);
          return isWaitedFor && !(await done) && holdsUp(part);
        }),
      );
      if (holdUps.includes(true)) return;
    }
  }
  function takeFrom(part: Part): () => Promise<unknown> {
    try {
      return part.take();
    } catch (error) {
      return () => Promise.reject(error);
    }
  }

  function save(isLast = false) {
    for (const wait of [soon, later, again]) wait.cancel();
    rounds = rounds.then(() => round(isLast));
    return rounds;
  }

  function writeAtOnce(part: Part, isPatient = false) {
    try {
      part.writeAtOnce(isPatient);
      accepted(part);
      return true;
    } catch (error) {
      refused(part, error);
      return false;
    }
  }
  const waitingIn = (stages: readonly Stage[]) =>
    stages.flatMap(stage => [...parts].filter(part => part.stage === stage && part.isWaiting()));

  /** What waits for the disk, which has refused it so often. */
  function stuck(often = 2): readonly Stuck[] {
    const refused = [...refusals].filter(([, { times }]) => times >= often).map(([part]) => part);
    const first = refused.find(part => part.stage === 'heard' && !isLocked(part, often));
    return (first ? waitingIn(STAGES) : refused).map(part => ({
      subject: part.subject,
      path: part.path(),
      why: refusals.get(part)?.why ?? refusals.get(first!)!.why,
    }));
  }

  const settled = () => Promise.all([...parts].map(part => part.settled()));

  const works: Works = {
    pathOf: (name: string) => resolve(folder(), name),
    isElsewhere(path) {
      const way = relative(folder(), path);
      return way.startsWith('..') || isAbsolute(way);
    },
    soon: soon.request,
    later: later.request,
    save: () => save(),
    saveAtOnce(part: Part, isPatient?: boolean) {
      for (const other of waitingIn(['heard', 'lines'])) {
        if (other !== part && !isLocked(other)) writeAtOnce(other);
      }
      return writeAtOnce(part, isPatient);
    },
    damaged(damage: Damage) {
      damages.push(damage);
      tell();
    },
    join(part: Part) {
      parts.add(part);
      return () => {
        parts.delete(part);
        accepted(part);
      };
    },
  };

  return {
    folder,
    isAfterOlder,
    /** A file that is written whole. */
    file: <Saved = unknown>(options: FileOptions<Saved>): KeptFile<Saved> => keepFile(works, options),
    /** Files that only grow. */
    lines: (options: LinesOptions): KeptLines => keepLines(works, options),
    /** All that waits is on disk when it ends, or was refused once more. */
    async flush() {
      await settled();
      await save(true);
      await settled();
    },
    /** The same before it returns, for the last moment of the process. */
    saveAtOnce() {
      for (const part of waitingIn(STAGES)) if (!part.isSpare) writeAtOnce(part, true);
      for (const wait of [soon, later, again]) wait.cancel();
    },
    stuck,
    /** What a quit in this moment would lose: it tries to write all that waits. */
    unsaved(): readonly Stuck[] {
      for (const part of waitingIn(STAGES)) {
        if (part.isSpare || part.isApart()) continue;
        if (!writeAtOnce(part, true) && holdsUp(part, 1)) break;
      }
      return stuck(1);
    },
    /** What this run couldn't read. */
    damages: (): readonly Damage[] => damages,
    /** Either of them has changed. */
    onTrouble(listener: () => void) {
      listeners.add(listener);
    },
  };
}
export type Keeper = ReturnType<typeof createKeeper>;
export interface Stuck {
  subject: Subject;
  path: string;
  /** An error's code, or its message where it has none. */
  why: string;
}
export interface Works {
  pathOf(name: string): string;
  /** Outside the folder, such as on another drive. */
  isElsewhere(path: string): boolean;
  soon(): void;
  later(): void;
  save(): Promise<void>;
  /** On disk when it returns, with what was heard by then. */
  saveAtOnce(part: Part, isPatient?: boolean): boolean;
  damaged(damage: Damage): void;
  join(part: Part): () => void;
}
