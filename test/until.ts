import { expect, vi } from 'vitest';

/** Waits for a state, however busy the machine is. */
export const until = (check: () => unknown) =>
  vi.waitFor(async () => expect(await check()).toBeTruthy(), { timeout: 90_000, interval: 20 });
