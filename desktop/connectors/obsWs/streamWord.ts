import { type Members, toText } from '#shared/settings/rules.ts';
import { pause } from '../../lib/pause.ts';
import type { AskObs } from './operations.ts';

/** So long OBS may go on answering that it streams, once it has told the end. */
const TRAILS_MS = 1000;
const LOOK_AGAIN_MS = 10;

/** What OBS tells of its stream by itself counts for more than what it answers: that comes too late. */
export function createStreamWord(request: AskObs) {
  let word = '';
  let toldAt = 0;
  let link = new AbortController();

  async function status(): Promise<Members> {
    const answer = await request('GetStreamStatus');
    const mayTrail = word === 'STOPPED' && performance.now() - toldAt < TRAILS_MS;
    if (!mayTrail || answer.outputActive !== true) return answer;
    await pause(LOOK_AGAIN_MS, link.signal);
    return status();
  }

  return {
    status,
    /** It streams, or begins to: another target would count for the next stream, though OBS names it at once. */
    isStreaming: async () => word === 'STARTING' || (await status()).outputActive === true,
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
