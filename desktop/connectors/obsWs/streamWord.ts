import { type Members, toText } from '#shared/settings/rules.ts';
import { pause } from '../../lib/pause.ts';
import type { AskObs } from './operations.ts';

/** So long OBS may go on answering that it streams, once it has told the end. */
const TRAILS_MS = 1000;
const LOOK_AGAIN_MS = 10;
/** By then it streams, has told the end, or was kept from it by its encoder, of which it tells nothing. */
const STARTS_WITHIN_MS = 20_000;

/** What OBS tells of its stream by itself counts for more than what it answers: that comes too late. */
export function createStreamWord(request: AskObs) {
  let word = '';
  let toldAt = 0;
  let link = new AbortController();

  const hasJustTold = (state: string, withinMs: number) =>
    word === state && performance.now() - toldAt < withinMs;

  async function status(): Promise<Members> {
    const answer = await request('GetStreamStatus');
    if (!hasJustTold('STOPPED', TRAILS_MS) || answer.outputActive !== true) return answer;
    await pause(LOOK_AGAIN_MS, link.signal);
    return status();
  }

  return {
    status,
    /** It streams, or begins to: another target would count for the next stream, though OBS names it at once. */
    isStreaming: async () =>
      hasJustTold('STARTING', STARTS_WITHIN_MS) || (await status()).outputActive === true,
    onEvent(type: string, { outputState }: Members) {
      if (type !== 'StreamStateChanged') return;
      word = toText(outputState).replace('OBS_WEBSOCKET_OUTPUT_', '');
      toldAt = performance.now();
    },
    onLeft() {
      word = '';
      link.abort();
      link = new AbortController();
    },
  };
}
