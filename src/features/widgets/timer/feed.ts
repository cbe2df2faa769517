import type { StreamTimerView } from '#shared/contract/timers.ts';
import type { Changes } from '../../../app/state/panel.ts';
import { apiRequest } from '../../../services/api.ts';
import { put, without } from '../records.ts';

/** The streamer's timers, and how far the app's clock is ahead of this page's. */
export interface Timers {
  timers: readonly StreamTimerView[];
  clockOffset: number;
}

const offsetFrom = (serverNow: number, last = 0) => (serverNow > 0 ? serverNow - Date.now() : last);

export const askForTimers = (): Promise<Timers> =>
  apiRequest('GET /api/timers').then(({ items, serverNow }) => ({
    timers: items,
    clockOffset: offsetFrom(serverNow),
  }));

/** Pages count down by themselves: the app speaks only when something changes. */
export const timerChanges = {
  timerUpdate: (state, { timer }) => ({
    ...state,
    timers: put(state.timers, timer),
    clockOffset: offsetFrom(timer.serverNow, state.clockOffset),
  }),
  timerRemove: (state, { timerId }) => ({ ...state, timers: without(state.timers, timerId) }),
} satisfies Changes<Timers>;
