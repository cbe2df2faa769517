import { WebSocket } from 'ws';
import { own, toText } from '#shared/settings/rules.ts';
import type { CloudAccount } from '../../../connectors/cloudLink/index.ts';
import { coalesce } from '../../../lib/coalesce.ts';
import { shownFrame } from './frames.ts';

const PAGES_MAX = 6;
const WAITING_MAX = 2000;
const AT_ONCE = 200;
const POST_MS = 150;

interface Page {
  socket: WebSocket;
  waiting: string[];
  isSending: boolean;
  soon: ReturnType<typeof coalesce>;
}

interface Deps {
  cloud: CloudAccount;
  /** Of the app's own server. */
  port: number;
}

/** The website's pages that follow the app live, each over a connection of its own to the app's server. */
export function createLivePages({ cloud, port }: Deps) {
  const pages = new Map<string, Page>();
  const post = (sid: string, message: object) =>
    cloud.forward({ method: 'POST', path: '/api/pc/ws', body: { sid, ...message } });
  const tellGone = (sid: string) => void post(sid, { closed: true });

  function forget(sid: string) {
    const page = pages.get(sid);
    pages.delete(sid);
    page?.soon.cancel();
    page?.socket.terminate();
  }

  /** One batch at a time: a slow first one would land after newer chat, and erase it. */
  async function send(sid: string, page: Page) {
    if (page.isSending) return;
    page.isSending = true;
    const { status } = await post(sid, { msgs: page.waiting.splice(0, AT_ONCE) });
    page.isSending = false;
    if (pages.get(sid) !== page) return;
    if (status === 404 || status === 410) forget(sid);
    else if (page.waiting.length > 0) page.soon.request();
  }

  function open(question: unknown) {
    const sid = toText(own(question, 'sid'));
    if (!sid || pages.has(sid)) return;
    if (pages.size >= PAGES_MAX) return tellGone(sid);
    // Without a name it is no overlay that somebody has open.
    const socket = new WebSocket(`ws://127.0.0.1:${port}/`);
    const page: Page = {
      socket,
      waiting: [],
      isSending: false,
      soon: coalesce(() => void send(sid, page), POST_MS),
    };
    pages.set(sid, page);
    socket.on('message', data => {
      const text = shownFrame(String(data));
      if (text === null || page.waiting.length >= WAITING_MAX) return;
      page.waiting.push(text);
      page.soon.request();
    });
    // What went wrong follows as the end.
    socket.on('error', () => {});
    socket.on('close', () => {
      if (pages.get(sid) !== page) return;
      forget(sid);
      tellGone(sid);
    });
  }

  return {
    open,
    close: (question: unknown) => forget(toText(own(question, 'sid'))),
    closeAll() {
      for (const sid of [...pages.keys()]) forget(sid);
    },
  };
}
