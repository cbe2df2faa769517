import { randomBytes } from 'node:crypto';
import {
  closeSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { mkdir, open, rename, rm } from 'node:fs/promises';
import { dirname } from 'node:path';

type Content = string | Uint8Array;

interface WriteOptions {
  /** For files that hold secrets: 0o600. */
  mode?: number;
  /** Where the new version is written before it takes the old one's place. */
  temporary?: string;
}

const besides = (path: string) => `${path}.${randomBytes(4).toString('hex')}.tmp`;

/** Replaces the whole file at once: a reader, or the next start after a crash, finds the old one or the new one. */
export async function writeWhole(
  path: string,
  content: Content,
  { mode, temporary = besides(path) }: WriteOptions = {},
) {
  await mkdir(dirname(path), { recursive: true });
  try {
    const file = await open(temporary, 'w', mode);
    try {
      await file.writeFile(content);
      // Without this a power cut can leave the new name on an empty file.
      await file.sync();
    } finally {
      await file.close();
    }
    await retryBusy(() => rename(temporary, path));
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
}

/** The same for the last moments before the process ends, when nothing asynchronous finishes any more. */
export function writeWholeSync(
  path: string,
  content: Content,
  { mode, temporary = besides(path) }: WriteOptions = {},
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
    renameSync(temporary, path);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}

export const writeJson = (path: string, value: unknown, options?: WriteOptions) =>
  writeWhole(path, JSON.stringify(value), options);

export const writeJsonSync = (path: string, value: unknown, options?: WriteOptions) =>
  writeWholeSync(path, JSON.stringify(value), options);

/**
 * Reads a JSON file, or answers null when there is none. A file that can't be read is set aside under another
 * name, so that the next write never destroys what may still be rescued.
 */
export function readJson(path: string, area: string): unknown {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    console.warn(`[${area}] can't read ${path}:`, error);
    setAside(path, area);
    return null;
  }
  try {
    return JSON.parse(text);
  } catch (error) {
    console.warn(`[${area}] ${path} is damaged:`, error);
    setAside(path, area);
    return null;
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

/** Virus scanners on Windows hold a fresh file open for a moment. */
async function retryBusy(step: () => Promise<void>) {
  for (let attempt = 1; ; attempt++) {
    try {
      return await step();
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException;
      if (attempt === 5 || (code !== 'EPERM' && code !== 'EBUSY' && code !== 'EACCES')) throw error;
      await new Promise(resolve => setTimeout(resolve, attempt * 20));
    }
  }
}
