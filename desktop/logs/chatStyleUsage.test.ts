/*
 * Plays whole streams on fake timers and checks that the chat's look is told once for each, with
 * an unknown style told as 'default'.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createChatStyleUsage } from './chatStyleUsage.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('tells the look of the chat once a stream, as soon as viewers see it', () => {
  const sent: string[] = [];
  const now = { isOnStream: false, style: 'neon' };
  const usage = createChatStyleUsage({
    isOnStream: () => now.isOnStream,
    style: () => now.style,
    send: ({ detail }) => sent.push(detail),
  });
  usage.streamStarted();
  vi.advanceTimersByTime(5 * 60_000);
  usage.streamStarted();
  now.isOnStream = true;
  vi.advanceTimersByTime(60_000);
  vi.advanceTimersByTime(60 * 60_000);
  expect(sent).toEqual(['neon']);

  usage.streamEnded();
  now.style = 'of a later version';
  usage.streamStarted();
  usage.streamEnded();
  now.isOnStream = false;
  usage.streamStarted();
  // The look at the start and 14 more make 15, the limit, so going on stream after that tells
  // nothing.
  vi.advanceTimersByTime(14 * 60_000);
  now.isOnStream = true;
  vi.advanceTimersByTime(60 * 60_000);
  expect(sent).toEqual(['neon', 'default']);
});
