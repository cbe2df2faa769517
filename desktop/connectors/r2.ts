import { createHash, randomUUID } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { Readable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { msg } from '#shared/msg.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { guard } from '../lib/guard.ts';
import { longRequest } from '../lib/longRequest.ts';
import { messageOf } from '../lib/messageOf.ts';
import { askOutside, isWebAddress } from '../lib/outside.ts';
import { signAws } from '../lib/signAws.ts';
import type { ServiceAddresses } from './serviceAddresses.ts';

/** What is larger goes up in parts. */
const ONE_REQUEST_BYTES = 100 * 1024 * 1024;
const PART_BYTES = 10 * 1024 * 1024;
const SILENCE_MS = 60_000;
const UPLOAD_SILENCE_MS = 300_000;
const NOTHING = createHash('sha256').digest('hex');
/** The waits before a part that was lost on its way is sent again. */
const RETRIES_MS = [1000, 5000, 15_000, 30_000, 60_000];
/** All that it ever says is a short list or a refusal. */
const ANSWER_MAX = 1024 * 1024;

/** What its refusals mean for whoever typed the account in. */
const REASONS: Record<string, string> = {
  InvalidAccessKeyId: msg("Cloudflare didn't take these keys. Copy the access key ID and the secret again."),
  SignatureDoesNotMatch: msg(
    "Cloudflare didn't take these keys. Copy the access key ID and the secret again.",
  ),
  AccessDenied: msg("These keys may not write to this bucket. Make a token with 'Object Read & Write'."),
  NoSuchBucket: msg('This account has no bucket with that name.'),
  InvalidBucketName: msg(
    'That is no name of a bucket: those have small letters, digits and hyphens only. Copy it from Cloudflare.',
  ),
  InvalidAccountId: msg("That is no account ID. Copy it from Cloudflare's R2 overview page."),
  NoPublicAddress: msg(
    "Enter the bucket's public address too: Cloudflare shows it in the bucket's settings. Without it nobody can open your videos.",
  ),
  NotPublic: msg(
    "Nobody can open files at this public address. Switch it on in the bucket's settings on Cloudflare, and copy it from there.",
  ),
  RequestTimeTooSkewed: msg("This PC's clock is wrong. Set its date and time, then try again."),
};

/** `message` is for the log, `reason` for the streamer: R2's own words where we have none. */
export class R2Refusal extends Error {
  readonly code: string;
  readonly reason: string;
  /** Of the request itself: sent again, it is refused again. */
  readonly isFinal: boolean;

  constructor(what: string, status: number, said: string) {
    // The rest of a refusal may quote the key.
    const words = ['Code', 'Message'].map(name => elementIn(said, name)).filter(Boolean);
    super([`${what} failed (HTTP ${status})`, ...words].join(': ').slice(0, 300));
    this.code = elementIn(said, 'Code');
    this.isFinal = status >= 400 && status < 500 && ![408, 429].includes(status);
    this.reason = REASONS[this.code] ?? elementIn(said, 'Message');
  }
}

export interface R2Account {
  accountId: string;
  accessKeyId: string;
  secretAccessKey: string;
  bucketName: string;
  /** Where its files are shown to everyone; may be empty. */
  publicUrl: string;
}

/** An upload in parts. What has arrived of it is paid for until it is complete or taken back. */
export interface OpenUpload {
  key: string;
  id: string;
}
export interface UploadLog {
  begun(upload: OpenUpload): void;
  ended(upload: OpenUpload): void;
}

interface Stretch {
  file: string;
  start: number;
  bytes: number;
}

interface Question {
  /** Names in their order. */
  query?: [string, string][];
  type?: string;
  body?: string | Stretch;
}

const streamOf = ({ file, start, bytes }: Stretch) =>
  bytes === 0 ? undefined : createReadStream(file, { start, end: start + bytes - 1 });

/** Piece by piece: a hundred megabytes in one go would hold up chat. */
async function hashOf(stretch: Stretch) {
  const hash = createHash('sha256');
  for await (const piece of streamOf(stretch) ?? []) hash.update(piece);
  return hash.digest('hex');
}

async function textOf(answer: Readable) {
  const pieces: Buffer[] = [];
  let length = 0;
  for await (const piece of answer) {
    length += piece.length;
    if (length > ANSWER_MAX) throw new Error("R2's answer was too long");
    pieces.push(piece);
  }
  return String(Buffer.concat(pieces));
}

const elementIn = (xml: string, name: string) =>
  new RegExp(`<${name}>([^<]*)</${name}>`).exec(xml)?.[1] ?? '';

/** One bucket of Cloudflare's storage. Whatever goes wrong is an error that names R2's answer. */
export function createR2(
  { r2 }: Pick<ServiceAddresses, 'r2'>,
  account: R2Account,
  { log, retriesMs = RETRIES_MS }: { log?: UploadLog; retriesMs?: readonly number[] } = {},
) {
  const { accountId, accessKeyId, secretAccessKey, bucketName, publicUrl } = account;
  const bucket = `${r2.replace('{account}', encodeURIComponent(accountId))}/${encodeURIComponent(bucketName)}`;
  const addressOf = (key: string) => `${bucket}/${key.split('/').map(encodeURIComponent).join('/')}`;

  /** Cloudflare shows a domain of the streamer's own as its name alone. */
  const publicHome = isWebAddress(publicUrl) ? publicUrl : `https://${publicUrl}`;
  const publicAddressOf = (key: string) => `${publicHome.replace(/\/$/, '')}/${key}`;

  async function ask(
    what: string,
    method: string,
    target: string,
    { query = [], type, body = '' }: Question = {},
  ) {
    if (!URL.canParse(target)) throw new R2Refusal(what, 400, '<Code>InvalidAccountId</Code>');
    const search = query.map(pair => pair.map(encodeURIComponent).join('=')).join('&');
    const address = new URL(`${target}${search && `?${search}`}`);
    const isFile = typeof body !== 'string';
    const length = isFile ? body.bytes : Buffer.byteLength(body);
    const headers = signAws({
      method,
      address: address.href,
      bodyHash: isFile
        ? await hashOf(body)
        : body
          ? createHash('sha256').update(body).digest('hex')
          : NOTHING,
      sent: {
        ...(type && { 'content-type': type }),
        ...((isFile || body) && { 'content-length': String(length) }),
      },
      service: 's3',
      region: 'auto',
      keyId: accessKeyId,
      secret: secretAccessKey,
    });
    const answer = await longRequest(address, {
      method,
      headers,
      body: isFile ? streamOf(body) : body ? Readable.from([body]) : undefined,
      silenceMs: isFile ? UPLOAD_SILENCE_MS : SILENCE_MS,
    });
    const said = await textOf(answer);
    const { statusCode = 0 } = answer;
    // Also after a long wait that began with "200".
    if (statusCode >= 400 || /<Error>/.test(said)) {
      throw new R2Refusal(what, statusCode, said);
    }
    return { said, etag: (answer.headers.etag ?? '').replaceAll('"', '') };
  }

  async function begin(key: string, type: string): Promise<OpenUpload> {
    const query: Question['query'] = [['uploads', '']];
    const { said } = await ask('R2 initiate multipart', 'POST', addressOf(key), { query, type });
    const id = elementIn(said, 'UploadId');
    if (!id) throw new Error('R2 did not return UploadId');
    return { key, id };
  }

  async function takeBack(upload: OpenUpload) {
    const query: Question['query'] = [['uploadId', upload.id]];
    try {
      await ask('R2 abort', 'DELETE', addressOf(upload.key), { query });
    } catch (error) {
      if (!(error instanceof R2Refusal) || error.code !== 'NoSuchUpload') throw error;
    }
    log?.ended(upload);
  }

  /** A line that breaks off costs one part, and not all that has arrived. */
  async function untilItArrives(send: () => Promise<string>) {
    for (const waitMs of retriesMs) {
      try {
        return await send();
      } catch (error) {
        const isOfFile = ['ENOENT', 'EACCES', 'EPERM', 'EIO'].includes(toText(own(error, 'code')));
        if (isOfFile || (error instanceof R2Refusal && error.isFinal)) throw error;
        console.warn('[r2] sending a part again:', messageOf(error));
        await wait(waitMs);
      }
    }
    return send();
  }

  /** Whether everyone finds at the public address what was put into the bucket. */
  async function testPublicAddress() {
    const refuse = (code: string) => new R2Refusal('R2 public address', 400, `<Code>${code}</Code>`);
    if (!publicUrl) throw refuse('NoPublicAddress');
    const key = `connection-test-${randomUUID()}.txt`;
    await ask('R2 PUT', 'PUT', addressOf(key), { type: 'text/plain', body: key });
    try {
      const { ok, text } = await askOutside(publicAddressOf(key), { timeoutMs: SILENCE_MS });
      if (!ok || text !== key) throw refuse('NotPublic');
    } catch {
      throw refuse('NotPublic');
    } finally {
      await guard('r2', 'removing the test file', () => ask('R2 DELETE', 'DELETE', addressOf(key)));
    }
  }

  async function uploadParts(
    path: string,
    key: string,
    size: number,
    type: string,
    tell: (done: number) => void,
  ) {
    const target = addressOf(key);
    const upload = await begin(key, type);
    log?.begun(upload);
    const { id } = upload;

    const etags: string[] = [];
    try {
      for (let start = 0; start < size; start += PART_BYTES) {
        const number = etags.length + 1;
        const bytes = Math.min(PART_BYTES, size - start);
        const etag = await untilItArrives(async () => {
          const answer = await ask(`R2 part ${number}`, 'PUT', target, {
            query: [
              ['partNumber', String(number)],
              ['uploadId', id],
            ],
            type: 'application/octet-stream',
            body: { file: path, start, bytes },
          });
          if (!answer.etag) throw new Error(`R2 part ${number} returned no ETag`);
          return answer.etag;
        });
        etags.push(etag);
        tell(Math.round(((start + bytes) / size) * 95));
      }
    } catch (error) {
      void guard('r2', 'aborting an upload', () => takeBack(upload));
      throw error;
    }
    const parts = etags.map(
      (etag, index) => `<Part><PartNumber>${index + 1}</PartNumber><ETag>${etag}</ETag></Part>`,
    );
    await ask('R2 complete multipart', 'POST', target, {
      query: [['uploadId', id]],
      type: 'text/xml',
      body: `<CompleteMultipartUpload>${parts.join('')}</CompleteMultipartUpload>`,
    });
    log?.ended(upload);
  }

  return {
    takeBack,
    /** Whether these keys may look and write, and everyone can open what they write. */
    async test() {
      await ask('R2 connection test', 'GET', bucket, {
        query: [
          ['list-type', '2'],
          ['max-keys', '1'],
        ],
      });
      await takeBack(await begin('connection-test', 'video/mp4'));
      await testPublicAddress();
    },
    /** Tells its progress in whole percent, and answers where everyone finds the file. */
    async upload(path: string, key: string, type: string, tell: (percent: number) => void) {
      const { size } = await stat(path);
      if (size > ONE_REQUEST_BYTES) await uploadParts(path, key, size, type, tell);
      else await ask('R2 PUT', 'PUT', addressOf(key), { type, body: { file: path, start: 0, bytes: size } });
      tell(100);
      return publicUrl ? publicAddressOf(key) : addressOf(key);
    },
  };
}
export type R2 = ReturnType<typeof createR2>;
