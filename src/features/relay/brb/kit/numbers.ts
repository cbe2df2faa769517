import { clamp } from '#shared/settings/rules.ts';

export const TURN = 2 * Math.PI;

/** From -1 to 1, and back where it began after whole cycles: what moves by it loops without a seam. */
export const loopWave = (phase: number, cycles = 1, offset = 0) => Math.sin(TURN * (cycles * phase + offset));

export const fract = (x: number) => x - Math.floor(x);
export const within = (x: number, low = 0, high = 1) => clamp(x, low, high);
export const between = (a: number, b: number, t: number) => a + (b - a) * t;
export const easeInOut = (t: number) => t * t * (3 - 2 * t);

export type Random = () => number;

/** The same values for the same seed: what is scattered sits in the same place in every frame. */
export function seededRandom(seed: number): Random {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
}
