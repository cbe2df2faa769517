import fc from 'fast-check';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Setup } from './app.ts';
import { createEvening, type Step } from './evening.ts';
import type { Site } from './world.ts';

// A PC that sleeps counts on.
vi.mock('node:os', async original => {
  const os = await original<typeof import('node:os')>();
  return { ...os, uptime: () => Date.now() / 1000 };
});

const SECOND = 1000;
const MINUTE = 60 * SECOND;

beforeEach(() => {
  vi.useFakeTimers({ now: Date.UTC(2026, 5, 1, 18) });
});
afterEach(() => void vi.useRealTimers());

const setup: fc.Arbitrary<Setup> = fc
  .record({
    protects: fc.boolean(),
    hasObs: fc.boolean(),
    silent: fc.subarray<Site>(['twitch', 'kick', 'youtube']),
  })
  // Somebody must know of what OBS sends past Sendaro.
  .filter(({ hasObs, silent }) => hasObs || !silent.includes('twitch'));

const does = (...names: Step[]) =>
  fc.record({
    does: fc.constantFrom(...names),
    site: fc.constantFrom<Site>('twitch', 'kick', 'youtube'),
    wait: fc.constantFrom(SECOND, 3 * SECOND, 20 * SECOND, 2 * MINUTE, 10 * MINUTE),
  });
const evening = fc.array(
  fc.oneof(
    { weight: 4, arbitrary: does('start', 'stop') },
    {
      weight: 3,
      arbitrary: does(
        'loseLine',
        'getLine',
        'giveUp',
        'crash',
        'closeObs',
        'openObs',
        'closeApp',
        'openApp',
        'sleep',
      ),
    },
    { weight: 3, arbitrary: does('beginTest', 'goLive', 'turnObs', 'usePhone') },
    { weight: 2, arbitrary: does('switchOnOrOff', 'refuseOrTake', 'endThere') },
  ),
  { maxLength: 14 },
);

test('whatever happens in an evening, everything says what viewers see', async () => {
  await fc.assert(
    fc.asyncProperty(setup, evening, async (known, steps) => {
      const { steps: act, pass, faults, end } = createEvening(known);
      await pass(10 * SECOND);
      for (const { does, site, wait } of steps) {
        await act[does](site);
        await pass(wait);
      }
      const found = await faults();
      end();
      expect(found).toEqual([]);
    }),
    // The same ones each time: with another number it finds others.
    { numRuns: 250, seed: 1 },
  );
});
