import { setTimeout } from 'node:timers/promises';
import { afterAll, afterEach, expect, vi } from 'vitest';
import { closeKeepers } from './keeper.ts';

/** What keeps a process alive. The runner's own pipes are there before the first test. */
const WATCHED = new Set([
  'Timeout',
  'Immediate',
  'TCPSocketWrap',
  'TCPServerWrap',
  'ProcessWrap',
  'PipeWrap',
  'FSEventWrap',
]);

function alive() {
  const counts: Record<string, number> = {};
  for (const name of process.getActiveResourcesInfo()) {
    if (WATCHED.has(name)) counts[name] = (counts[name] ?? 0) + 1;
  }
  return counts;
}

const before = alive();

const leftBehind = () =>
  Object.fromEntries(Object.entries(alive()).filter(([name, count]) => count > (before[name] ?? 0)));

afterEach(closeKeepers);

// What starts returns its stop, and a test calls it. Closing takes a moment.
afterAll(async () => {
  // The next file may run in this process.
  vi.useRealTimers();
  for (let wait = 10; wait < 3000 && Object.keys(leftBehind()).length > 0; wait *= 1.6) {
    await setTimeout(wait, undefined, { ref: false });
  }
  expect(leftBehind(), 'timers, sockets, servers or processes left behind by this file').toEqual({});
});
