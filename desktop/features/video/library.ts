import { rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { VideoItemView } from '#shared/contract/video.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { OutputFormat } from '#shared/relay/output.ts';
import { toText } from '#shared/settings/rules.ts';
import type { RelayVideo } from '#shared/settings/signIns.ts';
import type { Ffmpeg } from '../../media/clips/index.ts';
import type { Store } from '../../store/index.ts';
import { createDisk, isFile } from './disk.ts';
import { createEntries, GONE } from './entries.ts';
import { createFromLink } from './fromLink/index.ts';
import { removeLeftovers } from './leftovers.ts';
import { isMedia, isSong, KINDS_IN_WORDS, titleOf } from './mediaFiles.ts';
import { playLength } from './player/playlist.ts';
import { createPreparing } from './preparing.ts';
import { checkTrim } from './trims.ts';

interface Deps {
  tools: Ffmpeg;
  folder: string;
  store: Pick<Store, 'relay' | 'setRelayVideos'>;
  target: () => OutputFormat;
  mostKbps: () => number | null;
  /** The sound that disconnect protection asks for; null without it. */
  neededSound: () => Pick<OutputFormat, 'sampleRate' | 'channelCount'> | null;
  isInUse: (video: RelayVideo) => boolean;
  t: Translate;
  publish(): void;
  onRemoved(id: string): void;
}

/** The streamer's videos and songs, each made ready to be streamed once, when it is added. */
export function createLibrary(deps: Deps) {
  const { folder, store, neededSound, isInUse, t, publish, onRemoved } = deps;
  const imports = join(folder, 'imports');
  const disk = createDisk(() => entries.all().flatMap(({ source, file }) => [source, file]), publish);
  const entries = createEntries({
    store,
    t,
    onChange() {
      void disk.look();
      publish();
    },
  });
  const preparing = createPreparing({ ...deps, entries });
  const fromLink = createFromLink({ folder: imports, entries, preparing, t });

  const found = (id: string) => {
    const video = entries.find(id);
    if (!video) throw new Error(t(GONE));
    return video;
  };
  function isStale({ file, made }: RelayVideo) {
    const sound = neededSound();
    if (!sound || !made || !disk.has(file)) return false;
    return made.sampleRate !== sound.sampleRate || made.channelCount !== sound.channelCount;
  }
  const isReady = (video: RelayVideo) => disk.has(video.file) && video.made !== null && !isStale(video);

  return {
    all: entries.all,
    find: entries.find,
    pick: entries.pick,
    known: entries.known,
    job: preparing.job,
    isReady,
    isStale,
    hasFile: ({ file }: RelayVideo) => disk.has(file),
    isSourceMissing: ({ source }: RelayVideo) => !disk.has(source),
    look: disk.look,
    prepare: preparing.enqueue,

    view(video: RelayVideo): VideoItemView {
      const { id, name, seconds, at, bytes, converted, trimIn, trimOut, audio, made } = video;
      return {
        id,
        name,
        seconds,
        at,
        bytes,
        converted,
        trimIn,
        trimOut,
        audio,
        made,
        playSeconds: playLength(video),
        ready: isReady(video),
        stale: isStale(video),
        sourceMissing: !disk.has(video.source),
        job: preparing.job(id),
      };
    },

    /** All of them, or none. */
    async addFiles(paths: readonly string[]): Promise<string[]> {
      for (const path of paths) {
        if (!(await isFile(path))) throw new Error(t("That file couldn't be found."));
        if (!isMedia(path)) throw new Error(t('Pick a video ({kinds}).', { kinds: t(KINDS_IN_WORDS) }));
      }
      entries.checkRoom(paths.length);
      const ids = entries.add(
        paths.map(path => ({ name: titleOf(path) || basename(path), source: path, audio: isSong(path) })),
      );
      for (const id of ids) void preparing.enqueue(id);
      return ids;
    },
    addLink: fromLink.add,

    update(id: string, patch: { name?: unknown; trimIn?: unknown; trimOut?: unknown }) {
      const video = found(id);
      const changes: Partial<RelayVideo> = {};
      if (patch.name !== undefined) {
        changes.name = toText(patch.name).trim().slice(0, 120);
        if (!changes.name) throw new Error(t('Give the video a name.'));
      }
      if (patch.trimIn !== undefined || patch.trimOut !== undefined) {
        if (isInUse(video)) throw new Error(t('That video is playing. Trim it after the stream.'));
        const { trimIn = video.trimIn, trimOut = video.trimOut } = patch;
        Object.assign(changes, checkTrim({ trimIn, trimOut }, video.seconds));
      }
      entries.change(id, changes);
    },
    reorder: entries.reorder,

    async retry(id: string) {
      const { imported, source } = found(id);
      if (imported && !(await isFile(source))) throw new Error(t('Remove it and add the link again.'));
      void preparing.enqueue(id);
    },

    /** The streamer's own file is never touched. */
    remove(id: string) {
      const video = entries.find(id);
      if (!video) return;
      if (isInUse(video)) throw new Error(t('That video is playing. End the stream first.'));
      fromLink.forget(id);
      preparing.forget(id);
      entries.remove(id);
      onRemoved(id);
      for (const path of [video.file, video.imported ? video.source : '']) {
        if (path) void rm(path, { force: true }).catch(() => {});
      }
    },

    /** Goes on where the app was closed, or crashed. */
    async start() {
      await preparing.inTurn(() =>
        removeLeftovers(folder, imports, path => {
          const id = basename(path, '.part');
          return fromLink.isRunning(id) || entries.all().some(({ file }) => file === path);
        }),
      );
      await disk.look();
      for (const video of entries.all()) {
        if (disk.has(video.file) || preparing.job(video.id)) continue;
        if (disk.has(video.source)) void preparing.enqueue(video.id);
        else if (video.imported) {
          const error = t('The download was cut off when the app closed. Remove it and add the link again.');
          preparing.note(video.id, { state: 'error', error });
        }
      }
    },
    async stop() {
      await Promise.all([fromLink.stop(), preparing.stop()]);
    },
  };
}
export type Library = ReturnType<typeof createLibrary>;
