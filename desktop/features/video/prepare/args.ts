import type { OutputFormat } from '#shared/relay/output.ts';
import { fitInto, pictureKbps, SAFE_INPUT_ARGS } from '../../../media/clips/index.ts';
import type { MediaInfo } from './probe.ts';

/** Platforms want a key picture every two to four seconds. */
const MOST_KEYFRAME_GAP_S = 4;
/** Of a song, whose picture hardly moves. */
const FLOOR_KBPS = 1500;
const CEILING_KBPS = 6000;
/** The app's own ground, behind and around a cover. */
const GROUND = '0x15112e';
const WAVE = '#c4b5fd';
/** One time base for all: a playlist is read in that of its first file. */
const TIME_BASE = ['-video_track_timescale', '90000'];
const PROGRESS = ['-hide_banner', '-y', '-nostats', '-progress', 'pipe:1'];

/** For a file from elsewhere: no list that would lead FFmpeg to other files, or out into the network. */
export const SAFE_MEDIA_ARGS = SAFE_INPUT_ARGS.with(-1, `${SAFE_INPUT_ARGS.at(-1)},mp3,wav,flac,ogg,aac`);

const known = (value: number) => value || '?';

/** Why a file can't be streamed as it is, in words for the log; nothing when it can. */
export function needsConvert(
  { picture, sound }: MediaInfo,
  target: OutputFormat,
  keyframeGap = Number.POSITIVE_INFINITY,
): string[] {
  if (!picture) return ['no picture'];
  const rules: [boolean, string][] = [
    [picture.codec === 'h264', `video is ${picture.codec}, not H.264`],
    [picture.yuv420p, 'unusual colour format'],
    [!picture.rotated, 'the picture is turned'],
    [
      picture.width === target.width && picture.height === target.height,
      `size ${picture.width}x${picture.height}, not ${target.width}x${target.height}`,
    ],
    [Math.abs(picture.fps - target.fps) <= 0.05 + 1e-9, `${known(picture.fps)} fps, not ${target.fps}`],
  ];
  if (sound) {
    rules.push(
      [sound.codec === 'aac', `sound is ${sound.codec}, not AAC`],
      [
        sound.sampleRate === target.sampleRate,
        `${known(sound.sampleRate)} Hz sound, not ${target.sampleRate}`,
      ],
      [
        sound.channelCount === target.channelCount,
        `${known(sound.channelCount)} sound channels, not ${target.channelCount}`,
      ],
    );
  } else rules.push([false, 'no sound']);
  rules.push([keyframeGap <= MOST_KEYFRAME_GAP_S, 'keyframes too far apart']);
  return rules.filter(([holds]) => !holds).map(([, reason]) => reason);
}

interface Files {
  input: string;
  output: string;
  /** Before the input. */
  inputArgs: readonly string[];
}

/** Without the half picture that a damaged file may end with: FFmpeg would end the whole playlist there. */
export const remuxArgs = ({ input, output, inputArgs }: Files) => [
  ...[...PROGRESS, '-fflags', '+discardcorrupt', ...inputArgs],
  ...['-i', input, '-map', '0:v:0', '-map', '0:a:0', '-c', 'copy'],
  ...[...TIME_BASE, '-movflags', '+faststart', '-f', 'mp4', output],
];

/** Only key pictures are decoded, which is quick; each one is told with its time. */
export const keyframeArgs = ({ input, inputArgs }: Omit<Files, 'output'>) => [
  ...['-hide_banner', '-nostats', '-skip_frame', 'nokey', ...inputArgs, '-i', input],
  ...['-map', '0:v:0', '-an', '-vf', 'showinfo', '-f', 'null', '-'],
];

export const coverArgs = ({ input, output, inputArgs }: Files) => [
  ...['-hide_banner', '-y', '-nostats', ...inputArgs, '-i', input],
  ...['-map', '0:v:0', '-frames:v', '1', '-c:v', 'png', '-f', 'image2', output],
];

interface Song extends Files {
  target: OutputFormat;
  mostKbps: number | null;
  /** Its picture, or "". */
  cover: string;
  maxSeconds: number;
}

/** A song becomes its cover, or the app's ground, with a wave that moves to it. */
export function audioArgs({ input, output, inputArgs, target, mostKbps, cover, maxSeconds }: Song) {
  const { width, height, sampleRate, channelCount } = target;
  const fps = Math.max(1, Math.round(target.fps || 30));
  const wished = (width * height * fps * 0.04) / 1000;
  const kbps = `${Math.round(Math.min(CEILING_KBPS, pictureKbps(mostKbps), Math.max(FLOOR_KBPS, wished)))}k`;
  const waveHeight = 2 * Math.round(height * 0.09);
  const graph = [
    `[0:v]${cover ? `${fitInto(target, GROUND)},` : ''}fps=${fps}[bg]`,
    `[1:a:0]aformat=channel_layouts=mono,showwaves=s=${width}x${waveHeight}:mode=cline:scale=sqrt:draw=full:rate=${fps}:colors=${WAVE},format=rgba[w]`,
    `[bg][w]overlay=0:${2 * Math.round(height * 0.37)}:shortest=1,format=yuv420p[v]`,
  ];
  return [
    ...PROGRESS,
    ...(cover
      ? ['-loop', '1', '-framerate', String(fps), '-i', cover]
      : ['-f', 'lavfi', '-i', `color=c=${GROUND}:s=${width}x${height}:r=${fps}`]),
    ...[...inputArgs, '-i', input, '-filter_complex', graph.join(';')],
    ...['-map', '[v]', '-map', '1:a:0', '-t', String(maxSeconds), '-shortest'],
    ...['-c:v', 'libopenh264', '-b:v', kbps, '-maxrate', kbps, '-bufsize', kbps],
    ...['-g', String(2 * fps), ...TIME_BASE],
    ...['-c:a', 'aac', '-b:a', '192k', '-ar', String(sampleRate), '-ac', String(channelCount)],
    ...['-movflags', '+faststart', '-f', 'mp4', output],
  ];
}
