/*
 * Turns one video or sound file into an MP4 and reports its length and the reasons for converting
 * it. The input is probed first, and what the probe finds decides the path: a picture that fits
 * the target is copied, another is converted, and a file with sound only becomes a video around
 * its cover or a plain ground. The FFmpeg runs follow one another and share one abort signal, so a
 * time limit covers them together. The finished output is probed again for the length that is
 * returned.
 */
import { rm } from 'node:fs/promises';
import { clockTime } from '#shared/clockTime.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { isAbove } from '#shared/relay/ceilings.ts';
import type { OutputFormat } from '#shared/relay/output.ts';
import {
  convertArgs,
  type Ffmpeg,
  isPlaylist,
  progressReader,
  runFfmpeg,
} from '../../../media/clips/index.ts';
import { audioArgs, coverArgs, keyframeArgs, needsConvert, remuxArgs, SAFE_MEDIA_ARGS } from './args.ts';
import { createBusiest, packetArgs } from './busiest.ts';
import { longestGap, type MediaInfo, parseInfo } from './probe.ts';

/** Six hours. */
const MOST_SECONDS = 21_600;
/**
 * Goes to convertArgs for files with a picture; songs get their own lower floor in audioArgs.
 */
const FLOOR_KBPS = 3500;

const DAMAGED =
  /invalid data|moov atom|error while decoding|corrupt|truncated|unsupported|not supported|does not contain any stream|could not find codec|invalid argument/i;
const DISK_FULL = /no space left/i;

interface Job {
  input: string;
  /** An MP4. */
  output: string;
  target: OutputFormat;
  /** What the platforms take; null when they don't mind. */
  mostKbps?: number | null;
  /** It came from somebody else. */
  isForeign?: boolean;
  signal?: AbortSignal;
  /** For all of it; without a limit it takes as long as it takes. */
  timeoutMs?: number;
  maxSeconds?: number;
  /** From 0 to 1. */
  onProgress?(done: number): void;
  t: Translate;
}

export interface Prepared {
  seconds: number;
  /** Why it couldn't stay as it was, for the log; empty when it could. */
  why: string[];
  isSong: boolean;
}

/** A refusal is a sentence for the streamer; its `cause` is FFmpeg's own last line. */
function failure(said: string, format: 'MP4' | 'MP3', t: Translate) {
  // The order matters: a full disk is tested first, so that a line matching DAMAGED in the same
  // output doesn't blame the file.
  const sentence = DISK_FULL.test(said)
    ? t('Your PC is out of disk space. Free some up, then try again.')
    : DAMAGED.test(said)
      ? t(
          "This file looks damaged or uses a format we can't read. Save it again as an {format} and upload that.",
          { format },
        )
      : t('Something went wrong while getting this ready. Save it again as an {format} and upload that.', {
          format,
        });
  return new Error(sentence, { cause: said.trim().split('\n').at(-1) });
}

const REFUSALS = {
  MP4: {
    unreadable: msg("That video's length couldn't be read. Try saving it again as an MP4."),
    tooLong: msg('That video is {length} long. The most is {max}.'),
  },
  MP3: {
    unreadable: msg("That file's length couldn't be read. Try saving it again as an MP3."),
    tooLong: msg('That file is {length} long. The most is {max}.'),
  },
};

function checkLength(seconds: number, max: number, format: 'MP4' | 'MP3', t: Translate) {
  const { unreadable, tooLong } = REFUSALS[format];
  if (seconds <= 0) throw new Error(t(unreadable));
  // One second of grace: with a maximum of 21600, a file of 21600.5 seconds passes and one of
  // 21602 is refused. What make returns is still capped at the maximum.
  if (seconds > max + 1)
    throw new Error(t(tooLong, { length: clockTime(seconds * 1000), max: clockTime(max * 1000) }));
}

/**
 * Makes a file ready to be streamed as it is: copied where it fits already, converted where it doesn't. What a failed
 * run leaves of the output is the caller's to remove.
 */
export async function prepare(tools: Ffmpeg, { signal, timeoutMs, ...job }: Job): Promise<Prepared> {
  // The clock starts here and runs on through probing, checking and converting. Undefined or 0
  // means no limit.
  const limit = timeoutMs ? AbortSignal.timeout(timeoutMs) : undefined;
  // May be empty; AbortSignal.any then gives a signal that never aborts.
  const signals = [signal, limit].filter(one => one !== undefined);
  try {
    return await make(tools, { ...job, signal: AbortSignal.any(signals) });
  } catch (error) {
    // The caller's own signal is asked first, so a stop is told as a stop even if the time has run
    // out as well.
    if (signal?.aborted) throw new Error(job.t('Getting the video ready was stopped.'), { cause: error });
    if (!limit?.aborted) throw error;
    throw new Error(job.t('Getting the video ready took too long. Try a shorter or smaller file.'));
  }
}

