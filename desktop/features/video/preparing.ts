/*
 * Makes the videos of the library ready to stream, one after another. A request is noted in two
 * maps under the video's id: one holds the state to show, the other the pending work with its
 * promise and the means to end it. When its turn comes, the source is converted into a new file,
 * and the entry is pointed at that file only once it is complete. Progress and failures are
 * published along the way, and removing a video or stopping the app aborts the work through its
 * signal.
 */
import { mkdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { PrepareJob } from '#shared/contract/video.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { OutputFormat } from '#shared/relay/output.ts';
import type { RelayVideo } from '#shared/settings/signIns.ts';
import { createLine } from '../../lib/inTurn.ts';
import { messageOf } from '../../lib/messageOf.ts';
import type { Ffmpeg } from '../../media/clips/index.ts';
import { isFile } from './disk.ts';
import type { Entries } from './entries.ts';
import { prepare } from './prepare/index.ts';
import { trimsThatFit } from './trims.ts';

interface Deps {
  tools: Ffmpeg;
  folder: string;
  entries: Entries;
  /** What videos are made for, at this moment. */
  target: () => OutputFormat;
  /** What the platforms take at most; null when they don't mind. */
  mostKbps: () => number | null;
  /** It plays, or will play next. */
  isInUse: (video: RelayVideo) => boolean;
  t: Translate;
  publish(): void;
}

/** Gets videos ready, one at a time: converting is heavy, and a game may run beside it. */
export function createPreparing(deps: Deps) {
  const { tools, folder, entries, target, mostKbps, isInUse, t, publish } = deps;
  // Also handed out below, so other work put in this line takes turns with the conversions.
  const inTurn = createLine();
  // What is shown for each video: waiting, preparing or error. A finished one has no job, while an
  // error stays until a new request or a removal.
  const jobs = new Map<string, PrepareJob>();
  /** Waiting or under way: what each is made for, and what ends it. */
  const asked = new Map<string, { target?: OutputFormat; done: Promise<void>; ending: AbortController }>();

  function note(id: string, job: PrepareJob | null) {
    if (job) jobs.set(id, job);
    else jobs.delete(id);
    publish();
  }

  async function make(id: string, signal: AbortSignal) {
    const video = entries.find(id);
    // It may have been removed while it waited.
    if (!video || signal.aborted) return;
    if (!(await isFile(video.source))) {
      return note(id, { state: 'error', error: t("The original file isn't there any more. Add it again.") });
    }
    // Read only when its turn comes, so a wish made during the wait counts. The copy keeps the
    // saved format from changing along with the object it came from.
    const made = { ...(asked.get(id)?.target ?? target()) };
    // The time in the name gives each attempt its own file, so the earlier one stays whole until
    // this one has succeeded.
    const output = join(folder, `${id}-${Date.now()}.mp4`);
    note(id, { state: 'preparing', progress: 0 });
    try {
      await mkdir(folder, { recursive: true });
      const { seconds, why, isSong } = await prepare(tools, {
        input: video.source,
        output,
        target: made,
        mostKbps: mostKbps(),
        isForeign: video.imported,
        signal,
        onProgress(done) {
          // In whole hundredths: 0.4567 is shown as 0.46.
          note(id, { state: 'preparing', progress: Math.round(done * 100) / 100 });
        },
        t,
      });
      const { size } = await stat(output);
      // Looked up again because converting takes time: the video may be gone, or its trims
      // changed, since the first look.
      const now = entries.find(id);
      // Without an entry nothing would point to the new file, and it would stay on the disk.
      if (!now || signal.aborted) return await rm(output, { force: true });
      entries.change(id, {
        file: output,
        seconds,
        made,
        bytes: size,
        audio: isSong,
        converted: why.length > 0,
        ...trimsThatFit(now, seconds),
      });
      jobs.delete(id);
      // A file that plays or is up next is left alone. A failed delete is swallowed here, because
      // the catch below would remove the new output, which the entry already names.
      if (now.file && !isInUse(now)) await rm(now.file, { force: true }).catch(() => {});
      const how = isSong
        ? 'sound with a waveform'
        : why.length > 0
          ? `converted: ${why.join(', ')}`
          : 'remuxed';
      console.log(`[video] ${now.name} ready (${how})`);
    } catch (error) {
      await rm(output, { force: true }).catch(() => {});
      // Ended on purpose, by removal or on quitting, so there is no error to show.
      if (signal.aborted) return;
      console.warn('[video]', messageOf(error), (error as Error).cause ?? '');
      note(id, { state: 'error', error: messageOf(error) });
    }
  }

  return {
    job: (id: string) => jobs.get(id) ?? null,
    note,
    inTurn,

    /** Answers once it was tried. One that waits already is made for the newest wish. */
    enqueue(id: string, wanted?: OutputFormat): Promise<void> {
      const before = asked.get(id);
      if (before) {
        if (wanted) before.target = wanted;
        // Both callers get the same promise, and the video is made once.
        return before.done;
      }
      const ending = new AbortController();
      note(id, { state: 'waiting', progress: 0 });
      const done = inTurn(async () => {
        // A failed conversion is caught inside and kept as the job's error, so the promise still
        // resolves and the clean-up after it runs.
        await make(id, ending.signal);
        asked.delete(id);
        publish();
      });
      // In time for make, which reads this map only after its first await.
      asked.set(id, { target: wanted, done, ending });
      return done;
    },
    /** Of one that is removed. */
    forget(id: string) {
      asked.get(id)?.ending.abort(new Error('removed'));
      jobs.delete(id);
    },
    async stop() {
      for (const { ending } of asked.values()) ending.abort(new Error('stopped'));
      // An empty turn at the end of the line: once it comes, all the work before it has wound up.
      await inTurn(async () => {});
    },
  };
}
export type Preparing = ReturnType<typeof createPreparing>;
