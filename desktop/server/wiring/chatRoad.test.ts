/*
 * Joins features with a test hub in the reverse of the expected order, sends one chat line and
 * compares the order in which they took it. A second feature claiming a taken step has to make
 * `join` throw.
 */
import { expect, it } from 'vitest';
import { hubForTest, line } from '../../../test/hub.ts';
import { END } from '../../hub/index.ts';
import type { ChatSteps } from './chatRoad.ts';

it('leads every line past all features in one order, whichever joined first', async () => {
  const { hub } = await hubForTest();
  const order: (keyof ChatSteps | 'shown')[] = ['stream-analytics', 'chat-log', 'shown', 'music'];
  const took: string[] = [];
  for (const name of order.toReversed()) {
    // 'shown' is an event and no step of the road, so it joins through `on`.
    if (name === 'shown') hub.join(name, { on: { shown: () => void took.push(name) } });
    else hub.join(name, { chatSteps: { [name]: () => void took.push(name) } });
  }
  hub.onChat(line());
  expect(took).toEqual(order);
  // Two features under one name would cost one of them every line.
  expect(() => hub.join('another one', { chatSteps: { music: () => END } })).toThrow('music');
});
