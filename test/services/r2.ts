import { createHash } from 'node:crypto';
import aws4 from 'aws4';
import { type Answer, type SeenRequest, startStandIn } from './standIn.ts';

const CREDENTIALS = { accessKeyId: 'r2-key', secretAccessKey: 'r2-secret' };

const bytesOf = (body: unknown) => (Buffer.isBuffer(body) ? body : Buffer.from(String(body ?? '')));

/** Signed anew by another hand: whoever signs otherwise is turned away. */
function isSigned({ method, path, query, headers, body }: SeenRequest) {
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
    CREDENTIALS,
  );
  const hash = createHash('sha256').update(bytesOf(body)).digest('hex');
  return (
    headers['x-amz-content-sha256'] === hash && expected.headers?.Authorization === headers.authorization
  );
}

const xml = (body: string, status = 200): Answer => ({
  status,
  headers: { 'content-type': 'application/xml' },
  body: `<?xml version="1.0" encoding="UTF-8"?>${body}`,
});
const refused = (code: string, status: number) => xml(`<Error><Code>${code}</Code></Error>`, status);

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
  };

  function upload(request: SeenRequest, key: string): Answer {
    const { method, query, body } = request;
    const id = query.get('uploadId') ?? '';
    if (query.has('uploads')) {
      const fresh = `upload-${state.parts.size + 1}`;
      state.parts.set(fresh, new Map());
      return xml(
        `<InitiateMultipartUploadResult><UploadId>${fresh}</UploadId></InitiateMultipartUploadResult>`,
      );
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
      if (number === state.losesPart) return refused('InternalError', 500);
      parts.set(number, bytesOf(body));
      return { headers: { etag: `"part-${number}"` }, body: '' };
    }
    if (state.failsAtTheEnd) return refused('InternalError', 200);
    const named = [...String(body).matchAll(/<PartNumber>(\d+)<\/PartNumber><ETag>part-(\d+)<\/ETag>/g)];
    state.files.set(key, Buffer.concat(named.map(([, number]) => parts.get(Number(number))!)));
    state.parts.delete(id);
    return xml('<CompleteMultipartUploadResult/>');
  }

  server.answerOthers(request => {
    if (!isSigned(request)) return refused('SignatureDoesNotMatch', 403);
    const [, bucket, ...key] = request.path.split('/');
    if (bucket !== 'videos') return refused('NoSuchBucket', 404);
    return key.length > 0 ? upload(request, key.join('/')) : xml('<ListBucketResult/>');
  });
  return {
    ...server,
    state,
    services: { r2: server.address },
    hint: `R2: any account, key ${CREDENTIALS.accessKeyId}, secret ${CREDENTIALS.secretAccessKey}, bucket videos`,
  };
}
export type R2StandIn = Awaited<ReturnType<typeof startR2>>;
