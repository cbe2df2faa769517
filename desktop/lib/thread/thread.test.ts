import { afterAll, expect, it } from 'vitest';
import { createThread } from './index.ts';

type Trial = typeof import('../../../test/trial.thread.ts');
const thread = createThread<Trial>(new URL('../../../test/trial.thread.ts', import.meta.url));
afterAll(thread.stop);

it('answers, and fails as the function did', async () => {
  expect(await Promise.all([thread.run('add', 1, 2), thread.run('add', 3, 4)])).toEqual([3, 7]);
  await expect(thread.run('readNothing')).rejects.toMatchObject({ code: 'ENOENT' });
  await expect(thread.run('refuse')).rejects.toThrow(new RangeError('too far'));
  await expect(thread.run('give')).rejects.toThrow('could not be cloned');
});

it('brings pieces one by one, for as long as somebody wants more', async () => {
  const seen: number[] = [];
  for await (const piece of thread.pieces('count', 3)) seen.push(piece);
  for await (const piece of thread.pieces('count', 1e9)) if (piece === 2) break;
  expect(seen).toEqual([1, 2, 3]);
  expect(await thread.run('endings')).toBe(2);
});

it('fails what was running when the thread ends, and starts anew', async () => {
  const waiting = thread.run('add', 1, 2).then(() => thread.run('hang'));
  await thread.run('add', 1, 1);
  const ended = expect(waiting).rejects.toThrow('has ended');
  await thread.stop();
  await ended;
  expect(await thread.run('add', 1, 2)).toBe(3);
  const ending = thread.stop();
  expect(await thread.run('add', 1, 2)).toBe(3);
  await ending;
  await expect(thread.run('crash')).rejects.toThrow('out of the blue');
  expect(await thread.run('add', 1, 2)).toBe(3);
});
