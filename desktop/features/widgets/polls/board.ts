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

  /** Takes away what stands there then, if it is still this one. */
  const clearLater = (place: keyof PollState, ms: number, isThisOne: () => boolean) =>
    timers.after(ms, () => {
      if (!isThisOne()) return;
      state[place] = null;
      show();
    });

  return {
    state,
    show,
    clearLater,
    /** Shows a result, and takes it away later unless something newer stands in its place by then. */
    showResult(place: keyof PollState) {
      const result = state[place];
      show();
      clearLater(place, RESULT_MS, () => state[place] === result);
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
