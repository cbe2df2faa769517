/*
 * Checks in which order the parts of the app end and how long each may hold up the rest. `parts`
 * makes endings that take a given time and log their begin and end, and the fake clock lets
 * minutes pass at once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type Ending, endInOrder } from './endInOrder.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Notes when each begins to end, and when it has. */
function parts(...needs: [name: string, ms: number, limit?: number][]) {
  const log: string[] = [];
  const endings = needs.map(
    ([name, ms, stopsWithinMs]): Ending => ({
      name,
      stopsWithinMs,
      async stop() {
        log.push(name);
        await new Promise(resolve => setTimeout(resolve, ms));
        log.push(`${name} done`);
      },
    }),
  );
  return { log, endings };
}

it('ends each before the next, and leaves behind what fails or hangs', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { log, endings } = parts(['relay', 2000, 3000], ['hanging', 60_000], ['obs', 10], ['hub', 10]);
  const broken: Ending = {
    name: 'broken',
    // This throws before there is a promise, so it is reported and costs no time.
    stop() {
      throw new Error('odd');
    },
  };
  const ended = endInOrder([broken, ...endings]);
  // The relay takes 2000 ms of its 3000, the hanging part its default 1000, the last two 10 each.
  // That leaves 980 of the 4000 ms for stragglers, so the hanging one is given up at exactly 4000.
  await vi.advanceTimersByTimeAsync(4000);
  await ended;
  expect(log).toEqual(['relay', 'relay done', 'hanging', 'obs', 'obs done', 'hub', 'hub done']);
  expect(warn.mock.calls).toEqual([
    ['[stop] broken failed:', 'odd'],
    ['[stop] hanging failed:', 'not done after 1000 ms, the rest goes on'],
    ['[stop] given up on:', 'hanging'],
  ]);
});

it('never holds a quit for longer than five seconds, and the last writes have their time', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const names = Array.from({ length: 20 }, (_, index) => `part ${index}`);
  // The first four use up the 4000 ms; the other sixteen and the hub then begin without a wait
  // between them. The final 500 ms let the hub finish at 4400, and all is over at 4500.
  const { log, endings } = parts(...names.map((name): [string, number] => [name, 60_000]), ['hub', 400]);
  let isOver = false;
  const ended = endInOrder(endings).then(() => (isOver = true));
  await vi.advanceTimersByTimeAsync(4900);
  expect(isOver).toBe(true);
  await ended;
  expect(log).toEqual([...names, 'hub', 'hub done']);
  expect(warn).toHaveBeenLastCalledWith('[stop] given up on:', names.join(', '));
});

it('begins every end at once when the computer shuts down', async () => {
  const { log, endings } = parts(['relay', 10], ['obs', 10]);
  const ended = endInOrder(endings, { atOnce: true });
  // Checked before any time passes: with `atOnce` both have begun by the time the call returns.
  expect(log).toEqual(['relay', 'obs']);
  await vi.advanceTimersByTimeAsync(10);
  await ended;
});
