/*
 * Types the requests and frames for stream timers: creating, editing or controlling one answers
 * with its current view, which `timerUpdate` carries too, while a removal names just the id.
 */
import type { Settings } from '../settings/index.ts';
import type { StreamTimer } from '../settings/timers.ts';

/** With the time left at this moment; clients count on by themselves from `serverNow`. */
export type StreamTimerView = StreamTimer & { serverNow: number };

export type TimerPatch = Partial<
  Pick<StreamTimer, 'name' | 'durationSec' | 'showOnOverlay' | 'finishedText' | 'maxSec'> & {
    /**
     * The outer `Partial` reaches one level deep; without this one, a patch of `addTime` would
     * need all its fields.
     */
    addTime: Partial<StreamTimer['addTime']>;
  }
>;

/**
 * `as const` keeps the literal names, so `TimerAction` follows this list; without it that type
 * would widen to `string`.
 */
export const TIMER_ACTIONS = ['start', 'pause', 'resume', 'toggle', 'reset', 'add', 'set'] as const;
export type TimerAction = (typeof TIMER_ACTIONS)[number];

type OneTimer = { answer: { ok: true; timer: StreamTimerView } };

export interface TimerRoutes {
  'GET /api/timers': {
    answer: {
      ok: true;
      enabled: boolean;
      items: StreamTimerView[];
      overlay: Settings['timers']['overlay'];
      serverNow: number;
    };
  };
  'POST /api/timers': { body: TimerPatch } & OneTimer;
  'PATCH /api/timers/:id': { body: TimerPatch } & OneTimer;
  'DELETE /api/timers/:id': { answer: { ok: true } };
  /** `seconds` counts for "add" and "set" only. */
  'POST /api/timers/:id/control': { body: { action: TimerAction; seconds?: number } } & OneTimer;
  'POST /api/timers/config': {
    /**
     * `overlay` may hold just some of its settings, and the answer doesn't return the result.
     */
    body: { enabled?: boolean; overlay?: Partial<Settings['timers']['overlay']> };
    answer: { ok: true };
  };
}

export interface TimerFrames {
  timerUpdate: { timer: StreamTimerView };
  timerRemove: { timerId: string };
}
