/*
 * Checks lightState with pairs of options and the exact state expected, so a field that should
 * have been left out fails the test too.
 */
import { expect, test } from 'vitest';
import { type LightOptions, lightState } from './lightState.ts';

const near = (...numbers: number[]) => numbers.map(number => expect.closeTo(number, 4));

// Brightness 0.1 gives 0.254, which rounds to 0 and is raised to 1. A transition of 449 ms rounds
// to 4 tenths of a second, 450 to 5.
test.each<[LightOptions, object]>([
  [{ on: '', brightness: '', color: '', transitionMs: '' }, {}],
  [{ brightness: 0 }, { on: false }],
  [{ brightness: 0, on: 'true' }, { on: true }],
  [{ brightness: '50' }, { on: true, bri: 127 }],
  [{ brightness: 0.1 }, { on: true, bri: 1 }],
  [
    { brightness: 250, on: false },
    { on: false, bri: 254 },
  ],
  [{ brightness: 'half' }, {}],
  [{ color: '#000000' }, {}],
  [{ color: '#zz0000' }, {}],
  [{ color: '#ffffff' }, { on: true, xy: near(0.3127, 0.329) }],
  [{ color: 'FF0000' }, { on: true, xy: near(0.6401, 0.33) }],
  [{ transitionMs: 449 }, { transitiontime: 4 }],
  [
    { transitionMs: 450, flash: true },
    { transitiontime: 5, alert: 'select' },
  ],
])('%o is %o to the bridge', (options, state) => {
  expect(lightState(options)).toEqual(state);
});
