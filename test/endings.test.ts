/*
 * Starts and ends a server while a spy watches `endInOrder`, which still does its real work, and
 * checks the order of the names handed to its first call.
 */
import { expect, test, vi } from 'vitest';
import { endInOrder } from '../desktop/server/endInOrder.ts';
import { startServer } from './server.ts';

vi.mock('../desktop/server/endInOrder.ts', { spy: true });

test('ends what was made last first, so that the relay still has its link to OBS', async () => {
  const { end } = await startServer();
  await end();
  const names = vi.mocked(endInOrder).mock.calls[0]![0].map(({ name }) => name);
  const made = ['twitch', 'obs', 'relay', 'deck'];
  expect(names.filter(name => made.includes(name))).toEqual(made.toReversed());
});
