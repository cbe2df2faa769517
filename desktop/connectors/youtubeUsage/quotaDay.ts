import { partsIn, zonedTime } from '#shared/zonedTime.ts';

const PACIFIC = 'America/Los_Angeles';

/** When YouTube's allowance of the day ends and the next one begins: at midnight Pacific time. */
export function quotaResetAt(time: number): number {
  const { y, m, d } = partsIn(time, PACIFIC);
  return zonedTime({ y, m, d: d + 1, h: 0, min: 0 }, PACIFIC);
}
