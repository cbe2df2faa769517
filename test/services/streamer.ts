import { type ChildProcess, execFileSync, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';

const RETRY_MS = 500;

/** The programs in `tools/other` are scripts that call the system's FFmpeg. */
export const canStream = process.platform === 'linux' && spawnSync('ffmpeg', ['-version']).status === 0;

/** The one that the app runs from source. */
export const FFMPEG = join(import.meta.dirname, '..', '..', 'tools', 'other', 'ffmpeg');

/** A picture that costs the machine little, as all players take it. */
export const H264 = ['-c:v', 'libx264', '-preset', 'ultrafast', '-pix_fmt', 'yuv420p'];

interface Options {
  sampleRate?: number;
  /** Without it, there is a picture alone. */
  sound?: boolean;
  size?: string;
}

/** A flash and a beep at the same moment of each second: whoever records it sees whether they stay together. */
const beatingPicture = (size: string) =>
  `testsrc2=s=${size}:r=30,drawbox=color=white:t=fill:enable='lt(mod(t,1),0.2)'`;
const beatingSound = (rate: number) => `sine=r=${rate},volume=0:enable='gte(mod(t,1),0.2)'`;

/**
 * FFmpeg in the place of OBS: streams a test picture, and tries again when the line breaks or it is turned away.
 * `stop` is like a crash: nothing is said before.
 */
export function startStreaming(
  address: string,
  { sampleRate = 48_000, sound = true, size = '320x180' }: Options = {},
) {
  const args = [
    ...['-hide_banner', '-nostdin', '-loglevel', 'error', '-re', '-f', 'lavfi', '-i', beatingPicture(size)],
    ...(sound ? ['-f', 'lavfi', '-i', beatingSound(sampleRate), '-ac', '2', '-c:a', 'aac'] : []),
    ...[...H264, '-tune', 'zerolatency', '-g', '30'],
    ...['-f', 'flv', address],
  ];
  let child: ChildProcess;
  let retry: NodeJS.Timeout | undefined;
  let stopped = false;

  function start() {
    child = spawn('ffmpeg', args, { stdio: 'ignore' });
    child.once('exit', () => {
      if (!stopped) retry = setTimeout(start, RETRY_MS);
    });
  }
  start();

  return {
    async stop() {
      stopped = true;
      clearTimeout(retry);
      if (child.exitCode !== null || child.signalCode !== null) return;
      child.kill('SIGKILL');
      await once(child, 'exit');
    },
  };
}
export type Streaming = ReturnType<typeof startStreaming>;

/** A recording of such a picture, as the app makes its videos ready. */
export function makeVideo(file: string, seconds: number) {
  const sources = ['-f', 'lavfi', '-i', beatingPicture('320x180'), '-f', 'lavfi', '-i', beatingSound(48_000)];
  const codecs = [...H264, '-g', '60', '-c:a', 'aac'];
  execFileSync('ffmpeg', ['-v', 'error', ...sources, '-t', String(seconds), ...codecs, file]);
}
