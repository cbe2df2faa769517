import { countdownTime } from '#shared/clockTime.ts';
import type { StreamTimerView } from '#shared/contract/timers.ts';
import type { Settings } from '#shared/settings/index.ts';
import { timeLeft } from '#shared/settings/timers.ts';

export type TimersLook = Settings['timers']['overlay'];

/** The clock, `now` by the app's, or the streamer's words once the time is up: the app may say so half a second later. */
export function timerWords(timer: StreamTimerView, now: number) {
  const left = timeLeft(timer, now);
  const isOver = timer.state === 'finished' || (timer.state === 'running' && left === 0);
  return (isOver && timer.finishedText) || countdownTime(left);
}

/** `only`: the one timer that the page's address names, hidden from the others or not. */
export const shownTimers = (
  timers: readonly StreamTimerView[],
  { hideWhenIdle, hideWhenFinished }: TimersLook,
  only: string | null,
  isPreview: boolean,
) =>
  timers
    .filter(({ id, showOnOverlay }) => (only === null ? showOnOverlay : id === only))
    .filter(
      ({ state }) =>
        isPreview || !((hideWhenIdle && state === 'idle') || (hideWhenFinished && state === 'finished')),
    );
