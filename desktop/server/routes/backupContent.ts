import { createReadStream } from 'node:fs';
import { Readable } from 'node:stream';
import type { AlertMedia } from '../../media/index.ts';
import type { BackupFile } from '../../store/index.ts';

type Video = ReturnType<AlertMedia['forBackup']>['files'][number];

/** Base64 of a file in pieces that can be joined: each but the last covers whole groups of three bytes. */
async function* base64(path: string): AsyncGenerator<string> {
  let rest = Buffer.alloc(0);
  for await (const chunk of createReadStream(path, { highWaterMark: 768 * 1024 })) {
    const bytes = Buffer.concat([rest, chunk as Buffer]);
    const whole = bytes.length - (bytes.length % 3);
    yield bytes.toString('base64', 0, whole);
    rest = bytes.subarray(whole);
  }
  yield rest.toString('base64');
}

async function* write(backup: BackupFile, videos: Video[]): AsyncGenerator<string> {
  const text = JSON.stringify(backup, null, 2);
  if (videos.length === 0) {
    yield text;
    return;
  }
  yield `${text.slice(0, text.lastIndexOf('\n}'))},\n  "alertMedia": [`;
  for (const [index, { name, bytes, full }] of videos.entries()) {
    yield `${index ? ',' : ''}\n    {"name": ${JSON.stringify(name)}, "bytes": ${bytes}, "data": "`;
    yield* base64(full);
    yield '"}';
  }
  yield '\n  ]\n}';
}

/** One JSON file, the videos last. They may come to a hundred megabytes, so they are never held as one text. */
export const backupContent = (backup: BackupFile, videos: Video[]): Readable =>
  Readable.from(write(backup, videos));
