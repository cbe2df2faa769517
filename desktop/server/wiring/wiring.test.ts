/*
 * Checks two things that the wiring relies on: chat lines pass the features in the order of
 * `CHAT_ROAD`, and each wiring file is named in the index. The first uses a test hub, the second
 * reads the folder from disk.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { hubForTest, line } from '../../../test/hub.ts';
import { createOwnSteps } from '../../hub/chat/ownSteps.ts';
import { CHAT_ROAD } from './chatRoad.ts';

it('leads every line past all features in one order, whichever joined first', async () => {
  const { hub } = await hubForTest();
  const own = createOwnSteps({ buffers: {}, audience: {}, echoes: {} } as Parameters<
    typeof createOwnSteps
  >[0]);
  // 'show' turns into 'shown', and the hub's own steps become an empty array, which `flatMap`
  // drops.
  const order = CHAT_ROAD.flatMap(name => (name === 'show' ? 'shown' : name in own ? [] : name));
  const took: string[] = [];
  // Joined backwards, so an order that merely followed the joining would fail.
  for (const name of order.toReversed()) {
    const take = () => void took.push(name);
    hub.join(name, name === 'shown' ? { on: { shown: take } } : { chatSteps: { [name]: take } });
  }
  hub.onChat(line());
  expect(took).toEqual(order);
  // Two features under one name would cost one of them every line.
  expect(() => hub.join('another one', { chatSteps: { music() {} } })).toThrow('music');
});

it('makes every feature that has a file here', () => {
  const folder = import.meta.dirname;
  const made = readFileSync(join(folder, 'index.ts'), 'utf8');
  const files = readdirSync(folder).filter(name => !/\.test\.ts$|^(index|chatRoad)\.ts$/.test(name));
  // Looks for the quoted path, such as './tips.ts', so a bare mention of the name isn't enough.
  expect(files.filter(name => !made.includes(`'./${name}'`))).toEqual([]);
});
