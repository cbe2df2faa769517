import { existsSync } from 'node:fs';
import { mkdir, readdir, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { OutputFormat } from '#shared/relay/output.ts';
import { guard } from '../../../lib/guard.ts';
import { convertArgs, type Ffmpeg, runFfmpeg } from '../../../media/clips/index.ts';

const SECONDS = 4;
const COLOUR = '0x14112a';

interface Deps {
  tools: Ffmpeg;
  /** Holds nothing else. */
  folder: string;
  /** The clips that the media server plays. */
  playing: () => string[];
}

/**
 * The plain screen that viewers see where the streamer has picked no clip. The media server's own would tell them that
 * the stream is offline, in another size.
 */
export function createPlainClips({ tools, folder, playing }: Deps) {
  const ending = new AbortController();
  /** What couldn't be made just now couldn't be made a moment later. */
  const inVain = new Set<string>();

  const pathFor = ({ width, height, fps, sampleRate, channelCount }: OutputFormat) =>
    join(folder, `${width}x${height}-${Math.round(fps)}-${sampleRate}-${channelCount}.mp4`);

  async function make(output: OutputFormat) {
    const path = pathFor(output);
    if (existsSync(path) || inVain.has(path)) return;
    const input = `color=c=${COLOUR}:s=${output.width}x${output.height}:r=${Math.round(output.fps)}`;
    const half = `${path}.new`;
    const picture = { input, inputArgs: ['-f', 'lavfi'], hasAudio: false, maxSeconds: SECONDS };
    const { code, said } = await runFfmpeg(tools, convertArgs({ ...picture, output: half, target: output }), {
      signal: ending.signal,
    });
    if (code === 0) return rename(half, path);
    inVain.add(path);
    console.warn("[relay] the plain screen couldn't be made:", said.trim().split('\n').at(-1));
  }

  return {
    /** "" where there is none: then the media server shows its own. */
    file: (output: OutputFormat) => (existsSync(pathFor(output)) ? pathFor(output) : ''),
    /** Those for these streams, and no others. */
    async prepare(outputs: readonly OutputFormat[]) {
      await guard('relay', 'making the plain screen', async () => {
        await mkdir(folder, { recursive: true });
        await Promise.all(outputs.map(make)).catch(error => {
          if (!ending.signal.aborted) throw error;
        });
        const needed = new Set([...outputs.map(pathFor), ...playing()]);
        const all = (await readdir(folder)).map(name => join(folder, name));
        await Promise.all(all.filter(path => !needed.has(path)).map(path => rm(path).catch(() => {})));
      });
    },
    stop: () => ending.abort(),
  };
}
