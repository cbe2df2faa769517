/*
 * Checks that lines outlast a disk that refuses them, by putting failing functions in place of
 * fs.appendFile. Each of these serves a set number of calls, after which the real one writes
 * again. The tests wait for written() or end() before they read a file, since writing goes on in
 * the background.
 */
import fs, { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { createLineLog } from './lineFile.ts';

const folder = mkdtempSync(join(tmpdir(), 'line-file-'));
afterEach(() => {
  vi.restoreAllMocks();
  // Named imports of node:fs see the restored function only after this sync, so it has to follow
  // the restore.
  syncBuiltinESMExports();
  rmSync(folder, { recursive: true });
});

test('what a full disk refuses is written once, as soon as there is room', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const appendHalf = (file: number, text: string, done: (error: Error) => void) => {
    // Part of the text lands before the error: half of "one", "two" and "three" sent together
    // would end in a torn line.
    fs.writeSync(file, text.slice(0, text.length / 2));
    setImmediate(done, new Error('ENOSPC'));
  };
  vi.spyOn(fs, 'appendFile')
    .mockImplementationOnce(appendHalf as never)
    .mockImplementationOnce(appendHalf as never);
  syncBuiltinESMExports();
  const path = join(folder, 'lines.jsonl');
  const log = createLineLog('test');
  for (const line of ['one', 'two', 'three']) log.append(path, line);
  await log.written();
  log.append(path, 'four');
  // Whatever the refused writes left is cut off again, while the lines still wait in memory.
  expect(readFileSync(path, 'utf8')).toBe('');
  await log.written();
  await log.end();
  expect(readFileSync(path, 'utf8')).toBe('one\ntwo\nthree\nfour\n');
  expect(warn).toHaveBeenCalledOnce();
});

test('on a disk that stays full, the newest lines alone are kept in memory', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const refuse = (_file: number, _text: string, done: (error: Error) => void) =>
    void setImmediate(done, new Error('ENOSPC'));
  vi.spyOn(fs, 'appendFile').mockImplementationOnce(refuse as never);
  syncBuiltinESMExports();
  const path = join(folder, 'long.jsonl');
  const log = createLineLog('test');
  const megabyte = 'x'.repeat(1024 * 1024);
  for (let line = 1; line <= 40; line++) log.append(path, `${line} ${megabyte}`);
  await log.written();
  await log.end();
  const numbers = readFileSync(path, 'utf8').match(/^\d+/gm)!;
  // At 1 MiB a line, at most 32 of the 40 may remain.
  expect(numbers.length).toBeLessThan(33);
  expect(numbers.at(-1)).toBe('40');
});
