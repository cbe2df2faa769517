import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { rm, stat } from 'node:fs/promises';
import { Readable, Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';
import { createBrotliDecompress } from 'node:zlib';
import type { ToolsPackState } from '#shared/contract/relay.ts';
import { whyInsecure } from '#shared/plainError/index.ts';
import { own } from '#shared/settings/rules.ts';
import { fetchOutside } from '../../../lib/fetchOutside.ts';
import type { PackedFile } from './manifest.ts';

type Reason = Exclude<ToolsPackState['reason'], ''>;

/** Why a file isn't here, for the page that offers what to do. */
export class DownloadFailure extends Error {
  readonly reason: Reason;
  constructor(reason: Reason, message: string) {
    super(message);
    this.reason = reason;
  }
}

const DRIVE: Record<string, Reason> = {
  ENOSPC: 'disk',
  EDQUOT: 'disk',
  EACCES: 'blocked',
  EPERM: 'blocked',
  EBUSY: 'blocked',
};
export function reasonOf(error: unknown): Reason {
  if (error instanceof DownloadFailure) return error.reason;
  const { code = '', cause } = error as NodeJS.ErrnoException;
  // A virus scanner that signs websites anew is in the way, not the internet.
  if (whyInsecure(own(cause, 'code'), '')) return 'blocked';
  return DRIVE[code] ?? 'offline';
}

/** Whether this file holds the program already. */
export async function isProgram(path: string, { sha256, bytes }: PackedFile) {
  const { size } = await stat(path).catch(() => ({ size: -1 }));
  if (size !== bytes) return false;
  const hash = createHash('sha256');
  await pipeline(createReadStream(path), hash);
  return hash.digest('hex') === sha256;
}

interface Options {
  /** So long without a byte, and the line counts as dead. */
  stallMs: number;
  signal: AbortSignal;
  /** Packed bytes. */
  onBytes(count: number): void;
}

/** Fetches and unpacks one program. What arrives damaged is deleted. */
export async function download(
  address: string,
  path: string,
  file: PackedFile,
  { stallMs, signal, onBytes }: Options,
) {
  const stalled = new AbortController();
  const stop = () => stalled.abort(new DownloadFailure('offline', 'the download stopped responding'));
  const watch = setTimeout(stop, stallMs);
  const either = AbortSignal.any([signal, stalled.signal]);
  const hash = createHash('sha256');
  let bytes = 0;
  try {
    const answer = await fetchOutside(address, { cache: 'no-store', signal: either });
    if (!answer.ok || !answer.body) {
      await answer.body?.cancel();
      throw new DownloadFailure('server', `HTTP ${answer.status}`);
    }
    const packed = new Transform({
      transform(chunk: Buffer, _encoding, done) {
        watch.refresh();
        onBytes(chunk.length);
        done(null, chunk);
      },
    });
    const unpacked = new Transform({
      transform(chunk: Buffer, _encoding, done) {
        hash.update(chunk);
        bytes += chunk.length;
        // A few packed bytes can stand for more than the drive holds.
        if (bytes > file.bytes) done(damaged(file));
        else done(null, chunk);
      },
    });
    const body = Readable.fromWeb(answer.body as ReadableStream);
    await pipeline(body, packed, createBrotliDecompress(), unpacked, createWriteStream(path), {
      signal: either,
    });
    if (hash.digest('hex') !== file.sha256) throw damaged(file);
  } catch (error) {
    await rm(path, { force: true }).catch(() => {});
    either.throwIfAborted();
    // What can't even be unpacked.
    if ((error as NodeJS.ErrnoException).code?.startsWith('ERR__ERROR_')) throw damaged(file);
    throw error;
  } finally {
    clearTimeout(watch);
  }
}
const damaged = ({ name }: PackedFile) => new DownloadFailure('damaged', `${name} arrived damaged`);
