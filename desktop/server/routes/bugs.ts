import type { IncomingMessage } from 'node:http';
import { asText, list } from '#shared/settings/rules.ts';
import { type BugReports, MAX_FILE } from '../../logs/bugReports.ts';
import { type Route, reply } from '../router.ts';

const text = asText(100_000);
const texts = list(50, text);

/**
 * The whole body, or just more than a picture may have. What comes after that is let go by: a connection that is
 * cut in the middle of an upload hides the answer from the page.
 */
function readPicture(req: IncomingMessage): Promise<Buffer<ArrayBuffer>> {
  return new Promise((resolve, reject) => {
    const chunks: Buffer[] = [];
    let size = 0;
    const done = () => resolve(Buffer.concat(chunks));
    req.on('data', (chunk: Buffer) => {
      if (size > MAX_FILE) return;
      size += chunk.length;
      chunks.push(chunk);
      if (size > MAX_FILE) done();
    });
    req.on('end', done);
    req.on('error', reject);
    // Sent as JSON or as a form, it was read on the way here.
    if (req.readableEnded) done();
  });
}

export function mountBugRoutes(route: Route, { bugReports }: { bugReports: BugReports }) {
  /** The page shows the sentence, whatever went wrong. */
  const answer = <T extends { ok: true }>(result: T | { ok: false; status: number; error: string }) =>
    result.ok ? result : reply(result.status, { error: result.error });

  route('GET /api/bug-report', async ({ res }) => {
    res.set('Cache-Control', 'no-store');
    const reports = await bugReports.check();
    return { ok: true, signedIn: bugReports.signedIn(), email: bugReports.email(), reports };
  });

  route('POST /api/bug-report/files', async ({ req, query }) =>
    answer(await bugReports.upload(await readPicture(req), query.name || 'picture.png')),
  );

  route('GET /api/bug-report/screenshot', async ({ res }) => {
    const shot = await bugReports.screenshot();
    if (!shot.ok) return reply(shot.status, { error: shot.error });
    res.set('Cache-Control', 'no-store').type('png').send(shot.png);
    return undefined;
  });

  route('POST /api/bug-report', async ({ body }) =>
    answer(
      await bugReports.send({
        tried: body.tried === undefined ? undefined : text(body.tried),
        message: text(body.message),
        email: text(body.email),
        files: texts(body.files) ?? [],
        includeLog: body.includeLog !== false,
        where: text(body.where),
      }),
    ),
  );

  route('POST /api/bug-report/reply', async ({ body }) =>
    answer(await bugReports.reply(body.id, text(body.body))),
  );
}
