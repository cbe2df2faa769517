/*
 * Plays an S3-style object store that keeps its files in memory. A request first meets the checks
 * that need only its path and headers: clock, key, signature, bucket and rights. What passes has
 * its body held against the hash in its headers and then goes to `upload`, which stores a whole
 * file or gathers the parts of a larger one. Both steps read the shared `state`, so a change to it
 * shapes the requests that follow. The open bucket needs no signature and serves files while
 * `state.isPublic` holds.
 */
import { createHash } from 'node:crypto';
import aws4 from 'aws4';
import { type Answer, type SeenRequest, startStandIn } from './standIn.ts';

const KEY = 'r2-key';
/** May look, and write nothing. */
const READER = 'r2-reader';
const SECRET = 'r2-secret';
/** Where everyone sees the bucket. */
const OPEN = 'pub-of-the-bucket';
const MOST_SKEW_MS = 15 * 60_000;

const bytesOf = (body: unknown) => (Buffer.isBuffer(body) ? body : Buffer.from(String(body ?? '')));

/**
 * The credential goes on after the key with a slash and its scope, so the match ends at the first
 * slash. Undefined without such a header.
 */
const keyOf = ({ authorization = '' }: SeenRequest['headers']) =>
  /Credential=([^/]+)/.exec(authorization)?.[1];
/**
 * Turns "20240102T030405Z" into "2024-01-02T03:04:05Z", which Date.parse can read.
 */
const timeOf = (date = '') => Date.parse(date.replace(/(....)(..)(..T..)(..)(..Z)/, '$1-$2-$3:$4:$5'));

/** Signed anew by another hand: whoever signs otherwise is turned away. */
function isSigned({ method, path, query, headers }: Omit<SeenRequest, 'body'>) {
  // Only the headers that the client signed are signed again: a further one would change the
  // signature.
  const names = /SignedHeaders=([^,]+)/.exec(headers.authorization ?? '')?.[1]?.split(';') ?? [];
  const search = [...query].map(pair => pair.map(encodeURIComponent).join('=')).join('&');
  const expected = aws4.sign(
    {
      service: 's3',
      region: 'auto',
      method,
      path: search ? `${path}?${search}` : path,
      headers: Object.fromEntries(names.map(name => [name, headers[name] as string])),
    },
    { accessKeyId: keyOf(headers), secretAccessKey: SECRET },
  );
  return expected.headers?.Authorization === headers.authorization;
}

const xml = (body: string, status = 200): Answer => ({
  status,
  headers: { 'content-type': 'application/xml' },
  body: `<?xml version="1.0" encoding="UTF-8"?>${body}`,
});
const refused = (code: string, status: number, details = '') =>
  xml(`<Error><Code>${code}</Code><Message>No.</Message>${details}</Error>`, status);

