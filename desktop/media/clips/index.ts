import { msg } from '#shared/msg.ts';
import type { OutputFormat } from '#shared/relay/output.ts';
import { BRB_SECONDS, convertArgs, IMAGE_SECONDS } from './args.ts';
import { type Ffmpeg, progressReader, runFfmpeg } from './run.ts';

export { clipKbps, convertArgs, fitInto, pictureKbps, SAFE_INPUT_ARGS } from './args.ts';
export { type Ffmpeg, progressReader, runFfmpeg } from './run.ts';

const IMAGE = /\.(?:png|jpe?g|webp|bmp)$/i;
/** What is over sooner is a still picture too, such as most GIFs of one. */
const SHORTEST_VIDEO_S = 1;
/** A file's title may hold the same words, never at the beginning of a line. */
const DURATION = /^ *Duration: (\d+):(\d+):(\d+(?:\.\d+)?)/m;

/** Somebody's "video" may be a list that shows other files of this PC on stream. */
export const isPlaylist = (said: string) => /^Input #0, (?:concat|hls|dash|imf)\b/m.test(said);

/** What FFmpeg says of a file when it is asked for nothing else. */
export function parseProbe(said: string) {
  const [, hours, minutes, seconds] = DURATION.exec(said)?.map(Number) ?? [0, 0, 0, 0];
  return {
    // The cover of a song is no picture to show.
    hasVideo: /^ *Stream #\d+:\d+.*: Video:(?!.*\(attached pic\))/m.test(said),
    hasAudio: /^ *Stream #\d+:\d+.*: Audio:/m.test(said),
    /** 0 where it isn't known. */
    seconds: hours! * 3600 + minutes! * 60 + seconds!,
  };
}

interface Conversion {
  input: string;
  output: string;
  target: OutputFormat;
  mostKbps?: number | null;
  signal?: AbortSignal;
  /** From 0 to 1. */
  onProgress(done: number): void;
}

/**
 * Makes a video or a picture into a clip that can take a stream's place. Fails with a sentence that whoever shows it
 * translates; its `cause` is FFmpeg's own.
 */
export async function makeClip(tools: Ffmpeg, conversion: Conversion) {
  const { input, output, target, mostKbps, signal, onProgress } = conversion;
  const isImage = IMAGE.test(input);
  // It fails, since no output is named: that is how a file is described.
  const { said } = await runFfmpeg(tools, ['-hide_banner', '-i', input], { signal, keep: 1_000_000 });
  const { hasVideo, hasAudio, seconds } = parseProbe(said);
  if (!hasVideo || isPlaylist(said)) {
    throw new Error(msg('That file has no picture in it. Pick a video or an image.'), {
      cause: lastLine(said),
    });
  }
  const isStill = !isImage && seconds > 0 && seconds < SHORTEST_VIDEO_S;
  const length = isImage || isStill ? IMAGE_SECONDS : Math.min(seconds || BRB_SECONDS, BRB_SECONDS);
  const repeated = isStill && { inputArgs: ['-stream_loop', '-1'], maxSeconds: IMAGE_SECONDS };
  const args = convertArgs({ input, output, target, mostKbps, hasAudio, isImage, ...repeated });
  const end = await runFfmpeg(tools, args, {
    signal,
    onLine: progressReader(length, onProgress),
  });
  if (/no space left/i.test(end.said)) throw new Error('no space left on device');
  if (end.code !== 0) {
    throw new Error(
      msg("This file couldn't be read. Save it again as an MP4 (or a PNG for a picture) and add it again."),
      { cause: lastLine(end.said) },
    );
  }
}

const lastLine = (said: string) => said.trim().split('\n').at(-1);
