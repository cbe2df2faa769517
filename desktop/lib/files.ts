import { randomBytes } from 'node:crypto';
import {
  closeSync,
  copyFileSync,
  fsyncSync,
  linkSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { mkdir, open, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { isList, isObject } from '#shared/settings/rules.ts';
import { orElse } from './guard.ts';

type Content = string | Uint8Array;

interface WriteOptions {
  /** For files that hold secrets: 0o600. */
  mode?: number;
  /** Where the new version is written before it takes the old one's place. */
  temporary?: string;
  /** Where the version goes that was in place until then. */
  copy?: string;
  /** How often to ask for a file that another program holds. */
  tries?: number;
}

interface LaterOptions extends WriteOptions {
  /** Asked at the last moment. True when a newer version is in place already, which then stays. */
  outdated?: () => boolean;
}

const besides = (path: string) => `${path}.${randomBytes(4).toString('hex')}.tmp`;
const LEFTOVER = /\.(?:[0-9a-f]{8}|bak)\.tmp$/;

/**
 * Removes the versions that never took their place because the process was killed: each kill leaves another, and one
 * may be a whole video. Looks into the folder and those right inside it; nothing may be written there meanwhile.
 */
export function removeLeftovers(folder: string) {
  const entriesOf = (path: string) => orElse([], () => readdirSync(path, { withFileTypes: true }));
  const inside = entriesOf(folder).filter(entry => entry.isDirectory());
  for (const path of [folder, ...inside.map(({ name }) => join(folder, name))]) {
    for (const { name } of entriesOf(path)) {
      if (LEFTOVER.test(name)) orElse(undefined, () => rmSync(join(path, name)));
    }
  }
}

/** A second name for the file as it is now, which costs no time. Some disks for carrying around know none. */
export function copyInPlace(path: string, copy: string) {
  try {
    linkSync(path, copy);
  } catch {
    copyFileSync(path, copy);
  }
}

/** Neither the file nor its copy is missing at any moment. */
function takePlace(temporary: string, path: string, copy?: string) {
  if (!copy) return renameSync(temporary, path);
  // While another program holds the file, this second name of it can't be removed: each try would leave one more.
  const before = `${copy}.tmp`;
  try {
    orElse(undefined, () => {
      rmSync(before, { force: true });
      copyInPlace(path, before);
    });
    renameSync(temporary, path);
    // While another program holds the copy, an older one does too.
    orElse(undefined, () => renameSync(before, copy));
  } finally {
    orElse(undefined, () => rmSync(before, { force: true }));
  }
}

/** An empty block is a pause: chat goes on before the next one is asked for. */
async function* inTurns(blocks: Iterable<Uint8Array>) {
  for (const block of blocks) {
    if (block.length > 0) yield block;
    else await new Promise(setImmediate);
  }
}

/** Replaces the whole file at once: a reader, or the next start after a crash, finds the old one or the new one. */
export async function writeWhole(
  path: string,
  /** Blocks are asked for one after the other, each when the last one is written. */
  content: Content | Iterable<Uint8Array>,
  { mode, temporary = besides(path), copy, outdated }: LaterOptions = {},
) {
  await mkdir(dirname(path), { recursive: true });
  try {
    const file = await open(temporary, 'w', mode);
    try {
      const isWhole = typeof content === 'string' || content instanceof Uint8Array;
      await writeFile(file, isWhole ? content : inTurns(content));
      // Without this a power cut can leave the new name on an empty file.
      await file.sync();
    } finally {
      await file.close();
    }
    await retryBusy(async () => {
      if (outdated?.()) await rm(temporary, { force: true });
      // In the same breath as the question: nothing newer can come in between.
      else takePlace(temporary, path, copy);
    });
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
}

/** The same for the last moments before the process ends, when nothing asynchronous finishes any more. */
export function writeWholeSync(
  path: string,
  content: Content,
  { mode, temporary = besides(path), copy, tries }: WriteOptions = {},
) {
  mkdirSync(dirname(path), { recursive: true });
  try {
    const file = openSync(temporary, 'w', mode);
    try {
      writeFileSync(file, content);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    retryBusySync(() => takePlace(temporary, path, copy), tries);
  } catch (error) {
    // Its own failure would hide what went wrong.
    orElse(undefined, () => rmSync(temporary, { force: true }));
    throw error;
  }
}

export const writeJson = (path: string, value: unknown, options?: WriteOptions) =>
  writeWhole(path, JSON.stringify(value), options);

export const writeJsonSync = (path: string, value: unknown, options?: WriteOptions) =>
  writeWholeSync(path, JSON.stringify(value), options);

/** Where the version before lies, for files that leave one. */
export const copyOf = (path: string) => `${path}.bak`;

/** What a file's JSON is. Anything else in it is damage. */
export type Holds = 'list' | 'object' | 'object or null';

/** Fails for a file that is damaged. */
export function parseAs(holds: Holds, bytes: Buffer): unknown {
  const value: unknown = JSON.parse(bytes.toString());
  const isSound =
    holds === 'list' ? isList(value) : isObject(value) || (value === null && holds !== 'object');
  if (!isSound) throw new Error(`not a JSON ${holds}`);
  return value;
}

export const isMissing = (error: unknown) => (error as NodeJS.ErrnoException).code === 'ENOENT';

/**
 * Reads a JSON file, or its copy where it is damaged or gone, and answers null when there is neither. A file that can't
 * be read is set aside under another name, so that the next write never destroys what may still be rescued.
 */
export function readJson(path: string, area: string, holds: Holds = 'object'): unknown {
  try {
    return parseAs(
      holds,
      retryBusySync(() => readFileSync(path), PATIENT),
    );
  } catch (error) {
    if (!isMissing(error)) {
      console.warn(`[${area}] ${path} is damaged:`, error);
      setAside(path, area);
    }
    return orElse(null, () => parseAs(holds, readFileSync(copyOf(path))));
  }
}

/** Answers where the file went, or null when it could not be moved and must not be written over. */
export function setAside(path: string, area: string): string | null {
  const aside = `${path}.corrupt.${Date.now()}.bak`;
  try {
    renameSync(path, aside);
    return aside;
  } catch (error) {
    console.warn(`[${area}] can't set ${path} aside:`, error);
    return null;
  }
}

/** Of a file that is write-protected, or that another program holds. */
export const LOCKED: readonly string[] = ['EPERM', 'EBUSY', 'EACCES'];
/** Virus scanners on Windows hold a fresh file open, some for a second or two. */
const isBusy = (error: unknown) => LOCKED.includes((error as NodeJS.ErrnoException).code ?? '');
/** What holds up everything else meanwhile gives up sooner. */
const TRIES = 5;
/** Two seconds. */
export const PATIENT = 15;

export async function retryBusy(step: () => Promise<void>) {
  for (let attempt = 1; ; attempt++) {
    try {
      return await step();
    } catch (error) {
      if (attempt === PATIENT || !isBusy(error)) throw error;
      await new Promise(resolve => setTimeout(resolve, attempt * 20));
    }
  }
}

/** A file that has just been made may be held for a moment. */
export const moveFile = (from: string, to: string) => retryBusy(() => rename(from, to));

/** Waits in place: for start and quit, when nothing else may run in between. */
export function retryBusySync<T>(step: () => T, tries = TRIES): T {
  for (let attempt = 1; ; attempt++) {
    try {
      return step();
    } catch (error) {
      if (attempt === tries || !isBusy(error)) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, attempt * 20);
    }
  }
}
