import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startLiveConnection } from './liveConnection.ts';

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }));
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

it('gives a new connection time to open, however long the app was closed', async () => {
  const open = () => {
    const stream = { readyState: 0, onclose() {}, close() {} };
    setTimeout(() => stream.onclose(), 20);
    return stream as never;
  };
  const waits = vi.spyOn(globalThis, 'setTimeout');
  const stop = startLiveConnection({ handlers: {}, open, isReplaced: () => false });
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  stop();
  // A browser ends a longer wait at once.
  expect(Math.max(...waits.mock.calls.map(([, ms = 0]) => ms))).toBeLessThan(2 ** 31);
});
