import type { IncomingMessage, Server } from 'node:http';
import type { Duplex } from 'node:stream';
import { type RawData, WebSocket, WebSocketServer } from 'ws';
import { BY_EDITS, EVENTS_ONLY, type PageRests } from '#shared/contract/hub.ts';
import type { Broadcast, PreflightPong } from '#shared/contract/index.ts';
import type { Edit } from '#shared/settings/edits.ts';
import { own } from '#shared/settings/rules.ts';
import { guard } from '../lib/guard.ts';
import { createSparingWarn } from '../lib/sparingWarn.ts';
import type { Identity } from './identity.ts';
import type { Tell } from './joining.ts';
import { createNewestAlone } from './newestAlone.ts';
import { overlayKind } from './overlayKind.ts';
import { createRestingPages } from './restingPages.ts';
import { createRushingChat } from './rushingChat.ts';

/** A page that holds an open socket. */
export interface PageClient {
  /** The page's own query, without the leading "?". */
  search: string;
  /** "app" for the main window, "chat" for the chat overlay, "wheel" ... */
  kind: string;
  /** Runs as a browser source inside OBS. */
  obs: boolean;
  /** One of the app's own windows. */
  inApp: boolean;
}

interface Deps {
  identity: Identity;
  /** The token that only the app's own windows carry in their user agent, as "Electron/45.0.0". */
  userAgentToken: string;
  /** Outside tools speak to the app over the same socket. */
  answerTool: (socket: object, text: string) => Promise<object | null>;
  tell: Tell;
  /** The snapshot for a page that just opened, as JSON in pieces. */
  hello: () => Buffer[];
  /** The settings as pages may see them, likewise. */
  settingsJson: () => Buffer[];
  /** What has changed in them since the last call. */
  settingsEdits: () => Edit[];
  /** Gives the sounds and pictures of the settings in a frame their short addresses. */
  inFrame: <T>(frame: T) => T;
}

/**
 * A page that stops reading is cut off here, far above any burst of chat. It
 * reconnects when it wakes up and gets what it missed in its first frame.
 */
const MAX_WAITING_BYTES = 64 * 1024 * 1024;
const PONG_MAX_BYTES = 300;
/** A page takes a connection that is silent for longer than half a minute for a dead one. */
const SIGN_OF_LIFE_MS = 15_000;
const PING_STEPS = 10;
/** What every page answers or follows, whatever else it uses. */
const FOR_ALL = ['settings', 'preflightPing', 'alive'];
/** What `settingsEdits` stands for. */
const WITHOUT_EDITS = new Set(['settings', 'settingsOwned']);
const isForAnybody = (type: string) => type !== 'alive';
/** No shorter frame holds a sound or picture that is worth an address. */
const LONG = 4096;
const TEXT = { binary: false };
const [RESTS, WAKES] = [true, false].map(rests =>
  JSON.stringify({ type: 'pageRests', rests } satisfies PageRests),
);

/** A frame whose last member is written already. */
const frameOf = (start: string, json: Buffer[]) =>
  Buffer.concat([Buffer.from(start), ...json, Buffer.from('}')]);

