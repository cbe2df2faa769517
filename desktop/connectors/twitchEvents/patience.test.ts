/*
 * Steps a faked clock through one `createPatience` with a limit of 1000 ms, and checks when lines
 * wait, when they give up together and what makes them wait again.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createPatience } from './patience.ts';

afterEach(() => void vi.useRealTimers());

test('the chat waits once for a Twitch that says nothing, and again once it has answered in time', async () => {
  vi.useFakeTimers();
  const { wait, watch } = createPatience(1000);
  const never = new Promise<string>(() => {});
  const ended: string[] = [];
  const line = (name: string) => wait(never).then(told => void ended.push(`${name}: ${told}`));

  void line('first');
  await vi.advanceTimersByTimeAsync(900);
  void line('soon after');
  await vi.advanceTimersByTimeAsync(100);
  void line('later');
  await vi.advanceTimersByTimeAsync(0);
  expect(ended).toEqual(['first: null', 'soon after: null', 'later: null']);

  // This answer takes 5000 ms where 1000 are allowed, so `watch` leaves the patience spent and the
  // next line gets null at once.
  const late = watch(new Promise<string>(resolve => void setTimeout(resolve, 5000, 'late')));
  await vi.advanceTimersByTimeAsync(5000);
  expect([await late, await wait(never)]).toEqual(['late', null]);
  await watch(Promise.resolve('in time'));
  expect(await wait(Promise.resolve('who it is'))).toBe('who it is');
});
