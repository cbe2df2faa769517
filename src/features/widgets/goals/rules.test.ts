/*
 * Checks how `follow` and `drawn` together give a goal its moment, from 9 of 10 to full.
 */
import { expect, test } from 'vitest';
import { type Goal, goal } from '#shared/settings/goals.ts';
import { drawn, follow } from './rules.ts';

const followers: Goal = { ...goal.defaults, id: 'g1', target: 10, current: 9 };

test('a goal that starts over or ends as it is reached is seen full for its moment', () => {
  const full = { ...followers, current: 10 };
  const before = follow([], [followers]);
  const reached = follow(before, [full]);
  expect(reached[0]).toEqual({ goal: full, reached: full });
  for (const next of [
    { ...followers, current: 0 },
    { ...full, enabled: false },
  ]) {
    // The goal was already full before this step, so no new moment starts and the old snapshot is
    // carried on.
    const [shown] = follow(reached, [next]);
    expect(drawn(shown!)).toBe(full);
    expect(drawn({ ...shown!, reached: null })).toBe(next);
  }
  // Still full and enabled, so the live 12 wins over the snapshot's 10.
  const [beyond] = follow(reached, [{ ...full, current: 12 }]);
  expect(drawn(beyond!).current).toBe(12);
});

test('a goal that was full when the page opened has no moment', () => {
  // Without an earlier entry there was no crossing to see.
  expect(follow([], [{ ...followers, current: 12 }])[0]!.reached).toBe(null);
});
