/*
 * Checks that the search for host variables follows a template to the variables inside it, and
 * that a template with 100,000 blanks takes under a second of processor time.
 */
import { expect, test } from 'vitest';
import { variablesOfHosts } from './sentTo.ts';

test('what names a website by way of another variable is found, however long a text is', () => {
  const events = [
    { type: 'http', url: 'https://{ var.lamp }/on', headers: '{"X-Key":"lamp-key"}' },
    { type: 'set_var', name: 'lamp', value: `{var.room }{var.${' '.repeat(100_000)}` },
  ];
  const start = process.threadCpuUsage();
  expect([...variablesOfHosts({ actions: { items: [{ events }] } })]).toEqual(['var.lamp', 'var.room']);
  expect(process.threadCpuUsage(start).user / 1000).toBeLessThan(1000);
});
