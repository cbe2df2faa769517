/*
 * Keeps the newest JPEG of a stream in memory, made by an FFmpeg that runs only while `get()`
 * keeps being called. Each call puts off the idle stop, starts FFmpeg if none runs and answers at
 * once, so the first ones give null. `child` is the process that counts: handlers of an earlier
 * one compare themselves with it and leave the state alone.
 */
import type { ChildProcess } from 'node:child_process';
import { messageOf } from '../../../lib/messageOf.ts';
import type { Launcher } from '../../../lib/processes.ts';

const IDLE_MS = 10_000;
/**
 * At one picture every two seconds, about four in a row may be missing.
 */
const STALE_MS = 8000;
const RETRY_MS = 3000;
const MOST_BYTES = 2 * 1024 * 1024;

const START = Buffer.from([0xff, 0xd8]);
const END = Buffer.from([0xff, 0xd9]);

/** Cuts pictures out of a stream of them. Answers the last whole one, and what has only begun. */
export function splitJpegs(bytes: Buffer) {
  let picture: Buffer | null = null;
  let at = 0;
  for (;;) {
    const start = bytes.indexOf(START, at);
    // The first half of a start may be all that has come.
    if (start < 0) return { picture, rest: bytes.at(-1) === 0xff ? bytes.subarray(-1) : Buffer.alloc(0) };
    const end = bytes.indexOf(END, start + 2);
    if (end < 0) return { picture, rest: bytes.subarray(start) };
    // For FF D8 01 FF D9 FF the picture is the first five bytes, the search goes on at 5, and the
    // last FF is kept as the rest.
    at = end + 2;
    // A copy, so that a small picture doesn't hold on to the whole chunk.
    picture = Buffer.from(bytes.subarray(start, at));
  }
}

const args = (input: readonly string[]) => [
  ...['-hide_banner', '-nostdin', '-nostats', '-loglevel', 'error'],
  // Keyframes alone cost next to nothing.
  ...['-skip_frame', 'nokey', ...input, '-map', '0:v:0', '-an', '-sn', '-dn'],
  ...['-vf', 'fps=1/2,scale=320:-2', '-c:v', 'mjpeg', '-q:v', '6', '-f', 'image2pipe', 'pipe:1'],
];

interface Deps {
  name: string;
  launcher: Pick<Launcher, 'launch' | 'stop'>;
  ffmpeg: () => string;
  /** How FFmpeg gets the stream. */
  input: () => readonly string[];
}

/** Small pictures of a stream, for as long as somebody looks at them. */
export function createGrabber({ name, launcher, ffmpeg, input }: Deps) {
  let child: ChildProcess | null = null;
  let idle: NodeJS.Timeout | undefined;
  let picture: Buffer | null = null;
  let [takenAt, failedAt] = [0, Number.NEGATIVE_INFINITY];

  function start() {
    const own = launcher.launch(ffmpeg(), args(input()), {
      name: 'still',
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    child = own;
    let rest: Buffer = Buffer.alloc(0);
    let said = '';
    own.stdout?.on('data', (bytes: Buffer) => {
      const split = splitJpegs(Buffer.concat([rest, bytes]));
      // A picture that never ends is dropped here, and cutting resumes at the next start marker.
      rest = split.rest.length > MOST_BYTES ? Buffer.alloc(0) : split.rest;
      if (!split.picture || child !== own) return;
      picture = split.picture;
      takenAt = performance.now();
    });
    own.stderr?.on('data', (text: Buffer) => {
      said = (said + text).slice(-400);
    });
    const ended = () => {
      // After `stop()`, or when "close" follows "error", this process no longer counts, so no
      // failure is noted.
      if (child !== own) return;
      child = null;
      failedAt = performance.now();
      console.warn(`[still] ${name}: FFmpeg ended:`, said.trim().split('\n').at(-1));
    };
    own.once('close', ended).once('error', ended);
  }

  function stop() {
    clearTimeout(idle);
    picture = null;
    const old = child;
    // Cleared before the process ends, so its end isn't taken for a failure that would delay the
    // next start.
    child = null;
    return old ? launcher.stop(old) : Promise.resolve();
  }

  return {
    /** The newest picture, or null. */
    get() {
      clearTimeout(idle);
      idle = setTimeout(stop, IDLE_MS);
      if (!child && performance.now() - failedAt >= RETRY_MS) {
        try {
          start();
        } catch (error) {
          // A failed launch waits out RETRY_MS too, or every call would try again.
          failedAt = performance.now();
          console.warn(`[still] ${name}: FFmpeg didn't start:`, messageOf(error));
        }
      }
      return picture && performance.now() - takenAt <= STALE_MS ? picture : null;
    },
    stop,
  };
}
export type Grabber = ReturnType<typeof createGrabber>;
