/*
 * Splits requests by path: those under the base travel over the account's link to the PC, and the
 * others are fetched from the app's address. HTML that comes back from there gets a script that
 * tells the page its base. Events have a route of their own, which opens a page on the link and
 * copies its frames into a stream until either side closes.
 */
import { randomUUID } from 'node:crypto';
import { PassThrough } from 'node:stream';
import { type Answer, startStandIn } from '../standIn.ts';
import type { LiveLink } from './liveLink.ts';

const BASE = '/pc/7';
const LOOK_MS = 20;
const AWAY: Answer = { status: 503, body: { error: 'Your PC is offline.' } };

/** The website's own copy of the app's pages. They reach the PC through the account's link, from any browser. */
export async function startWebsite(link: LiveLink, app: string) {
  const site = await startStandIn();

  site.answer(`GET ${BASE}/events`, () => {
    // Asked before a page is opened, so that none is left on the link when no PC is there.
    if (link.links.size === 0) return AWAY;
    const id = randomUUID();
    const page = link.openPage(id);
    const body = new PassThrough();
    const timer = setInterval(() => {
      // splice(0) empties the page's own array, so each frame is written once and later ones land
      // in the same place. They go out before the check for closing, so the last frames still
      // arrive.
      for (const frame of page.frames.splice(0)) body.write(`data: ${JSON.stringify(frame)}\n\n`);
      if (page.closed) body.end();
    }, LOOK_MS);
    // Without this the timer would go on writing into a closed stream.
    body.on('close', () => {
      clearInterval(timer);
      link.closePage(id);
    });
    return { headers: { 'content-type': 'text/event-stream' }, body };
  });

  site.answerOthers(async ({ method, path, query, body }): Promise<Answer> => {
    const search = query.size > 0 ? `?${query}` : '';
    if (path.startsWith(`${BASE}/`)) {
      if (link.links.size === 0) return AWAY;
      // The base goes but its slash stays: /pc/7/api/x?y=1 is asked as /api/x?y=1.
      const answer = await link.ask(method, path.slice(BASE.length) + search, body || undefined);
      const bytes = answer.encoding ? Buffer.from(answer.body, 'base64') : answer.body;
      return { status: answer.status, headers: { 'content-type': answer.type }, body: bytes };
    }
    const file = await fetch(app + path + search);
    const type = file.headers.get('content-type') ?? '';
    const bytes = Buffer.from(await file.arrayBuffer());
    // Stands right behind the opening tag, so it runs before the page's other scripts.
    const start = `<head><script>globalThis.__SD_REMOTE__ = { base: '${BASE}' }</script>`;
    return {
      status: file.status,
      headers: { 'content-type': type },
      body: type.includes('html') ? String(bytes).replace('<head>', start) : bytes,
    };
  });
  return site;
}
