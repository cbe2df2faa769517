import { randomBytes } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { join } from 'node:path';
import { Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';

/**
 * Writes a request's body to a file as it comes. What is longer than `most` is read to its end all the same, so that
 * the sender hears the answer. A file that nobody took over is gone after the next start.
 */
export async function receiveFile(req: IncomingMessage, folder: string, most: number) {
  await mkdir(folder, { recursive: true });
  const path = join(folder, `upload.${randomBytes(4).toString('hex')}.tmp`);
  let size = 0;
  const measure = new Transform({
    transform(chunk: Buffer, _encoding, done) {
      size += chunk.length;
      done(null, size > most ? undefined : chunk);
    },
  });
  try {
    await pipeline(req, measure, createWriteStream(path));
  } catch (error) {
    await rm(path, { force: true });
    throw error;
  }
  return { path, size };
}
