/*
 * Has FFmpeg make a short FLV recording and then replays it without end. The recording is made
 * once, in a call that blocks until FFmpeg is done, and comes back as parsed messages. Replaying
 * walks that list against a clock and adds the length of one round per repetition, so times keep
 * rising where the list starts again.
 */
import { execFileSync } from 'node:child_process';
import { KIND, type Message } from '../rtmp/chunks.ts';
import { messagesIn } from '../rtmp/flv.ts';
import type { Sound } from './tracks.ts';

const LONGEST_S = 60;
const SEND_EVERY_MS = 15;
const MOST_BYTES = 2 ** 30;

const PICTURE = ['-f', 'lavfi', '-i', 'color=c=0x202040:s=640x360:r=30', '-t', '2'];
const ENCODED = [
  ...['-c:v', 'libx264', '-preset', 'ultrafast', '-tune', 'zerolatency', '-g', '30', '-pix_fmt', 'yuv420p'],
  ...['-c:a', 'aac'],
];

/** What MediaMTX shows while nobody publishes: a clip, or its own picture with silence. */
export function loadStandIn({ file, sound }: { file: string; sound: Sound }) {
  const { sampleRate, channelCount } = sound;
  const silence = `anullsrc=r=${sampleRate}:cl=${channelCount === 1 ? 'mono' : 'stereo'}`;
  const args = file
    ? ['-i', file, '-t', String(LONGEST_S), '-c', 'copy']
    : ['-f', 'lavfi', '-i', silence, ...PICTURE, ...ENCODED];
  // The whole output comes back as one buffer, and Node's default limit of 1 MiB would end FFmpeg
  // early with an error.
  const options = { maxBuffer: MOST_BYTES };
  return messagesIn(execFileSync('ffmpeg', ['-v', 'error', ...args, '-f', 'flv', 'pipe:1'], options));
}

/** Over and over, at the speed of a clock. Answers its end. */
export function playOver(messages: readonly Message[], onMessage: (message: Message) => void) {
  const pictures = messages.filter(({ type }) => type === KIND.video).map(({ time }) => time);
  // The last picture is taken to last as long as the one before it: pictures at 0, 33 and 67 ms
  // give 2 * 67 - 33 = 101 ms. This needs at least two video messages.
  const length = 2 * pictures.at(-1)! - pictures.at(-2)!;
  // The sound may go on for longer than the picture.
  const played = messages.filter(({ time }) => time < length);
  const startedAt = performance.now();
  let [next, round] = [0, 0];
  function play() {
    // One tick sends whatever is due by now, so a late timer catches up at once instead of falling
    // behind.
    for (;;) {
      const message = played[next]!;
      const time = message.time + round * length;
      if (time > performance.now() - startedAt) return;
      onMessage({ ...message, time });
      next = (next + 1) % played.length;
      if (next === 0) round++;
    }
  }
  const timer = setInterval(play, SEND_EVERY_MS);
  play();
  return () => clearInterval(timer);
}
