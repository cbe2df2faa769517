import { msg } from '#shared/msg.ts';
import { type Ffmpeg, runFfmpeg } from '../../../media/clips/index.ts';
import { measure, parseStream } from './measure.ts';

export const SECONDS = 10;
const PATIENCE_MS = 15_000;

/** Of the many lines that it writes for each picture. */
const TELLS = /Packet: |[Ss]tream #|max_frame_(?:width|height)_minus_1|^ +(?:keyframe|dts|size)=/;
/** Spells every packet out, byte by byte where a quiet picture is padded to its bitrate. */
const TRACE = ['-bsf:v', 'trace_headers'];
const SIZE_SECONDS = 1;

async function read(tools: Ffmpeg, input: readonly string[], seconds: number, how: readonly string[] = []) {
  const args = [
    ...['-hide_banner', '-nostats', '-loglevel', 'info', '-dump'],
    ...[...input, '-t', String(seconds), '-map', '0:v:0', '-c', 'copy'],
    ...[...how, '-f', 'null', '-'],
  ];
  const lines: string[] = [];
  // One that hangs is ended, and judged by what it had read.
  const late = AbortSignal.timeout(seconds * 1000 + PATIENCE_MS);
  await runFfmpeg(tools, args, {
    signal: late,
    isLive: true,
    onErrorLine: line => void (TELLS.test(line) && lines.push(line)),
  }).catch(error => {
    if (!late.aborted) throw error;
  });
  return parseStream(lines);
}

/** Reads a few seconds of a stream as any viewer would; `input` is how FFmpeg gets it. Fails with a sentence when none comes. */
export async function probe(tools: Ffmpeg, input: readonly string[], seconds = SECONDS) {
  const parsed = await read(tools, input, seconds);
  if (!parsed.video || parsed.packets.length < 2)
    throw new Error(msg('No video came through while checking.'));
  // Its packets alone know its size.
  if (parsed.video.codec === 'av1') parsed.video = (await read(tools, input, SIZE_SECONDS, TRACE)).video;
  return measure(parsed);
}