export function createSockets({
  identity,
  userAgentToken,
  answerTool,
  tell,
  hello,
  settingsJson,
  settingsEdits,
  inFrame,
}: Deps) {
  const server = new WebSocketServer({ noServer: true, perMessageDeflate: false, verifyClient });
  const warn = createSparingWarn();
  const clients = new WeakMap<WebSocket, PageClient>();
  /** The frames that a page asks for. Others, and outside tools, get every one. */
  const wanted = new WeakMap<WebSocket, ReadonlySet<string>>();
  /** Pages that follow the settings by what changes in them. */
  const byEdits = new WeakSet<WebSocket>();
  const ownProduct = userAgentToken.split('/')[0];
  const runsIn = (product: string, request: IncomingMessage) =>
    new RegExp(`\\b${product}/`).test(request.headers['user-agent'] ?? '');
  const sendTogether = (socket: WebSocket, text: Buffer) =>
    socket.readyState === WebSocket.OPEN && socket.send(text, TEXT);
  const resting = createRestingPages(sendTogether);
  const rushing = createRushingChat(sendTogether);
  const newest = createNewestAlone(
    (socket, frame, sent) => socket.readyState === WebSocket.OPEN && socket.send(frame, TEXT, sent),
  );
  /** The longest frame so far. Very large settings must not make a page that reads look like one that doesn't. */
  let longest = 0;
  let ping: { id: string; answered: Map<WebSocket, PageClient> } | null = null;

  /** The HTTP gates don't see upgrades, so any website could otherwise listen to the whole chat. */
  function verifyClient(
    { req, origin }: { req: IncomingMessage; origin: string },
    answer: (ok: boolean, status?: number, text?: string) => void,
  ) {
    if (!identity.isOwnHost(req.headers.host)) {
      warn('[ws] rejected connection for host:', req.headers.host);
      answer(false, 403, 'forbidden host');
    } else if (origin && !identity.isOwnOrigin(origin)) {
      warn('[ws] rejected connection from origin:', origin);
      answer(false, 403, 'forbidden origin');
    } else answer(true);
  }

  /** None for outside tools, which connect without saying what they are. */
  function readClient(request: IncomingMessage): PageClient | null {
    const address = URL.parse(request.url ?? '', 'http://localhost');
    const search = address?.searchParams.get('client') ?? null;
    if (search === null) return null;
    return {
      search,
      kind: overlayKind(search),
      obs: runsIn('OBS', request),
      inApp: Boolean(ownProduct) && runsIn(ownProduct!, request),
    };
  }

  function readWishes(request: IncomingMessage): ReadonlySet<string> | null {
    const uses = URL.parse(request.url ?? '', 'http://localhost')?.searchParams.get('uses');
    return uses ? new Set([...FOR_ALL, ...uses.split(',')]) : null;
  }

  function notePong(socket: WebSocket, text: string) {
    let pong: Partial<PreflightPong>;
    try {
      pong = JSON.parse(text);
    } catch {
      return;
    }
    if (pong?.type !== 'preflightPong' || !ping || pong.id !== ping.id) return;
    const search = String(pong.client ?? '');
    const client = clients.get(socket) ?? { search, kind: overlayKind(search), obs: false, inApp: false };
    ping.answered.set(socket, client);
  }

  async function onMessage(socket: WebSocket, data: RawData) {
    const text = data.toString();
    // Every page answers every ping: look before parsing.
    if (text.length < PONG_MAX_BYTES && text.includes('"preflightPong"')) return notePong(socket, text);
    if (text === RESTS) {
      // What waits there for a moment would else come behind what waits for longer.
      rushing.release(socket);
      return resting.rest(socket);
    }
    if (text === WAKES) return resting.wake(socket);
    await guard('ws', 'answering a tool', async () => {
      const reply = await answerTool(socket, text);
      if (reply && socket.readyState === WebSocket.OPEN) socket.send(JSON.stringify(reply));
    });
  }

  function welcome(socket: WebSocket, request: IncomingMessage) {
    // The edits that follow start from what it is told here, also where an engine takes a change back at once.
    broadcastEdits();
    const client = readClient(request);
    if (client) clients.set(socket, client);
    const wishes = readWishes(request);
    if (wishes) wanted.set(socket, wishes);
    if (
      URL.parse(request.url ?? '', 'http://localhost')
        ?.search.split(/[?&]/)
        .includes(BY_EDITS)
    ) {
      byEdits.add(socket);
    }
    // A peer that breaks the protocol costs its own connection, not the process.
    socket.on('error', error => console.warn('[ws] connection failed:', error.message));
    socket.on('message', data => onMessage(socket, data));
    socket.on('close', () => {
      resting.wake(socket);
      rushing.release(socket);
    });
    const first = frameOf(`{"type":"hello","buildId":"${identity.buildId}","config":`, hello());
    longest = Math.max(longest, first.length);
    socket.send(first, TEXT);
    if (!client) return;
    tell('pageOpened', client.kind);
    socket.on('close', () => {
      if (isOpen(client.kind)) return;
      tell('pageClosed', client.kind);
    });
  }

  /** Encodes a frame once for all pages. */
  function send(type: string, encode: () => Buffer, topic = type) {
    const readers = [...server.clients].filter(socket => {
      if (type === 'settingsEdits' || WITHOUT_EDITS.has(type)) {
        if (byEdits.has(socket)) return type === 'settingsEdits';
        if (type === 'settingsEdits') return false;
      }
      const wishes = wanted.get(socket);
      return wishes ? wishes.has(type) || wishes.has(topic) : isForAnybody(type);
    });
    if (readers.length === 0) return;
    let frame: Buffer;
    try {
      frame = encode();
    } catch (error) {
      console.warn('[ws] broadcast:', type, error);
      return;
    }
    longest = Math.max(longest, frame.length);
    for (const socket of readers) {
      if (socket.readyState !== WebSocket.OPEN || resting.keeps(socket, type, frame)) continue;
      if (socket.bufferedAmount > MAX_WAITING_BYTES + longest) {
        console.warn('[ws] a page stopped reading and was disconnected:', clients.get(socket)?.search);
        socket.terminate();
        continue;
      }
      if (type !== 'chat') rushing.release(socket);
      else if (byEdits.has(socket) && rushing.keeps(socket, frame)) continue;
      try {
        if (!newest.takes(socket, type, frame)) socket.send(frame, TEXT);
      } catch (error) {
        console.warn('[ws] a page missed a frame:', error);
      }
    }
  }

  const broadcast: Broadcast = (type, fields) =>
    send(
      type,
      () => {
        const json = JSON.stringify({ type, ...fields });
        return Buffer.from(json.length < LONG ? json : JSON.stringify(inFrame({ type, ...fields })));
      },
      type === 'chat' && own(own(fields, 'message'), 'kind') === 'event' ? EVENTS_ONLY : type,
    );

  function broadcastEdits(save?: string) {
    const edits = settingsEdits();
    if (edits.length > 0 || save) broadcast('settingsEdits', { edits, save });
  }

  /** The records of all open pages. */
  const open = () =>
    [...server.clients]
      .filter(socket => socket.readyState === WebSocket.OPEN)
      .flatMap(socket => clients.get(socket) ?? []);
  const isOpen = (kind: string) => open().some(client => client.kind === kind);

  return {
    broadcast,
    /** What engines have written by themselves. */
    broadcastEdits: () => broadcastEdits(),
    /** The settings as pages may see them. `save` is the id of the save that changed them, if a page gave it one. */
    broadcastSettings(save?: string) {
      broadcastEdits(save);
      send('settings', () =>
        frameOf(`${JSON.stringify({ type: 'settings', save }).slice(0, -1)},"settings":`, settingsJson()),
      );
    },
    pages: {
      open,
      isOpen,
      /** The pages that answer within that time. A newer ping takes an older one's answers. */
      async ping(ms: number): Promise<PageClient[]> {
        const own = { id: `pf-${Date.now()}`, answered: new Map<WebSocket, PageClient>() };
        ping = own;
        broadcast('preflightPing', { id: own.id });
        // In small steps: what holds this PC up for a second holds the answers up too, and costs one of them.
        for (let step = 0; step < PING_STEPS; step++) {
          await new Promise(resolve => setTimeout(resolve, ms / PING_STEPS));
        }
        if (ping === own) ping = null;
        return [...own.answered.values()];
      },
    },
    /** Takes connections on this HTTP server. The answer ends them all. */
    attach(http: Server) {
      const upgrade = (request: IncomingMessage, socket: Duplex, head: Buffer) =>
        server.handleUpgrade(request, socket, head, welcome);
      http.on('upgrade', upgrade);
      const alive = setInterval(() => broadcast('alive', {}), SIGN_OF_LIFE_MS);
      return () => {
        clearInterval(alive);
        http.off('upgrade', upgrade);
        for (const socket of server.clients) socket.terminate();
      };
    },
  };
}
