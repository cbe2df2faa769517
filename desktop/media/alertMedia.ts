import { createHash } from 'node:crypto';
import { readdirSync, rmSync, statSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate as turn } from 'node:timers/promises';
import { isList, isText, own } from '#shared/settings/rules.ts';
import { writeWhole } from '../lib/files.ts';

const URL_PREFIX = '/alert-media/';
export const MAX_BYTES = 80 * 1024 * 1024;
/** All videos of one backup file together. */
const BACKUP_MAX_BYTES = 100 * 1024 * 1024;
/** Nothing else in the folder is ever served, listed or removed. */
const NAME_RE = /^[a-f0-9]{16}\.(webm|mp4)$/;
const GRACE_MS = 24 * 60 * 60 * 1000;

type Saved =
  { ok: true; name: string; url: string; bytes: number; kind: 'webm' | 'mp4' } | { ok: false; error: string };

export interface AlertVideoFile {
  name: string;
  url: string;
  bytes: number;
  addedAt: number;
}

export interface AlertVideoBackupSet {
  files: { name: string; full: string; bytes: number }[];
  bytes: number;
  /** Videos that the alerts use but that are not on this PC. */
  missing: string[];
  maxBytes: number;
  tooBig: boolean;
}

/** Bit by bit: a whole video at once would hold up chat for a tenth of a second. */
async function hashOf(bytes: Buffer) {
  const hash = createHash('sha1');
  for (let at = 0; at < bytes.length; at += 1024 * 1024) {
    hash.update(bytes.subarray(at, at + 1024 * 1024));
    await turn();
  }
  return hash.digest('hex');
}

/** By the first bytes: a file's name may say anything. */
function kindOf(bytes: Buffer): 'webm' | 'mp4' | null {
  if (bytes.length < 12) return null;
  if (bytes.readUInt32BE(0) === 0x1a45dfa3) return 'webm';
  return bytes.toString('latin1', 4, 8) === 'ftyp' ? 'mp4' : null;
}

/** The stored videos that the alert box settings point at. */
export function referenced(alertBox: unknown): Set<string> {
  const variants = own(alertBox, 'variants');
  const looks = [alertBox, ...(isList(variants) ? variants.map(variant => own(variant, 'overrides')) : [])];
  const names = looks
    .map(look => own(look, 'illustrationVideoUrl'))
    .filter(isText)
    .filter(address => address.startsWith(URL_PREFIX))
    .map(address => address.slice(URL_PREFIX.length).replace(/[?#].*$/s, ''));
  return new Set(names.filter(name => NAME_RE.test(name)));
}

/**
 * Alert videos as files. The settings go whole to every overlay at every change, so they hold only addresses. A
 * file is named by its contents: the same video is stored once, and an address never changes what it holds.
 */
export function createAlertMedia({ userDataDir }: { userDataDir: string }) {
  const folder = join(userDataDir, 'alert-media');

  const sizeOf = (path: string) => statSync(path, { throwIfNoEntry: false });

  function resolve(name: string): string | null {
    if (!NAME_RE.test(name)) return null;
    const path = join(folder, name);
    return sizeOf(path)?.isFile() ? path : null;
  }

  function list(): AlertVideoFile[] {
    try {
      return readdirSync(folder).flatMap(name => {
        const path = resolve(name);
        const stats = path && sizeOf(path);
        return stats ? [{ name, url: URL_PREFIX + name, bytes: stats.size, addedAt: stats.mtimeMs }] : [];
      });
    } catch {
      return [];
    }
  }

  return {
    folder,
    resolve,
    list,

    /** Never throws: every refusal is a sentence for the page. */
    async save(bytes: Buffer): Promise<Saved> {
      const refuse = (error: string): Saved => ({ ok: false, error });
      if (!bytes?.length) return refuse('the file is empty');
      if (bytes.length > MAX_BYTES) {
        return refuse(`the file is larger than ${Math.round(MAX_BYTES / 1024 / 1024)} MB`);
      }
      const kind = kindOf(bytes);
      if (!kind) return refuse('only WebM and MP4 video files can be used');
      const name = `${(await hashOf(bytes)).slice(0, 16)}.${kind}`;
      try {
        const there = resolve(name);
        // Chosen anew: the clean-up must not take it before the settings are saved.
        if (there) utimesSync(there, new Date(), new Date());
        else await writeWhole(join(folder, name), bytes);
        return { ok: true, name, url: URL_PREFIX + name, bytes: bytes.length, kind };
      } catch (error) {
        return refuse(`could not save the file: ${(error as Error).message}`);
      }
    },

    /** Removes videos that no alert uses. A young one stays: it may have been chosen and not saved yet. */
    cleanup(alertBox: unknown, { graceMs = GRACE_MS, now = Date.now() } = {}) {
      const used = referenced(alertBox);
      const gone = { removed: 0, bytes: 0 };
      for (const { name, bytes, addedAt } of list()) {
        if (used.has(name) || now - addedAt < graceMs) continue;
        try {
          rmSync(join(folder, name));
          gone.removed++;
          gone.bytes += bytes;
        } catch {
          // Shown by an overlay right now: the next clean-up takes it.
        }
      }
      return gone;
    },

    forBackup(alertBox: unknown, { maxBytes = BACKUP_MAX_BYTES } = {}): AlertVideoBackupSet {
      const names = [...referenced(alertBox)].sort();
      const here = new Map(list().map(file => [file.name, file]));
      const files = names.flatMap(name => {
        const file = here.get(name);
        return file ? [{ name, full: join(folder, name), bytes: file.bytes }] : [];
      });
      const bytes = files.reduce((total, file) => total + file.bytes, 0);
      const missing = names.filter(name => !here.has(name));
      return { files, bytes, missing, maxBytes, tooBig: bytes > maxBytes };
    },
  };
}
export type AlertMedia = ReturnType<typeof createAlertMedia>;
