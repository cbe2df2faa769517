import { expect, vi } from 'vitest';

/** Waits for a state, however busy the machine is. It looks often enough for one that soon passes. */
export const until = (check: () => unknown, everyMs = 5) =>
  vi.waitFor(async () => expect(await check()).toBeTruthy(), { timeout: 90_000, interval: everyMs });
