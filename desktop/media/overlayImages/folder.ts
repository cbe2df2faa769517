import { readdirSync, readFileSync, rmSync, statSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import { writeWholeSync } from '../../lib/files.ts';
import { kindOf, NAME_RE, nameOf } from './pictures.ts';

const QUIET_MS = 60_000;

/** The pictures of the overlay settings, one file each, named by their contents. */
export function createPictureFolder(dir: string, { log = console.warn as (line: string) => void } = {}) {
  let lastComplaint = Number.NEGATIVE_INFINITY;

  /** No other name ever reaches the file system. */
  function path(name: string): string | null {
    if (!NAME_RE.test(name)) return null;
    const full = join(dir, name);
    return statSync(full, { throwIfNoEntry: false })?.isFile() ? full : null;
  }

  function read(name: string): Buffer | null {
    const full = path(name);
    try {
      return full ? readFileSync(full) : null;
    } catch {
      return null;
    }
  }

  function save(bytes: Buffer, name: string): boolean {
    const kind = kindOf(bytes);
    if (!kind || nameOf(bytes, kind) !== name) return false;
    try {
      const there = path(name);
      // A picture chosen again starts its grace before the clean-up anew.
      if (there) utimesSync(there, new Date(), new Date());
      else writeWholeSync(join(dir, name), bytes);
      return true;
    } catch (error) {
      // A full disk would otherwise say it for every picture.
      if (Date.now() - lastComplaint >= QUIET_MS) {
        lastComplaint = Date.now();
        log(`[overlay-images] couldn't save a picture in ${dir}: ${(error as Error).message}`);
      }
      return false;
    }
  }

  function list() {
    try {
      return readdirSync(dir).flatMap(name => {
        const full = path(name);
        const stats = full && statSync(full, { throwIfNoEntry: false });
        return stats ? [{ name, bytes: stats.size, at: stats.mtimeMs }] : [];
      });
    } catch {
      return [];
    }
  }

  /** Removes what nothing names. A young picture stays: it may have been chosen and not saved yet. */
  function cleanup(
    used: ReadonlySet<string>,
    { graceMs, now = Date.now() }: { graceMs: number; now?: number },
  ) {
    let removed = 0;
    for (const { name, at } of list()) {
      if (used.has(name) || now - at < graceMs) continue;
      try {
        rmSync(join(dir, name));
        removed++;
      } catch {
        // Open in another program: the next start tries again.
      }
    }
    return removed;
  }

  return {
    dir,
    has: (name: string) => path(name) !== null,
    path,
    read,
    save,
    list,
    bytes: () => list().reduce((total, picture) => total + picture.bytes, 0),
    cleanup,
  };
}
export type PictureFolder = ReturnType<typeof createPictureFolder>;
