/*
 * Claims parts from a room of 50 and moves a fake clock on, to check how coarse each reveal
 * becomes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createRevealRoom } from './revealRoom.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('letters appear one by one while the display can draw them, then words, then whole messages', () => {
  const { claimReveal } = createRevealRoom(50);
  expect(claimReveal(40, 8, 800)).toBe('letter');
  expect(claimReveal(40, 8, 800)).toBe('word');
  // 40 letters and 8 words hold 48 of the 50, so another 8 words don't fit.
  expect(claimReveal(40, 8, 800)).toBe('message');
  vi.advanceTimersByTime(800);
  // Both claims have run out by now, and a text of exactly 50 letters still fits.
  expect(claimReveal(50, 8, 800)).toBe('letter');
});
