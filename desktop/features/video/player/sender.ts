import { Writable } from 'node:stream';
import { finished } from 'node:stream/promises';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { RunningProgram } from '../../../lib/programs.ts';
import type { Ffmpeg } from '../../../media/clips/index.ts';
import { sendArgs } from './playlist.ts';

/** Pictures are sent before they are shown, and no time lies before 0. */
const LEAD_S = 1;
/** What a file of FLV begins with. Everything behind it can follow on another one's end. */
const FILE_HEADER = 13;

interface Deps {
  tools: Ffmpeg;
  /** Where it streams to. */
  url: () => string;
  t: Translate;
  /** The stream is lost: somebody took the way, or the media server is gone. */
  onLost(why: string): void;
}

/**
 * The one stream into the relay. All that plays is written into it, so that to the platforms a skip or a new order is no
 * gap: they would hang up.
 */
export function createSender({ tools, url, t, onLost }: Deps) {
  let program: RunningProgram | null = null;
  let openedAt = 0;
  let isFresh = false;
  let written: Promise<unknown> = Promise.resolve();

  function open() {
    openedAt = performance.now();
    isFresh = true;
    written = Promise.resolve();
    let said = '';
    program = tools.programs.run(tools.ffmpeg(), sendArgs(url()), {
      name: 'video',
      farewell: '',
      onErrorLine(line) {
        said = line.trim() || said;
      },
      onEnd({ code, failure }) {
        program = null;
        onLost(
          failure
            ? t('FFmpeg failed: {error}', { error: failure })
            : said || t('FFmpeg stopped ({code}).', { code: String(code) }),
        );
      },
    });
    return program;
  }

  return {
    isOpen: () => program !== null,

    /** Where one more piece of FLV is written to, and at which second of the stream it begins. */
    next() {
      const { input } = program ?? open();
      let skipped = isFresh ? FILE_HEADER : 0;
      isFresh = false;
      const before = written;
      const output = new Writable({
        async write(chunk: Buffer, _encoding, done) {
          // What the last one had left to say may arrive after its end.
          await before;
          const rest = chunk.subarray(FILE_HEADER - skipped);
          skipped += chunk.length - rest.length;
          // Whoever is gone reads no more. Its end tells that.
          if (input?.writable) input.write(rest, () => done());
          else done();
        },
      });
      written = finished(output).catch(() => {});
      return { output, at: LEAD_S + (performance.now() - openedAt) / 1000 };
    },

    /** Answers once the last piece, which has ended, is sent to its last picture. */
    async finish() {
      await written;
      await this.close();
    },
    async close() {
      const ending = program;
      program = null;
      await ending?.end();
    },
  };
}
