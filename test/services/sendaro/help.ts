import type { Answer } from '../standIn.ts';
import type { SignIns } from './signIns.ts';

/** The files of the help chat, which anybody may have sent, and the speed test. */
export function createHelp({ answer }: SignIns) {
  const files = new Map<string, Buffer>();
  answer('POST /inbox/files', ({ body }) => {
    const id = `file-${files.size + 1}`;
    files.set(id, body as Buffer);
    return { body: { id } };
  });
  answer('GET /inbox/files/:id', ({ params, headers }): Answer => {
    const bytes = files.get(params.id!);
    if (!bytes) return { status: 404 };
    const [, from, to] = /^bytes=(\d+)-(\d+)$/.exec(headers.range ?? '') ?? [];
    if (!from || !to) return { headers: { 'content-type': 'text/html' }, body: bytes };
    return {
      status: 206,
      headers: { 'content-type': 'text/html', 'content-range': `bytes ${from}-${to}/${bytes.length}` },
      body: bytes.subarray(Number(from), Number(to) + 1),
    };
  });
  answer('POST /speedtest/upload', ({ body }) => ({ body: { bytes: (body as Buffer).length } }));
  return { files };
}
