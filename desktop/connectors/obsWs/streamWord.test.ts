/*
 * With a faked `performance` clock, checks that a STARTING event counts as streaming at first, but
 * gives way to the answered `outputActive: false` later.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createStreamWord } from './streamWord.ts';

beforeEach(() => void vi.useFakeTimers({ toFake: ['performance'] }));
afterEach(() => void vi.useRealTimers());

test('a start that OBS’s encoder refused doesn’t count as a stream for good, though OBS tells nothing of it', async () => {
  const { onEvent, isStreaming } = createStreamWord(async () => ({ outputActive: false }));
  onEvent('StreamStateChanged', { outputState: 'OBS_WEBSOCKET_OUTPUT_STARTING' });
  expect(await isStreaming()).toBe(true);
  // Exactly the limit, which the strict `<` already counts as over.
  vi.advanceTimersByTime(20_000);
  expect(await isStreaming()).toBe(false);
});
