import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { normalizeDays, prune, scan } from './logRetention.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'logs-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

test.each([
  ['abc', 0],
  [undefined, 0],
  [0.5, 0],
  [-3, 0],
  [3, 7],
  ['30', 30],
  [9999, 3650],
])('a period of %s is %i days', (value, days) => {
  expect(normalizeDays(value)).toBe(days);
});

test('only day files older than the period go', async () => {
  const now = new Date(2026, 11, 24, 12).getTime();
  const keep = [
    'console-2026-12-17.jsonl',
    'perf-2027-01-01.jsonl',
    'last-run.json',
    'console-2020-01-01.jsonl.bak',
  ];
  const old = ['console-2026-12-16.jsonl', 'tiktok-feeds-2025-01-01.jsonl'];
  for (const name of [...keep, ...old]) writeFileSync(join(folder, name), 'four');
  mkdirSync(join(folder, 'crash-2020-01-01.jsonl'));

  expect(await scan(folder, 0, now)).toMatchObject({
    files: 4,
    bytes: 16,
    oldest: '2025-01-01',
    expired: { files: 0 },
  });
  expect(await prune(folder, 7, now)).toEqual({ days: 7, removed: 2, bytes: 8, failed: 0 });
  expect(keep.every(name => existsSync(join(folder, name)))).toBe(true);
  expect(old.some(name => existsSync(join(folder, name)))).toBe(false);
  expect(await scan(join(folder, 'missing'), 7, now)).toMatchObject({ files: 0, oldest: null });
});
