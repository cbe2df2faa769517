/*
 * Runs a day log in a temporary folder, with the first `appendFile` faked to fail halfway, and
 * checks what the file holds once the log has ended.
 */
import fs, { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { createDayLog } from './dayLog.ts';

const folder = mkdtempSync(join(tmpdir(), 'day-log-'));
afterEach(() => {
  vi.restoreAllMocks();
  // Restoring mocks changes only the `fs` object; this carries the real function back to named
  // imports too.
  syncBuiltinESMExports();
  rmSync(folder, { recursive: true });
});

test('a line that a full disk cut off costs no other line', async () => {
  const appendHalf = (file: number, text: string, done: (error: Error) => void) => {
    // Leaves `{"cut` in the file before the error is reported, and the final text must not contain
    // it.
    fs.writeSync(file, text.slice(0, 5));
    setImmediate(done, new Error('ENOSPC'));
  };
  vi.spyOn(fs, 'appendFile').mockImplementationOnce(appendHalf as never);
  // Other tests of this process may have loaded the log already.
  syncBuiltinESMExports();
  const log = createDayLog(folder);
  log.append('console', '{"cut":"off"}\n');
  log.append('console', '{"next":1}\n');
  log.append('console', '{"last":2}\n');
  await log.end();
  expect(readFileSync(log.pathFor('console'), 'utf8')).toBe('{"next":1}\n{"last":2}\n');
});