/** Cloudflare's storage with one bucket, "videos". */
export async function startR2() {
  const server = await startStandIn();
  const state = {
    /** By their keys. */
    files: new Map<string, Buffer>(),
    /** Of uploads that are under way, by their ids. */
    parts: new Map<string, Map<number, Buffer>>(),
    /** The answer to the last request of an upload begins well, and ends badly. */
    failsAtTheEnd: false,
    /** The number of the part that is lost on its way. */
    losesPart: 0,
    timesLost: Number.POSITIVE_INFINITY,
    /** Whatever is asked waits for it. */
    busyUntil: null as Promise<unknown> | null,
    /** How far its clock is ahead of the PC's. */
    aheadMs: 0,
    /** Everyone may open its files at `publicAddress`. */
    isPublic: true,
    /** What an upload is answered that nothing else is wrong with. */
    refusal: null as Answer | null,
  };

  function upload(request: SeenRequest, key: string): Answer {
    const { method, query, body } = request;
    const id = query.get('uploadId') ?? '';
    // Has to come before the checks for a missing id: this request has none yet, and a POST would
    // be stored as a whole file.
    if (query.has('uploads')) {
      const fresh = `upload-${state.parts.size + 1}`;
      state.parts.set(fresh, new Map());
      return xml(
        `<InitiateMultipartUploadResult><UploadId>${fresh}</UploadId></InitiateMultipartUploadResult>`,
      );
    }
    if (!id && method === 'DELETE') {
      state.files.delete(key);
      return { status: 204 };
    }
    if (!id) {
      state.files.set(key, bytesOf(body));
      return { headers: { etag: '"whole"' }, body: '' };
    }
    const parts = state.parts.get(id);
    if (!parts) return refused('NoSuchUpload', 404);
    if (method === 'DELETE') {
      state.parts.delete(id);
      return { status: 204 };
    }
    if (method === 'PUT') {
      const number = Number(query.get('partNumber'));
      // The count falls only when this very part is sent. With 2, it fails twice and gets through
      // the third time; infinity less one is still infinity, so by default it fails for good.
      if (number === state.losesPart && state.timesLost-- > 0) return refused('InternalError', 500);
      parts.set(number, bytesOf(body));
      return { headers: { etag: `"part-${number}"` }, body: '' };
    }
    // The error comes with status 200, so only the body tells of it. No file is stored, and the
    // parts stay where they are.
    if (state.failsAtTheEnd) return refused('InternalError', 200);
    const named = [...String(body).matchAll(/<PartNumber>(\d+)<\/PartNumber><ETag>part-(\d+)<\/ETag>/g)];
    // Joined in the order in which the body names the parts, not the order in which they arrived.
    state.files.set(key, Buffer.concat(named.map(([, number]) => parts.get(Number(number))!)));
    state.parts.delete(id);
    return xml('<CompleteMultipartUploadResult/>');
  }

  server.refuseAtOnce(request => {
    const { method, path, headers } = request;
    const [, bucket = ''] = path.split('/');
    if (bucket === OPEN) return null;
    if (!/^[a-z0-9.-]{3,63}$/.test(bucket)) return refused('InvalidBucketName', 400);
    // With `aheadMs` at 1_200_000, a request stamped just now is 20 minutes off and is refused;
    // exactly 15 minutes would still pass.
    const skew = Date.now() + state.aheadMs - timeOf(headers['x-amz-date'] as string);
    if (Math.abs(skew) > MOST_SKEW_MS) return refused('RequestTimeTooSkewed', 403);
    const key = keyOf(headers);
    const quoted = `<AWSAccessKeyId>${key}</AWSAccessKeyId>`;
    if (key !== KEY && key !== READER) return refused('InvalidAccessKeyId', 403, quoted);
    if (!isSigned(request)) return refused('SignatureDoesNotMatch', 403, quoted);
    if (bucket !== 'videos') return refused('NoSuchBucket', 404);
    if (method === 'GET') return null;
    return key === READER ? refused('AccessDenied', 403) : state.refusal;
  });
  server.answerOthers(async request => {
    await state.busyUntil;
    if (request.path.startsWith(`/${OPEN}/`)) {
      const file = state.isPublic && state.files.get(request.path.slice(OPEN.length + 2));
      // A file that isn't there is answered just like one that isn't public.
      return file ? { body: String(file) } : { status: 401, body: '' };
    }
    // The signature was checked without the body, so this is what ties the two together.
    const hash = createHash('sha256').update(bytesOf(request.body)).digest('hex');
    if (request.headers['x-amz-content-sha256'] !== hash) return refused('XAmzContentSHA256Mismatch', 400);
    // "/videos/a/b.mp4" leaves the key "a/b.mp4"; "/videos" leaves none and gets an empty list.
    const [, , ...key] = request.path.split('/');
    return key.length > 0 ? upload(request, key.join('/')) : xml('<ListBucketResult/>');
  });
  return {
    ...server,
    state,
    services: { r2: server.address },
    publicAddress: `${server.address}/${OPEN}`,
    hint: `R2: any account, key ${KEY}, secret ${SECRET}, bucket videos`,
  };
}
export type R2StandIn = Awaited<ReturnType<typeof startR2>>;
