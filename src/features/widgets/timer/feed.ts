import { putById, removeById } from '#shared/byId.ts';
import type { StreamTimerView } from '#shared/contract/timers.ts';
import type { Changes } from '../../../live/panel.ts';
import { apiRequest } from '../../../services/api.ts';
import type { TimersLook } from './rules.ts';

export interface Timers {
  timers: readonly StreamTimerView[];
  /** How far the app's clock is ahead of this page's. */
  clockOffset: number;
  enabled: boolean;
  look: TimersLook;
}

const offsetFrom = (serverNow: number, last = 0) => (serverNow > 0 ? serverNow - Date.now() : last);

export const askForTimers = (): Promise<Timers> =>
  apiRequest('GET /api/timers').then(({ items, serverNow, enabled, overlay }) => ({
    timers: items,
    clockOffset: offsetFrom(serverNow),
    enabled,
    look: overlay,
  }));

/** Pages count down by themselves: the app speaks only when something changes. */
export const timerChanges = {
  timerUpdate: (state, { timer }) => ({
    ...state,
    timers: putById(state.timers, timer),
    clockOffset: offsetFrom(timer.serverNow, state.clockOffset),
  }),
  timerRemove: (state, { timerId }) => ({ ...state, timers: removeById(state.timers, timerId) }),
} satisfies Changes<Timers>;
