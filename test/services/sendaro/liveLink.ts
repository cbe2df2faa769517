/*
 * Keeps the event streams that signed-in PCs hold open and speaks for the website over them. GET
 * /pc/link registers a stream, and send and tell write events to it. Replies come back as separate
 * POST requests, matched by id to a waiting promise or by sid to an open page. A link has to be
 * open before ask is called, because ask writes to the newest one.
 */
import { PassThrough } from 'node:stream';
import { own } from '#shared/settings/rules.ts';
import type { Account, SignIns } from './signIns.ts';

interface Link {
  token: string;
  account: Account;
  name: string;
  stream: PassThrough;
}
interface WebsiteAnswer {
  status: number;
  type: string;
  body: string;
  encoding?: string;
}

/** The open requests of PCs, and the website's pages that reach the app over them. */
export function createLiveLink({ answer }: SignIns) {
  const links = new Set<Link>();
  const statuses: object[] = [];
  const waiting = new Map<string, (answer: WebsiteAnswer) => void>();
  const pages = new Map<string, { frames: { type: string }[]; closed: boolean }>();
  let asked = 0;

  // The blank line ends an event, so the last newline is written even without data. JSON.stringify
  // escapes line breaks, which keeps the payload on one data line.
  function send({ stream }: Link, name: string, data?: unknown) {
    stream.write(`event: ${name}\n${data === undefined ? '' : `data: ${JSON.stringify(data)}\n`}\n`);
  }
  function tell(name: string, data?: unknown, to: (link: Link) => boolean = () => true) {
    for (const link of links) if (to(link)) send(link, name, data);
  }

  answer('GET /pc/link', ({ token, account, query }) => {
    const link = { token, account, name: query.get('name') ?? '', stream: new PassThrough() };
    links.add(link);
    // Pages are not tied to a link, so the close of one link marks each page closed. They stay in
    // the map until closePage removes them.
    link.stream.on('close', () => {
      links.delete(link);
      for (const page of pages.values()) page.closed = true;
    });
    send(link, 'hello', { at: Date.now() });
    return {
      headers: { 'content-type': 'text/event-stream', 'x-sendaro-notices': 'yes' },
      body: link.stream,
    };
  });
  answer('POST /pc/status', ({ body }) => {
    statuses.push(own(body, 'status') as object);
    return {};
  });
  answer('POST /pc/answer', ({ body }) => {
    waiting.get(String(own(body, 'id')))?.(body as WebsiteAnswer);
    return {};
  });
  answer('POST /pc/ws', ({ body }) => {
    const page = pages.get(String(own(body, 'sid')));
    if (!page) return { status: 410 };
    if (own(body, 'closed')) page.closed = true;
    for (const text of (own(body, 'msgs') as string[]) ?? []) page.frames.push(JSON.parse(text));
    return {};
  });

  return {
    links,
    statuses,
    tell,
    /** Another PC, or the website, changed what the account keeps. */
    changed(what: string, account: Account, by = '') {
      tell('sync', { what }, link => link.account === account && link.token !== by);
    },
    /** The website asks the PC that was linked last. */
    ask(method: string, path: string, body?: unknown) {
      const id = `ask-${++asked}`;
      // The resolver is stored before the event goes out, so an answer finds it however soon it
      // comes.
      const answered = new Promise<WebsiteAnswer>(resolve => waiting.set(id, resolve));
      // A Set keeps the order of insertion, so the last entry is the newest link.
      send([...links].at(-1)!, 'ask', { id, method, path, body });
      return answered;
    },
    /** A page of the website that follows the app. */
    openPage(sid: string) {
      const page = { frames: [] as { type: string }[], closed: false };
      pages.set(sid, page);
      tell('ws-open', { sid });
      return page;
    },
    closePage(sid: string) {
      pages.delete(sid);
      tell('ws-close', { sid });
    },
    /** The network fails. */
    drop() {
      for (const { stream } of links) stream.destroy();
    },
  };
}
export type LiveLink = ReturnType<typeof createLiveLink>;
