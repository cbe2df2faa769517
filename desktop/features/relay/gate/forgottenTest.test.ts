/*
 * Drives the look function on a faked clock: each step moves performance.now() on, sets the phase
 * and looks once. Both feeds share that phase, so one answer covers the whole relay.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createForgottenTest } from './forgottenTest.ts';
import type { Phase } from './gate.ts';

const MINUTE = 60_000;
beforeEach(() => void vi.useFakeTimers({ toFake: ['performance'] }));
afterEach(() => void vi.useRealTimers());

test('a stream of another day that an old test keeps private is noticed, and no line that broke in a test', () => {
  const now = { phase: 'off' as Phase, isChecking: true };
  const look = createForgottenTest({ gate: { phase: () => now.phase }, isChecking: () => now.isChecking });
  const after = (ms: number, phase: Phase) => {
    vi.advanceTimersByTime(ms);
    now.phase = phase;
    return look();
  };
  expect(after(0, 'private')).toBe(false);
  now.isChecking = false;
  // Off for two minutes is still within the grace, so the same stream is back.
  expect([after(MINUTE, 'private'), after(0, 'off'), after(2 * MINUTE, 'private')]).toEqual([
    false,
    false,
    false,
  ]);
  // A gap of sixty minutes exceeds it.
  expect([after(0, 'off'), after(60 * MINUTE, 'private'), after(MINUTE, 'private')]).toEqual([
    false,
    true,
    true,
  ]);
  expect(after(0, 'public')).toBe(false);
});
