/*
 * Drives the quit question with a scripted dialog and an unsaved list that the test swaps. The
 * first test walks one loss through refusal and agreement; the second has both losses at once and
 * follows the chain of questions to the quit.
 */
import { expect, test, vi } from 'vitest';
import type { Stuck } from '../lib/keeper.ts';
import { createQuitQuestion } from './quitQuestion.ts';

test('a quit waits for the streamer while a full disk holds something back', async () => {
  let unsaved: Stuck[] = [];
  // Button indexes, one for each question: 0 keeps the app open, 1 agrees to the loss.
  const answers = [0, 1];
  const ask = vi.fn(async () => answers.shift()!);
  const { holdsBack } = createQuitQuestion({
    keeper: { unsaved: () => unsaved },
    endsStream: () => false,
    shell: { dialogs: { ask } },
    t: text => text,
  });
  const [quit, stay] = [vi.fn(), vi.fn()];
  expect(holdsBack(quit, stay)).toBe(false);
  unsaved = [{ subject: 'chat', path: '/full/chat.jsonl', why: 'ENOSPC' }];
  // Whoever presses twice is asked once.
  expect([holdsBack(quit, stay), holdsBack(quit, stay)]).toEqual([true, true]);
  await expect.poll(() => stay).toHaveBeenCalledOnce();
  expect([ask.mock.calls.length, quit.mock.calls.length]).toEqual([1, 0]);
  expect(holdsBack(quit)).toBe(true);
  await expect.poll(() => quit).toHaveBeenCalledOnce();
  // This is the quit that was meant.
  expect(holdsBack(quit)).toBe(false);
});

test('nobody ends a stream by closing a window, and each loss is agreed to by itself', async () => {
  const now = {
    isLive: true,
    unsaved: [{ subject: 'chat', path: '/full/chat.jsonl', why: 'ENOSPC' }] as Stuck[],
  };
  const asked: string[] = [];
  const { holdsBack } = createQuitQuestion({
    keeper: { unsaved: () => now.unsaved },
    endsStream: () => now.isLive,
    shell: { dialogs: { ask: async ({ message }) => asked.push(message) && 1 } },
    t: text => text,
  });
  await new Promise<void>(gone => {
    // An agreed answer calls quit again, so each pass meets the next loss. Once holdsBack returns
    // false, gone settles the promise.
    const quit = () => holdsBack(quit) || gone();
    quit();
  });
  expect(asked).toEqual(['End the stream?', 'Quit without saving?']);
});
