/*
 * Checks which parts of a reply are found in given texts, in the reply's own casing, and that
 * heavy repetition stays cheap.
 */
import { expect, test } from 'vitest';
import { partsFrom } from './partsFrom.ts';

test.each([
  ['Ann says hello, https://my.site', ['ann', 'hello'], 'Ann hello'],
  ['scam.xyz is here', ['scam', '.xyz'], 'scam.xyz'],
  ['"NASTY Song" by nobody', ['Nasty Song', ''], 'NASTY Song'],
  ['İ said hi', ['hi'], 'hi'],
])('of %j, %j wrote %j', (reply, texts, theirs) => {
  expect(partsFrom(reply, texts)).toBe(theirs);
});

test('a long text of one letter takes no noticeable time', () => {
  // Splitting this gives 5000 times "a" and one empty string, which a set reduces to two entries.
  const letters = 'a '.repeat(5000);
  const start = process.threadCpuUsage();
  expect(partsFrom(letters, letters.split(' '))).toBe(letters.trim());
  expect(process.threadCpuUsage(start).user / 1000).toBeLessThan(300);
});
