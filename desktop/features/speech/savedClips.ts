import { mkdir, open, readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { cut, isList, isNumber, isText, itemsOf, membersOf, own } from '#shared/settings/rules.ts';
import type { Keeper } from '../../lib/keeper.ts';
import type { NativeTts } from './alias.ts';
import type { Sound } from './engines/index.ts';

const TEMPLATE = '{ts}_{user}_{alias}';
const FORBIDDEN = /[\\/:*?"<>|\p{Cc}]+/gu;
const MIB = 1024 * 1024;

interface SpokenBy {
  ts: number;
  user: string;
  alias: string;
  engine: string;
  platform: string;
}

/** A viewer's name never adds a folder to the path. */
const clean = (value: string) => cut(value.replace(FORBIDDEN, '_').replace(/\s+/g, '_'), 60);

function nameOf(template: string, { ts, user, alias, engine, platform }: SpokenBy) {
  const values: Record<string, string> = {
    ts: String(ts),
    user: clean(user) || 'anon',
    alias: clean(alias) || 'default',
    engine: clean(engine) || 'tts',
    platform: clean(platform),
  };
  return (template || TEMPLATE)
    .replace(/\{(ts|user|alias|engine|platform)\}/g, (_, name: string) => values[name]!)
    .replace(FORBIDDEN, '_');
}

function endingOf(type: string) {
  if (/mp3|mpeg/i.test(type)) return '.mp3';
  return /ogg/i.test(type) ? '.ogg' : '.wav';
}

/** By name, the oldest first. A file that the streamer put in a clip's place was changed at another time. */
type Clips = Map<string, { size: number; changedAt: number }>;

const isClipRow = (row: unknown): row is [name: string, { size: number; changedAt: number }] =>
  isList(row) && isText(row[0]) && isNumber(own(row[1], 'size'));

/**
 * Keeps the clips as files. The folder may be any of the streamer's own, so the app remembers elsewhere which files are
 * its clips: it replaces and deletes no others.
 */
export function createSavedClips(keeper: Keeper) {
  const defaultFolder = join(keeper.folder(), 'tts-logs');
  let folders: Map<string, Clips> | null = null;
  // One after the other: two clips of one name would both find its place free.
  let last = Promise.resolve();

  const file = keeper.file({
    name: 'tts-clips.json',
    area: 'tts.save',
    holds: 'object',
    content: () => Object.fromEntries([...folders!].map(([folder, clips]) => [folder, [...clips]])),
  });

  function clipsIn(folder: string): Clips {
    folders ??= new Map(
      Object.entries(membersOf(file.load())).map(([name, clips]) => [
        name,
        new Map(itemsOf(clips).filter(isClipRow)),
      ]),
    );
    const clips = folders.get(folder) ?? new Map();
    folders.set(folder, clips);
    return clips;
  }

  const changedAt = (at: string) =>
    stat(at).then(
      ({ mtimeMs }) => mtimeMs,
      () => null,
    );
  const isClip = async (folder: string, name: string) =>
    clipsIn(folder).get(name)?.changedAt === (await changedAt(join(folder, name)));

  /** The first name of "intro.mp3", "intro (2).mp3" ... that is free, or holds an older clip. */
  async function openPlace(folder: string, name: string, ending: string) {
    for (let number = 1; ; number++) {
      const place = number === 1 ? name + ending : `${name} (${number})${ending}`;
      try {
        return { place, handle: await open(join(folder, place), (await isClip(folder, place)) ? 'w' : 'wx') };
      } catch (error) {
        if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
      }
    }
  }

  async function makeRoom(folder: string, mostBytes: number) {
    if (!(mostBytes > 0)) return;
    const clips = clipsIn(folder);
    const there = new Set(await readdir(folder));
    for (const name of clips.keys()) if (!there.has(name)) clips.delete(name);
    let bytes = [...clips.values()].reduce((sum, { size }) => sum + size, 0);
    for (const [name, { size }] of clips) {
      if (bytes <= mostBytes) return;
      try {
        if (await isClip(folder, name)) await rm(join(folder, name));
        clips.delete(name);
        bytes -= size;
      } catch {
        // Somebody listens to it right now.
      }
    }
  }

  async function write({ body, contentType }: Sound, spokenBy: SpokenBy, settings: NativeTts['saveToFile']) {
    const folder = settings.folder || defaultFolder;
    await mkdir(folder, { recursive: true });
    const { place, handle } = await openPlace(
      folder,
      nameOf(settings.filename, spokenBy),
      endingOf(contentType),
    );
    try {
      await handle.writeFile(body);
    } finally {
      await handle.close();
    }
    const { size, mtimeMs } = await stat(join(folder, place));
    const clips = clipsIn(folder);
    clips.delete(place);
    clips.set(place, { size, changedAt: mtimeMs });
    await makeRoom(folder, settings.maxStorageMb * MIB);
    file.changed();
  }

  return {
    defaultFolder,
    /** Never fails, and nobody waits for it. */
    save(sound: Sound, spokenBy: SpokenBy, settings: NativeTts['saveToFile']) {
      if (!settings.enabled || !sound.body.length) return;
      last = last
        .then(() => write(sound, spokenBy, settings))
        .catch(error => console.warn('[tts.save] failed:', (error as Error).message));
    },
    /** Ends with the last clip. */
    stop: () => last,
  };
}
export type SavedClips = ReturnType<typeof createSavedClips>;