async function make(tools: Ffmpeg, job: Job): Promise<Prepared> {
  const { input, output, target, mostKbps = null, isForeign, signal, onProgress, t } = job;
  const { maxSeconds = MOST_SECONDS } = job;
  const inputArgs = isForeign ? SAFE_MEDIA_ARGS : [];
  const files = { input, output, inputArgs };

  // Without an output FFmpeg exits with an error even for a good file, so the exit code is not
  // looked at, only what it said.
  const { said } = await runFfmpeg(tools, ['-hide_banner', ...inputArgs, '-i', input], {
    signal,
    keep: 1_000_000,
  });
  const info = parseInfo(said);
  const { seconds, picture, sound } = info;
  if ((!picture && !sound) || isPlaylist(said)) {
    throw new Error(t('That file has no picture or sound in it. Pick a video or a sound file.'));
  }
  const format = picture ? 'MP4' : 'MP3';
  checkLength(seconds, maxSeconds, format, t);

  async function run(args: readonly string[]) {
    const onLine = progressReader(seconds, done => onProgress?.(done));
    const end = await runFfmpeg(tools, args, { signal, onLine });
    if (end.code !== 0) throw failure(end.said, format, t);
    onProgress?.(1);
  }

  let why = ['sound only'];
  if (picture) {
    why = await reasonsToConvert(info);
    const hasAudio = sound !== null;
    const conversion = { ...files, target, mostKbps, hasAudio, maxSeconds, floorKbps: FLOOR_KBPS };
    // No reasons means that the streams are copied unchanged into a new MP4.
    await run(why.length > 0 ? convertArgs(conversion) : remuxArgs(files));
  } else {
    const cover = info.hasCover ? await takeCover() : '';
    try {
      await run(audioArgs({ ...files, target, mostKbps, cover, maxSeconds }));
    } finally {
      if (cover) await rm(cover, { force: true }).catch(() => {});
    }
  }
  // A damaged file tells the length that it once had.
  const made = parseInfo((await runFfmpeg(tools, ['-hide_banner', '-i', output], { signal })).said);
  // A length of 0 from the output falls back to that of the input.
  return { seconds: Math.min(made.seconds || seconds, maxSeconds), why, isSong: !picture };

  /** It is read through only when everything else fits. */
  async function reasonsToConvert(info: MediaInfo) {
    // Without a measured gap the default is infinite, so the keyframe rule always fails here and
    // one reason is the least there can be. A second one means a real mismatch, and reading the
    // whole file is spared.
    const reasons = needsConvert(info, target);
    if (reasons.length > 1) return reasons;
    const times: number[] = [];
    await runFfmpeg(tools, keyframeArgs(files), {
      signal,
      onErrorLine(line) {
        const time = Number(/pts_time:(-?\d+(?:\.\d+)?)/.exec(line)?.[1]);
        if (Number.isFinite(time)) times.push(time);
      },
    }).catch(error => {
      // Other failures are dropped, and the gap is judged by the times heard so far. An abort, by
      // the caller or the time limit, must go on up.
      if (signal?.aborted) throw error;
    });
    const others = needsConvert(info, target, longestGap(times, seconds));
    if (others.length > 0 || mostKbps === null) return others;
    const kbps = await busiestKbps(info);
    return isAbove(kbps, mostKbps) ? [`${kbps} kbps, not ${mostKbps}`] : [];
  }

  async function busiestKbps(info: MediaInfo) {
    const busiest = createBusiest(maxSeconds);
    // Unlike the keyframe run, a rejection here isn't caught and ends the whole preparation.
    await runFfmpeg(tools, packetArgs(files), { signal, onLine: busiest.hear });
    return busiest.kbps() || info.kbps;
  }

  async function takeCover() {
    const cover = `${output}.cover.png`;
    const end = await runFfmpeg(tools, coverArgs({ ...files, output: cover }), { signal });
    // A cover that can't be read is no failure: the empty string makes audioArgs draw the plain
    // ground instead.
    return end.code === 0 ? cover : '';
  }
}
