/*
 * Checks that a failed save is repeated without a new change. A plain file where the folder
 * belongs makes the first write fail; once it is removed, the content must reach the disk.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createSavedFile } from './savedFile.ts';

let home: string;
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'saved-file-'));
});
afterEach(() => rmSync(home, { recursive: true }));

// 10 ms lets the retry come by its own timer; with 60,000 only `flush` can bring it in time.
test.each([
  ['by itself', 10, () => {}],
  ['by the quit', 60_000, (file: ReturnType<typeof createSavedFile>) => void file.flush()],
])('what the disk refused is written %s, though nothing has changed since', async (_, delayMs, end) => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const folder = join(home, 'data');
  const path = join(folder, 'list.json');
  // Stands in the folder's place.
  writeFileSync(folder, '');
  const file = createSavedFile({ path, area: 'test', delayMs, content: () => [1] });
  // Resolves despite the failure, which is caught and logged.
  await file.saveNow();
  expect(warn).toHaveBeenCalledTimes(1);
  rmSync(folder);
  end(file);
  await expect.poll(() => readFileSync(path, 'utf8')).toBe('[1]');
});
