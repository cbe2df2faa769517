import { type Ffmpeg, runFfmpeg } from '../../../media/clips/index.ts';

/**
 * Where playing can begin at or before this second. A player would begin there anyway, and what it plays too much would
 * lie over the end of the video before.
 */
export async function keyPictureBefore(tools: Ffmpeg, file: string, second: number): Promise<number> {
  let at = Number.NaN;
  await runFfmpeg(
    tools,
    [
      ...['-hide_banner', '-nostats', '-noaccurate_seek', '-skip_frame', 'nokey', '-copyts'],
      ...['-ss', String(second), '-i', file, '-map', '0:v:0', '-an'],
      ...['-vf', 'showinfo', '-frames:v', '1', '-f', 'null', '-'],
    ],
    {
      onErrorLine(line) {
        const time = /pts_time:(\d+(?:\.\d+)?)/.exec(line)?.[1];
        if (Number.isNaN(at) && time) at = Number(time);
      },
    },
  );
  // The list has three decimals: a moment too early would mean the key picture before.
  return at <= second ? Math.ceil(at * 1000) / 1000 : second;
}
