/*
 * Plays several runs of the app against one folder and one storage service of the test. An upload
 * breaks off, later runs try to clear its parts away, and the last shows that nothing is left to
 * do. The steps build on each other, so their order matters.
 */
import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { keeperIn } from '../../../test/keeper.ts';
import { startR2 } from '../../../test/services/r2.ts';
import { createR2 } from '../../connectors/r2.ts';
import { createUnfinishedUploads } from './unfinishedUploads.ts';

const ACCOUNT = {
  accountId: 'account',
  accessKeyId: 'r2-key',
  secretAccessKey: 'r2-secret',
  bucketName: 'videos',
  publicUrl: '',
};

test('the parts of an upload that a quit or a lost line cut off are taken back at the next start', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const folder = mkdtempSync(join(tmpdir(), 'unfinished-'));
  const service = await startR2();
  // Each call stands for a fresh start: the memory is new, and only the files in the folder carry
  // over.
  const run = () => {
    const unfinished = createUnfinishedUploads({ keeper: keeperIn(folder) });
    return {
      ...unfinished,
      storage: createR2(service.services, ACCOUNT, { log: unfinished.logFor(ACCOUNT), retriesMs: [] }),
    };
  };
  const path = join(folder, 'large.mp4');
  writeFileSync(path, '');
  // Stretches the empty file to 100 MiB and one byte without writing that much; at this size it
  // goes up in parts.
  truncateSync(path, 100 * 1024 * 1024 + 1);

  const first = run();
  const uploading = first.storage.upload(path, 'a.mp4', 'video/mp4', () => {
    // Refuses from the first report of progress on, so one part is already stored when the upload
    // fails.
    service.state.refusal = { status: 503 };
  });
  await expect(uploading).rejects.toThrow('HTTP 503');
  expect(service.state.parts.size).toBe(1);

  const offline = run();
  // The service still refuses. This must not throw, and the entry must survive for the next run.
  await offline.takeBack(ACCOUNT, offline.storage);
  expect(service.state.parts.size).toBe(1);
  service.state.refusal = null;
  const second = run();
  await second.takeBack({ ...ACCOUNT, bucketName: 'another' }, second.storage);
  expect(service.state.parts.size).toBe(1);
  await second.takeBack(ACCOUNT, second.storage);
  expect(service.state.parts.size).toBe(0);

  service.requests.length = 0;
  const third = run();
  await third.takeBack(ACCOUNT, third.storage);
  // No request at all shows that the entry is gone from the file too.
  expect(service.requests).toEqual([]);
  await service.stop();
  rmSync(folder, { recursive: true, maxRetries: 5 });
});
