import { Readable } from 'node:stream';
import { createThread } from '../lib/thread/index.ts';
import type { BackupContent } from './backup.thread.ts';

/** Writes backups in a thread of its own: one with pictures and videos takes seconds. */
export function createBackupWriter() {
  const thread = createThread<typeof import('./backup.thread.ts')>(
    new URL('./backup.thread.ts', import.meta.url),
  );
  return (content: BackupContent) => Readable.from(thread.pieces('writeBackup', content));
}
