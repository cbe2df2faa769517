import { existsSync } from 'node:fs';
import { copyFile, mkdir, readdir, rm } from 'node:fs/promises';
import { basename, extname, join } from 'node:path';
import type { BrbStatus } from '#shared/contract/brbClips.ts';
import { msg } from '#shared/msg.ts';
import { plainError } from '#shared/plainError/index.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { ceilingOfMain } from '#shared/relay/ceilings.ts';
import { fitsOutput, type OutputFormat } from '#shared/relay/output.ts';
import type { Protection } from '../../../connectors/mediaMtx/index.ts';
import { moveFile, retryBusy } from '../../../lib/files.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { clipKbps, type Ffmpeg, makeClip } from '../../../media/clips/index.ts';
import type { Store } from '../../../store/index.ts';
import { createLastOutput } from '../obs/lastOutput.ts';
import { createPlainClips } from './plainClip.ts';

/** OBS's settings are looked at with every change of the app's own: what failed just now would fail again. */
const TRY_AGAIN_MS = 10 * 60_000;

interface Deps {
  tools: Ffmpeg;
  folder: string;
  store: Pick<Store, 'relay' | 'setRelayBrb'>;
  /** OBS's output; null while it isn't known. */
  obsOutput: () => OutputFormat | null;
  /** The clips that the media server plays. It may hold them open until it ends. */
  playing: () => string[];
  /** Viewers have a stream, which needs this PC for itself. */
  isOnAir: () => boolean;
  t: Translate;
  onProgress(): void;
  /** Another clip is in use: the media server should take it. */
  onChange(): unknown;
}

/** A clip in the making. */
interface Job {
  name: string;
  files: string[];
  progress: number;
  ending: AbortController;
  done: Promise<void>;
}

/** What viewers see while the stream is gone: the streamer's own clip, always made for OBS's present output. */
export function createBrbClip(deps: Deps) {
  const { tools, folder, store, obsOutput, playing, isOnAir, t, onProgress, onChange } = deps;
  let job: Job | null = null;
  /** Why the last one couldn't be made. */
  let failure = '';
  let failedAt = 0;
  /** The clip in use couldn't be made anew for this output. */
  let inVain: { output: OutputFormat; at: number } | null = null;

  const plain = createPlainClips({ tools, folder: join(folder, 'plain'), playing });

  const { get: output, remember } = createLastOutput({
    file: join(folder, 'obs-output.json'),
    known: obsOutput,
  });
  /** Of the vertical feed, whose size nobody tells. */
  const upright = () => ({ ...output(), width: output().height, height: output().width });
  const saved = () => store.relay.brb;
  const isReady = () => existsSync(saved()?.file ?? '');
  const isStale = () => saved() !== null && !fitsOutput(saved()!.made, output());
  const ceiling = () => ceilingOfMain(store.relay.destinations);
  /** A platform that came later takes less. */
  function isTooMuch() {
    const clip = saved();
    if (!clip?.made) return false;
    return clipKbps(clip.made, clip.mostKbps) > clipKbps(clip.made, ceiling());
  }

  /** Removes what nobody needs any more. What can't go now is tried again later. */
  async function cleanUp() {
    const names = await readdir(folder).catch(() => []);
    // Only now: the next clip may have been begun meanwhile.
    const needed = new Set([saved()?.file, saved()?.source, ...(job?.files ?? []), ...playing()]);
    const old = names.filter(name => name.startsWith('brb-')).map(name => join(folder, name));
    await Promise.all(old.filter(path => !needed.has(path)).map(path => rm(path).catch(() => {})));
  }

  /** `place` brings the picked file to its kept copy, from which the clip is made anew whenever OBS changes. */
  function start(name: string, source: string, place?: () => Promise<void>) {
    const at = Date.now();
    const file = join(folder, `brb-${at}.mp4`);
    const ending = new AbortController();
    const { signal } = ending;
    const made = { ...output() };
    const mostKbps = ceiling();
    failure = '';

    async function make(own: Job) {
      try {
        await mkdir(folder, { recursive: true });
        await place?.();
        await makeClip(tools, {
          input: source,
          output: file,
          target: made,
          mostKbps,
          signal,
          onProgress(done) {
            own.progress = Math.round(done * 100) / 100;
            onProgress();
          },
        });
        signal.throwIfAborted();
        store.setRelayBrb({ file, source, name, made, mostKbps, at });
        inVain = null;
        const { width, height, fps, sampleRate, channelCount } = made;
        console.log(
          `[relay] BRB clip ready for ${width}x${height}, ${fps} fps, ${sampleRate} Hz, ${channelCount} channels`,
        );
      } catch (error) {
        if (!signal.aborted) {
          failure = plainError(error) ?? messageOf(error);
          failedAt = Date.now();
          if (!place) inVain = { output: made, at: failedAt };
          console.warn("[relay] BRB clip couldn't be made:", failure, (error as Error).cause ?? '');
        }
      }
      job = null;
      await cleanUp();
      if (failure || signal.aborted) onProgress();
      else await onChange();
    }
    job = { name, files: [file, source], progress: 0, ending, done: Promise.resolve() };
    job.done = make(job);
    onProgress();
  }

  async function endJob() {
    const ending = job;
    ending?.ending.abort();
    await ending?.done;
  }

  return {
    cleanUp,
    /** Begins to make a clip of the streamer's file. `taken`: it is the app's own copy, which moves. */
    use(path: string, { name = basename(path), taken = false } = {}) {
      if (!path || !existsSync(path)) throw new Error(msg("That file couldn't be found."));
      if (job) throw new Error(msg('A clip is already being made. Wait for it to finish.'));
      const ending = extname(name).toLowerCase() || '.bin';
      const source = join(folder, `brb-source-${Date.now()}${ending}`);
      start(name, source, () => (taken ? moveFile(path, source) : retryBusy(() => copyFile(path, source))));
    },
    /** OBS may have another output by now, and the streamer other platforms. */
    refresh() {
      const clip = saved();
      const isDue = isStale() || (isTooMuch() && !isOnAir());
      if (job || !clip || !obsOutput() || !isDue || !existsSync(clip.source)) return;
      if (inVain && Date.now() - inVain.at < TRY_AGAIN_MS && fitsOutput(inVain.output, output())) return;
      start(clip.name, clip.source);
    },
    async clear() {
      store.setRelayBrb(null);
      failure = '';
      await endJob();
      await onChange();
      await cleanUp();
    },
    /** Where no clip fits. */
    async preparePlain() {
      await remember();
      await plain.prepare([output(), upright()]);
    },
    /** The clip in use, or "". */
    file: () => (isReady() ? saved()!.file : ''),

    /** What stands in for each feed. */
    protection(): Protection {
      const { sampleRate, channelCount } = output();
      const audio = { sampleRate, channelCount };
      const file = isReady() && !isStale() ? saved()!.file : plain.file(output());
      return { main: { file, audio }, vertical: { file: plain.file(upright()), audio } };
    },
    status(): BrbStatus {
      const clip = saved();
      return {
        name: clip?.name ?? '',
        at: clip?.at ?? 0,
        made: clip?.made ?? null,
        ready: isReady(),
        stale: isStale(),
        sourceKept: existsSync(clip?.source ?? ''),
        job: job
          ? { state: 'converting', progress: job.progress, name: job.name }
          : failure
            ? { state: 'error', error: t(failure), at: failedAt }
            : null,
        obsOutput: obsOutput(),
      };
    },
    stop() {
      plain.stop();
      return endJob();
    },
  };
}
export type BrbClip = ReturnType<typeof createBrbClip>;
