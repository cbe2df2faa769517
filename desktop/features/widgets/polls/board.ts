import type { Broadcast } from '#shared/contract/index.ts';
import type { PollOption, PollState } from '#shared/contract/polls.ts';
import { createTimers } from '../../../lib/timers.ts';

/** How long a result stays on stream. */
const RESULT_MS = 8000;

/** The polls that pages show: the app's own, Twitch's, and Twitch's prediction. */
export function createBoard(broadcast: Broadcast) {
  const state: PollState = { chatPoll: null, twitchPoll: null, twitchPrediction: null };
  const timers = createTimers();
  const show = () => broadcast('pollUpdate', state);

  return {
    state,
    show,
    /** Shows a result, and takes it away later unless something newer stands in its place by then. */
    showResult(place: keyof PollState) {
      const result = state[place];
      show();
      timers.after(RESULT_MS, () => {
        if (state[place] !== result) return;
        state[place] = null;
        show();
      });
    },
    stop: timers.stop,
  };
}
export type Board = ReturnType<typeof createBoard>;

export const totalOf = (options: readonly PollOption[]) => options.reduce((sum, { votes }) => sum + votes, 0);

/** The first among equals; nobody where nobody voted. */
export function winnerOf(options: readonly PollOption[]) {
  const winnerVotes = Math.max(0, ...options.map(({ votes }) => votes));
  const winner = winnerVotes > 0 && options.find(({ votes }) => votes === winnerVotes);
  return { winnerLabel: winner ? winner.label : '', winnerVotes };
}
