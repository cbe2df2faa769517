/*
 * Writes two day logs into a temporary folder and checks what recentErrors counts, ranks and
 * hides.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { recentErrors } from './recentErrors.ts';

test('counts the errors of the last minutes, the most frequent first, and tells no key', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'logs-'));
  try {
    const now = Date.now();
    const line = (message: string, minutesAgo = 1, level = 'error') =>
      JSON.stringify({ at: now - minutesAgo * 60_000, level, message });
    const often = Array.from({ length: 11 }, () => line('[kick] broken'));
    // With a window of 30 minutes the first is too old and the second counts, although both stand
    // in the older file.
    const yesterday = [line('too long ago', 40), line('[obs] late', 29)];
    writeFileSync(join(folder, 'console-2026-01-30.jsonl'), yesterday.join('\n'));
    writeFileSync(
      join(folder, 'console-2026-01-31.jsonl'),
      [
        '1,"level":"error"}',
        line('only a warning', 1, 'warn'),
        line('Failed to load resource: the server responded with a status of 400 (Bad Request)'),
        ...often,
        line('access_token=abcdef123456'),
      ].join('\n'),
    );
    // 13 is 11 times "[kick] broken", the late one and the token line. The half line fails to
    // parse, the warning has another level, and the 400 is a refused request.
    const { count, top } = await recentErrors(folder, 30 * 60_000);
    expect([count, top[0], top[1]]).toEqual([13, '[kick] broken (×11)', '[obs] late']);
    expect(top[2]).not.toContain('abcdef123456');
    expect(await recentErrors(join(folder, 'none'), 1000)).toEqual({ count: 0, top: [] });
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
});
