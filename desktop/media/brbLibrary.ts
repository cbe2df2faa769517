import { randomBytes } from 'node:crypto';
import { existsSync, rmSync, statSync } from 'node:fs';
import { copyFile, mkdir, rm } from 'node:fs/promises';
import { extname, join } from 'node:path';
import type { BrbClipView } from '#shared/contract/brbClips.ts';
import { msg, verbatim } from '#shared/msg.ts';
import { isText, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { copyOf, moveFile, readJson, retryBusy, writeWhole, writeWholeSync } from '../lib/files.ts';

const MAX_CLIPS = 20;
export const MAX_BYTES = 300 * 1024 * 1024;
const KINDS_ERROR = msg('Pick a video (MP4, MOV, MKV, WebM) or an image (PNG, JPG).');
const EXT = /\.(mp4|mov|mkv|webm|flv|avi|gif|png|jpe?g|webp|bmp)$/i;
const IMAGE = /\.(gif|png|jpe?g|webp|bmp)$/i;
const NAME_MAX = 120;

interface BrbClip {
  id: string;
  /** The streamer's file name. */
  name: string;
  /** The stored file's name in the folder. */
  file: string;
  size: number;
  at: number;
  /** Why the relay couldn't make it into a screen, in plain words. */
  failed?: string;
}

/** The last part of an uploaded file's name, without what Windows forbids. */
function cleanName(name: unknown): string {
  let text = toText(name);
  try {
    text = decodeURIComponent(text);
  } catch {
    // A name may hold a plain "%".
  }
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must go
  const clean = (text.split(/[/\\]/).pop() ?? '').replace(/[<>:"/\\|?*\u0000-\u001f]/g, '');
  // A long name keeps its ending, which says what the file is.
  const [ending = ''] = clean.match(EXT) ?? [];
  return clean.slice(0, clean.length - ending.length).slice(0, NAME_MAX - ending.length) + ending || 'clip';
}

/** The name of an uploaded clip. Fails for what is no video or picture, is empty or too long. */
export function checkClip(givenName: unknown, size: number) {
  const name = cleanName(givenName);
  if (!EXT.test(name)) throw new Error(KINDS_ERROR);
  if (!(size > 0)) throw new Error(msg('The file was empty.'));
  if (size > MAX_BYTES) throw new Error(msg('That file is too big.'));
  return name;
}

const view = ({ id, name, file, size, at, failed }: BrbClip): BrbClipView => ({
  id,
  name,
  size,
  at,
  image: IMAGE.test(file),
  ...(failed && { failed }),
});

/**
 * The streamer's "be right back" videos and pictures, kept so that switching between them never loses one. Refusals
 * are errors whose message is a sentence for the page.
 */
export function createBrbLibrary(folder: string, { evict = true, maxClips = MAX_CLIPS } = {}) {
  const index = join(folder, 'library.json');
  const pathOf = (clip: BrbClip) => join(folder, clip.file);

  /** Read afresh each time, so that a clip deleted by hand drops out. */
  function read(): BrbClip[] {
    const clips = itemsOf(readJson(index, 'brb', 'list')) as BrbClip[];
    return clips.filter(
      clip => own(clip, 'id') && own(clip, 'file') && isText(clip.file) && existsSync(pathOf(clip)),
    );
  }
  const write = (clips: BrbClip[]) =>
    writeWholeSync(index, JSON.stringify(clips, null, 2), { temporary: `${index}.tmp`, copy: copyOf(index) });

  function drop(clip: BrbClip) {
    try {
      rmSync(pathOf(clip), { force: true });
    } catch {
      // Playing right now: the shelf forgets it all the same.
    }
  }

  async function put(givenName: unknown, size: number, place: (path: string) => Promise<void>) {
    const name = checkClip(givenName, size);
    const clips = read();
    const known = clips.find(clip => clip.name === name && clip.size === size);
    if (known) {
      const { failed: _cleared, ...clip } = { ...known, at: Date.now() };
      write([clip, ...clips.filter(other => other !== known)]);
      return { clip: view(clip), fresh: false };
    }
    if (!evict && clips.length >= maxClips) {
      throw new Error(verbatim(`You have ${maxClips} clips, the most you can keep. Remove one first.`));
    }
    await mkdir(folder, { recursive: true });
    const id = randomBytes(6).toString('hex');
    const clip = { id, name, file: id + extname(name).toLowerCase(), size, at: Date.now() };
    try {
      await place(pathOf(clip));
      // Read again: another clip may have arrived while this one was written.
      const all = [clip, ...read()];
      write(all.slice(0, maxClips));
      all.slice(maxClips).forEach(drop);
    } catch (error) {
      // Off the shelf, nothing would ever remove it, and a full disk is what fails here.
      drop(clip);
      throw error;
    }
    return { clip: view(clip), fresh: true };
  }

  const find = (id: string) => read().find(clip => clip.id === id);

  return {
    dir: () => folder,
    list: () => read().map(view),
    usedBytes: () => read().reduce((total, clip) => total + clip.size, 0),
    find,
    fileOf(id: string): string {
      const clip = find(id);
      return clip ? pathOf(clip) : '';
    },

    async add(name: unknown, bytes: Buffer) {
      const { clip } = await put(name, bytes?.length ?? 0, path => writeWhole(path, bytes));
      return clip;
    },
    /** Takes over a file that is on disk already, such as an upload. It is gone afterwards, also when refused. */
    async addFile(name: unknown, path: string) {
      try {
        const size = statSync(path, { throwIfNoEntry: false })?.size ?? 0;
        return await put(name, size, to => move(path, to));
      } finally {
        await retryBusy(() => rm(path, { force: true }));
      }
    },

    /** Answers false for an unknown clip. An empty reason clears the mark. */
    markFailed(id: string, why: unknown): boolean {
      const clips = read();
      const clip = clips.find(other => other.id === id);
      if (!clip) return false;
      const reason = toText(why).trim().slice(0, 300);
      if (reason === (clip.failed ?? '')) return true;
      if (reason) clip.failed = reason;
      else delete clip.failed;
      write(clips);
      return true;
    },
    remove(id: string): boolean {
      const clips = read();
      const clip = clips.find(other => other.id === id);
      if (!clip) return false;
      drop(clip);
      write(clips.filter(other => other !== clip));
      return true;
    },
    clear(): number {
      const clips = read();
      clips.forEach(drop);
      write([]);
      return clips.length;
    },
  };
}

async function move(from: string, to: string) {
  try {
    await moveFile(from, to);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error;
    await copyFile(from, to);
  }
}
