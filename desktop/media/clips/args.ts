import type { OutputFormat } from '#shared/relay/output.ts';

/** A still picture is shown for so long, then begins anew. */
export const IMAGE_SECONDS = 10;
export const BRB_SECONDS = 600;
const BRB_FLOOR_KBPS = 2500;
const CEILING_KBPS = 9000;
const SOUND_KBPS = 160;

/** How FFmpeg calls the loudspeakers of so many channels. */
const LAYOUTS = new Map([
  [1, 'mono'],
  [2, 'stereo'],
  [3, '2.1'],
  [4, 'quad'],
  [5, '4.1'],
  [6, '5.1'],
  [8, '7.1'],
]);

/** For a file from somebody else: it may be a list that would lead FFmpeg to other files, or out into the network. */
export const SAFE_INPUT_ARGS = [
  '-protocol_whitelist',
  'file,pipe',
  '-format_whitelist',
  'mov,mp4,matroska,webm,flv,avi,gif,image2,png_pipe,jpeg_pipe,webp_pipe,bmp_pipe,gif_pipe',
];

/** What is left of all that platforms take. */
export const pictureKbps = (mostKbps: number | null | undefined) =>
  (mostKbps ?? Number.POSITIVE_INFINITY) - SOUND_KBPS;

const framesOf = ({ fps }: OutputFormat) => Math.max(1, Math.round(fps || 30));

/** What the picture of a clip gets. */
export function clipKbps(target: OutputFormat, mostKbps?: number | null, floorKbps = BRB_FLOOR_KBPS) {
  const wished = (target.width * target.height * framesOf(target) * 0.08) / 1000;
  return Math.round(Math.min(CEILING_KBPS, pictureKbps(mostKbps), Math.max(floorKbps, wished)));
}

interface Conversion {
  input: string;
  output: string;
  target: OutputFormat;
  /** Of the input. Without it the clip is silent. */
  hasAudio: boolean;
  isImage?: boolean;
  inputArgs?: readonly string[];
  /** What is longer is cut. */
  maxSeconds?: number;
  floorKbps?: number;
  /** What platforms take; null when they don't mind. */
  mostKbps?: number | null;
}

/**
 * Fits a picture into that size whole and unstretched. Its pixels needn't be square: those of camcorders and old tapes are
 * wide.
 */
export const fitInto = ({ width, height }: OutputFormat, ground: string) =>
  [
    `scale='round(min(${width},${height}*dar))':'round(min(${height},${width}/dar))'`,
    'setsar=1',
    `pad=${width}:${height}:(ow-iw)/2:(oh-ih)/2:color=${ground}`,
  ].join(',');

/** The arguments that make any video or picture into an MP4 that can take a stream's place. */
export function convertArgs(conversion: Conversion): string[] {
  const { input, output, target, hasAudio, isImage = false, inputArgs = [] } = conversion;
  const { maxSeconds = BRB_SECONDS, floorKbps, mostKbps } = conversion;
  const { sampleRate, channelCount } = target;
  const fps = framesOf(target);
  const kbps = `${clipKbps(target, mostKbps, floorKbps)}k`;
  const sound = hasAudio && !isImage;
  const silence = `anullsrc=r=${sampleRate}:cl=${LAYOUTS.get(channelCount) ?? 'stereo'}`;

  return [
    ...['-hide_banner', '-y', '-nostats', '-progress', 'pipe:1'],
    // A broken picture would be read over and over, for ever.
    ...(isImage ? ['-xerror', '-loop', '1', '-t', String(IMAGE_SECONDS)] : []),
    ...[...inputArgs, '-i', input],
    ...(sound ? [] : ['-f', 'lavfi', '-i', silence]),
    ...['-map', '0:v:0', '-map', sound ? '0:a:0' : '1:a:0'],
    ...['-t', String(isImage ? IMAGE_SECONDS : maxSeconds)],
    ...['-vf', `${fitInto(target, 'black')},fps=${fps},format=yuv420p`],
    // Without a buffer, a quiet part would let a busy one have all that it has saved.
    ...['-c:v', 'libopenh264', '-b:v', kbps, '-maxrate', kbps, '-bufsize', kbps, '-g', String(2 * fps)],
    // One time base for all: a playlist is read in that of its first file.
    ...['-video_track_timescale', '90000'],
    ...['-c:a', 'aac', '-b:a', `${SOUND_KBPS}k`, '-ar', String(sampleRate), '-ac', String(channelCount)],
    ...(sound ? [] : ['-shortest']),
    ...['-movflags', '+faststart', '-f', 'mp4', output],
  ];
}
