/*
 * Checks that requests never overlap and that the last one matches the latest state, with answers
 * that arrive only when the test says so.
 */
import { expect, test } from 'vitest';
import { createMouse } from './mouse.ts';

test('the window takes clicks over its controls, and no late answer leaves it in the way of the game', async () => {
  const told: boolean[] = [];
  const answers: (() => void)[] = [];
  const mouse = createMouse({
    startsPinned: false,
    draw() {},
    tell(interactive) {
      told.push(interactive);
      return new Promise<void>(resolve => answers.push(resolve));
    },
  });
  const answer = async () => {
    answers.shift()?.();
    // Lets the loop in `createMouse` go on after the answer, before anything is expected.
    await new Promise(setImmediate);
  };
  mouse.hover(true);
  mouse.hover(false);
  mouse.hover(true);
  mouse.hover(false);
  // Four changes during one open request send nothing more; only the last state counts.
  expect(told).toEqual([true]);
  await answer();
  expect(told).toEqual([true, false]);
  await answer();

  mouse.hover(true);
  await answer();
  // Pinned while the pointer is there: nothing changes for the window, nor when it leaves.
  mouse.pin(true);
  mouse.hover(false);
  await answer();
  expect(told).toEqual([true, false, true]);
  mouse.pin(false);
  expect(told).toEqual([true, false, true, false]);
});
