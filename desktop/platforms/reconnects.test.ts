/*
 * Runs the drop counter and the wake-up scheduler on a fake clock, set to the same moment before
 * each test. Only `wait` moves time on, so a drop's age and a callback's delay can be checked to
 * the millisecond.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createReconnectWatch } from './reconnectWatch.ts';
import { createWake } from './wake.ts';

const MINUTE = 60_000;

beforeEach(() => void vi.useFakeTimers({ now: 1_700_000_000_000 }));
afterEach(() => void vi.useRealTimers());

const wait = (ms: number) => vi.advanceTimersByTime(ms);

it('calls a connection unstable after three real drops, and calms down again', () => {
  const watch = createReconnectWatch();
  const calls: string[] = [];
  const report = (state: string, reason?: string) =>
    watch.track(
      { platform: 'tiktok', state: state as 'idle', reason },
      { onUnstable: drops => calls.push(`unstable ${drops}`), onStable: () => calls.push('stable') },
    );
  // Retrying while nobody is live is waiting.
  for (let tries = 0; tries < 5; tries++) report('reconnecting');
  report('connected');
  // An `offline` reason disarms the entry that `connected` had armed, so the `reconnecting` after
  // it counts as waiting.
  report('error', 'offline');
  expect(report('reconnecting')).toEqual({ unstable: false, count: 0 });

  // One round tells of the same loss three times, yet only the first word finds the entry armed:
  // four rounds make four drops. The crossing is reported in round 3 alone.
  for (let drops = 1; drops <= 4; drops++) {
    report('connected');
    report('disconnected');
    report('reconnecting');
    expect(report('reconnecting').count).toBe(drops);
  }
  expect(calls).toEqual(['unstable 3']);
  wait(5 * MINUTE);
  // Drops exactly five minutes old still count; one millisecond later all four are gone.
  expect(report('connected').unstable).toBe(true);
  wait(1);
  expect(report('connected')).toEqual({ unstable: false, count: 0 });
  expect(calls).toEqual(['unstable 3', 'stable']);
});

it('wakes every connector after sleep, whatever one of them does', () => {
  let resume = () => {};
  const wake = createWake({
    on: (_, listener) => {
      resume = listener as () => void;
      return () => {};
    },
  });
  const calls: string[] = [];
  wake.onWake('twitch alerts', () => calls.push('old'));
  wake.onWake('tiktok chat', () => {
    throw new Error('no network');
  });
  wake.onWake('youtube chat', () => calls.push('youtube'));
  // A replaced callback keeps its name's first place, so `twitch` still comes before `youtube`.
  wake.onWake('twitch alerts', () => calls.push('twitch'));
  resume();
  wait(2999);
  expect(calls).toEqual([]);
  wait(1);
  expect(calls).toEqual(['twitch', 'youtube']);
  resume();
  wake.stop();
  wait(5000);
  expect(calls).toHaveLength(2);
});
