/** What viewers got, read from what a platform recorded. All times are in seconds. */
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { isAnnounced } from './mediaMtx/tracks.ts';
import { KIND } from './rtmp/chunks.ts';
import { messagesIn } from './rtmp/flv.ts';

const MOST_BYTES = 2 ** 28;
const BRIGHT = 200;
const LIGHT = 'scale=64:36,signalstats,metadata=print:key=lavfi.signalstats.YAVG:file=-';
const SILENCE = 'silencedetect=n=-40dB:d=0.3';

/** When the picture flashes, as those of the test streams do with each beep. */
function flashesIn(said: string) {
  const flashes: number[] = [];
  let wasBright = false;
  for (const [, time, light] of said.matchAll(/pts_time:([\d.]+)\s+lavfi\.signalstats\.YAVG=([\d.]+)/g)) {
    const isBright = Number(light) > BRIGHT;
    if (isBright && !wasBright) flashes.push(Number(time));
    wasBright = isBright;
  }
  return flashes;
}

export function watch(file: string) {
  const messages = messagesIn(readFileSync(file));
  const longestGap = (kind: number) => {
    const times = messages.filter(({ type }) => type === kind).map(({ time }) => time / 1000);
    return Math.max(...times.slice(1).map((time, at) => time - times[at]!));
  };
  const args = ['-v', 'info', '-nostats', '-i', file, '-vf', LIGHT, '-af', SILENCE, '-f', 'null', '-'];
  const { stdout, stderr } = spawnSync('ffmpeg', args, { encoding: 'utf8', maxBuffer: MOST_BYTES });
  const flashes = flashesIn(stdout);
  const beeps = [...stderr.matchAll(/silence_end: ([\d.]+)/g)].map(([, time]) => Number(time));
  return {
    longestStill: longestGap(KIND.video),
    longestSilence: longestGap(KIND.audio),
    flashes: flashes.length,
    /** Between a flash and its beep. */
    furthestApart: Math.max(
      ...flashes.slice(1).map(flash => Math.min(...beeps.map(beep => Math.abs(beep - flash)))),
    ),
    /** Whoever comes later is shown the picture by what was announced last. */
    isAnnounced: isAnnounced(messages),
    complaints: stderr.split('\n').filter(line => /^\[(?:h264|aac|flv) /.test(line)),
  };
}
