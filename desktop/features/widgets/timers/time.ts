/*
 * Changes a timer object in place. A running timer is kept as the moment it ends, any other as the
 * milliseconds it has left. The time left is therefore read first, before a change of state
 * overwrites the field it comes from. Saving and telling others is left to the caller.
 */
import type { TimerAction } from '#shared/contract/timers.ts';
import { clamp } from '#shared/settings/rules.ts';
import { MAX_SEC, type StreamTimer, timeLeft } from '#shared/settings/timers.ts';

const fullLength = ({ durationSec }: StreamTimer) => durationSec * 1000;
const capOf = ({ maxSec }: StreamTimer) => (maxSec || MAX_SEC) * 1000;

function run(timer: StreamTimer, ms: number, now: number) {
  Object.assign(timer, { state: 'running', endsAt: now + ms, remainingMs: 0 } satisfies Partial<StreamTimer>);
}

/** In every state but "running", the time left stands still. */
export function rest(timer: StreamTimer, state: Exclude<StreamTimer['state'], 'running'>, ms: number) {
  Object.assign(timer, { state, endsAt: 0, remainingMs: ms } satisfies Partial<StreamTimer>);
}

function setLeft(timer: StreamTimer, ms: number, now: number) {
  if (timer.state === 'running') run(timer, ms, now);
  else timer.remainingMs = ms;
}

/** Takes time off when `seconds` is negative. The cap holds back what is added; it never takes away what was there. */
export function add(timer: StreamTimer, seconds: number, now: number) {
  const left = timeLeft(timer, now);
  // With 7200 s left and a cap of 3600, `most` is 7200: adding 60 changes nothing. With 3590 left,
  // adding 60 stops at 3600.
  const most = Math.max(left, capOf(timer));
  setLeft(timer, clamp(left + Math.round(seconds * 1000), 0, most), now);
}

/** Answers whether anything changed. */
export function control(timer: StreamTimer, action: TimerAction, seconds: number, now: number): boolean {
  const left = timeLeft(timer, now);
  const { state } = timer;
  switch (action) {
    case 'start':
      // A paused timer goes on from where it stood; only one with nothing left starts at full
      // length.
      run(timer, left || fullLength(timer), now);
      return true;
    case 'pause':
      if (state !== 'running') return false;
      rest(timer, 'paused', left);
      return true;
    case 'resume':
      if (state !== 'paused') return false;
      run(timer, left, now);
      return true;
    case 'toggle':
      return control(timer, state === 'running' ? 'pause' : 'start', seconds, now);
    case 'reset':
      rest(timer, 'idle', fullLength(timer));
      return true;
    case 'add':
      // Time added to a finished timer counts from now. Taking time off leaves it finished at 0.
      if (state === 'finished' && seconds > 0) run(timer, 0, now);
      add(timer, seconds, now);
      return true;
    case 'set':
      if (state === 'finished') timer.state = 'idle';
      // Unlike `add`, this can shorten a timer that stands above its cap.
      setLeft(timer, clamp(Math.round(seconds * 1000), 0, capOf(timer)), now);
      return true;
  }
}
