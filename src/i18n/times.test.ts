/*
 * Checks both ago texts at the edges of their units, and how English joins names.
 */
import { expect, test, vi } from 'vitest';
import { formatList } from './formatList.ts';
import { timeAgo, timeAgoShort } from './times.ts';

// Seconds are rounded before the unit is chosen, so 59.6 reads 1m; the short form has no days, so
// three days read 72 h.
test.each([
  [-5, '0s ago', 'just now'],
  [59.4, '59s ago', 'just now'],
  [59.6, '1m ago', '1 min ago'],
  [3599, '59m ago', '59 min ago'],
  [3600, '1h ago', '1 h ago'],
  [3 * 86_400, '3d ago', '72 h ago'],
])('%s seconds ago', (seconds, long, short) => {
  vi.useFakeTimers({ now: 1.8e12, toFake: ['Date'] });
  const time = Date.now() - seconds * 1000;
  expect([timeAgo(time), timeAgoShort(time)]).toEqual([long, short]);
  vi.useRealTimers();
});

test('English lists names as people say them', () => {
  expect([['A'], ['A', 'B'], ['A', 'B', 'C']].map(names => formatList(names))).toEqual([
    'A',
    'A and B',
    'A, B and C',
  ]);
});
