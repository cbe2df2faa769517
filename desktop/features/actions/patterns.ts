import { cut } from '#shared/settings/rules.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { createSparingWarn } from '../../lib/sparingWarn.ts';
import { createThread } from '../../lib/thread/index.ts';

const TEXT_MAX = 500;
const WAITING_MAX = 1000;
const SLOW_MAX = 500;
/** Without any answer for so long, the thread hangs. One that is only late loses nothing. */
const HANGS_MS = 500;

/** Tells which patterns a text matches, by the streamer's own regular expressions. Invalid ones match nothing. */
export function createPatterns() {
  // A pattern that never ends holds up nobody.
  const thread = createThread<typeof import('./patterns.thread.ts')>(
    new URL('./patterns.thread.ts', import.meta.url),
  );
  const tooSlow = new Set<string>();
  const warn = createSparingWarn();
  let waiting = 0;
  /** Of them, those that are asked the careful way, which ends by itself however long it takes. */
  let careful = 0;
  let isStopped = false;
  /** One for all texts that wait: a time limit for each would cost more than the patterns. */
  let watch: NodeJS.Timeout | undefined;

  /** Begins anew with each answer. */
  function keepWatch() {
    clearTimeout(watch);
    watch = waiting > 0 && careful === 0 && !isStopped ? setTimeout(thread.stop, HANGS_MS) : undefined;
  }

  function giveUp(source: string) {
    console.warn(`[actions] regex /${cut(source, 80)}/ took over 50ms and is disabled until restart`);
    if (tooSlow.size >= SLOW_MAX) tooSlow.clear();
    tooSlow.add(source);
  }

  async function find(sources: readonly string[], text: string) {
    try {
      return await thread.run('findMatches', sources, text);
    } catch (error) {
      if (isStopped) throw error;
    }
    careful += 1;
    keepWatch();
    try {
      return await thread.run('findCarefully', sources, text);
    } finally {
      careful -= 1;
    }
  }

  return {
    async matching(sources: readonly string[], text: string): Promise<ReadonlySet<string>> {
      const tried = sources.filter(source => !tooSlow.has(source));
      if (tried.length === 0) return new Set();
      if (waiting >= WAITING_MAX) {
        warn('[actions] a text was compared with no pattern: they are too slow for this chat');
        return new Set();
      }
      waiting += 1;
      if (waiting === 1) keepWatch();
      try {
        const { hits, slow } = await find(tried, cut(text, TEXT_MAX));
        slow.forEach(giveUp);
        return new Set(hits);
      } catch (error) {
        warn('[actions] a text was compared with no pattern:', messageOf(error));
        return new Set();
      } finally {
        waiting -= 1;
        keepWatch();
      }
    },
    stop() {
      isStopped = true;
      keepWatch();
      return thread.stop();
    },
  };
}
export type Patterns = ReturnType<typeof createPatterns>;
