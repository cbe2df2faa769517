import fs, { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { createLineLog } from './lineFile.ts';

const folder = mkdtempSync(join(tmpdir(), 'line-file-'));
afterEach(() => {
  vi.restoreAllMocks();
  syncBuiltinESMExports();
  rmSync(folder, { recursive: true });
});

test('what a full disk refuses is written once, as soon as there is room', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const appendHalf = (file: number, text: string, done: (error: Error) => void) => {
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
  expect(readFileSync(path, 'utf8')).toBe('');
  await log.written();
  await log.end();
  expect(readFileSync(path, 'utf8')).toBe('one\ntwo\nthree\nfour\n');
  expect(warn).toHaveBeenCalledOnce();
});
