import { once } from 'node:events';
import { createServer, type IncomingHttpHeaders, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';

export interface SeenRequest {
  method: string;
  path: string;
  query: URLSearchParams;
  /** What stands in the address where the route has a name, as in "/users/:id". */
  params: Record<string, string | undefined>;
  headers: IncomingHttpHeaders;
  /** Parsed where it was JSON, bytes where it was a file, else the text. */
  body: unknown;
}

/** A stream as its body stays open until it ends, or the other side is gone. */
export type Answer = { status?: number; headers?: Record<string, string>; body?: unknown };
type Refuse = (request: Omit<SeenRequest, 'body'>) => Answer | null;
export type Responder = (request: SeenRequest) => Answer | Promise<Answer>;

/** Null lets the socket in. */
type Admit = (
  address: URL,
  headers: IncomingHttpHeaders,
) => (Pick<Answer, 'headers'> & { status: number }) | null;
type Greet = (socket: WebSocket, address: URL, headers: IncomingHttpHeaders) => void;

/** How a path misbehaves: another status, also for a socket, a delay, or an answer that never comes. */
interface Trouble {
  status?: number;
  delayMs?: number;
  /** The answer comes after that. */
  until?: Promise<unknown>;
  silent?: boolean;
  /** The line to it carries no more, in megabits a second. */
  mbps?: number;
}

function readBody(bytes: Buffer, type = ''): unknown {
  if (/octet-stream|image|audio|video/.test(type)) return bytes;
  const text = bytes.toString();
  return type.includes('json') && text ? JSON.parse(text) : text;
}

/** "GET /users/:id" also answers for "/users/7", and tells the id. */
export function findRoute(responders: Map<string, Responder>, asked: string) {
  for (const [route, responder] of responders) {
    const found = new RegExp(`^${route.replace(/:(\w+)/g, '(?<$1>[^/]+)')}$`).exec(asked);
    if (!found) continue;
    const params = Object.entries(found.groups ?? {}).map(([name, part]) => [name, decodeURIComponent(part)]);
    return { responder, params: Object.fromEntries(params) };
  }
  return null;
}

/**
 * A small real server that stands in for an outside service. It answers from the state that its owner keeps,
 * remembers what it was asked, and fails on request.
 */
export async function startStandIn(routes: Record<string, Responder> = {}) {
  const responders = new Map(Object.entries(routes));
  const troubles = new Map<string, Trouble>();
  const requests: SeenRequest[] = [];
  const sockets = new Set<WebSocket>();
  const received: string[] = [];
  let greet: Greet = () => {};
  let admit: Admit = () => null;
  let otherwise: Responder = () => ({ status: 404, body: { error: 'no such path' } });
  let refuse: Refuse = () => null;

  async function serve(req: IncomingMessage, res: ServerResponse) {
    const address = new URL(req.url ?? '/', 'http://stand.in');
    const route = findRoute(responders, `${req.method} ${address.pathname}`);
    const asked = {
      method: req.method ?? 'GET',
      path: address.pathname,
      query: address.searchParams,
      params: route?.params ?? {},
      headers: req.headers,
    };
    const refusal = refuse(asked);
    if (refusal) {
      requests.push({ ...asked, body: '' });
      res.writeHead(refusal.status ?? 400, { ...refusal.headers, connection: 'close' });
      res.end(refusal.body, () => req.socket.destroy());
      return;
    }
    if (req.headers.expect) res.writeContinue();
    const chunks: Buffer[] = [];
    const mbps = troubles.get(address.pathname)?.mbps;
    const begun = performance.now();
    let bits = 0;
    try {
      for await (const chunk of req) {
        chunks.push(chunk);
        bits += chunk.length * 8;
        const early = mbps ? bits / (mbps * 1000) - (performance.now() - begun) : 0;
        if (early > 1) await new Promise(resolve => setTimeout(resolve, early));
      }
    } catch {
      // Whoever asked has hung up.
      return;
    }
    const request = { ...asked, body: readBody(Buffer.concat(chunks), req.headers['content-type']) };
    requests.push(request);

    const trouble = troubles.get(address.pathname);
    if (trouble?.silent) return;
    await trouble?.until;
    if (trouble?.delayMs) await new Promise(resolve => setTimeout(resolve, trouble.delayMs));
    const responder = route?.responder ?? otherwise;
    const answer = trouble?.status
      ? { status: trouble.status, body: { error: 'trouble' } }
      : await responder(request);
    const { status = 200, headers = {}, body } = answer;
    if (body instanceof Readable) {
      res.writeHead(status, headers).flushHeaders();
      body.pipe(res);
      body.on('close', () => res.destroy());
      res.on('close', () => body.destroy());
      return;
    }
    const plain = typeof body === 'string' || body instanceof Uint8Array;
    res.writeHead(status, { 'content-type': plain ? 'text/plain' : 'application/json', ...headers });
    res.end(plain ? body : JSON.stringify(body ?? {}));
  }
  const server = createServer(serve);
  server.on('checkContinue', serve);

  const socketServer = new WebSocketServer({
    server,
    verifyClient({ req }, done) {
      const address = new URL(req.url ?? '/', 'http://stand.in');
      const status = troubles.get(address.pathname)?.status;
      const refusal = status ? { status, headers: {} } : admit(address, req.headers);
      done(!refusal, refusal?.status, undefined, refusal?.headers);
    },
  });
  socketServer.on('connection', (socket, req) => {
    sockets.add(socket);
    socket.on('close', () => sockets.delete(socket));
    socket.on('message', data => received.push(String(data)));
    greet(socket, new URL(req.url ?? '/', 'http://stand.in'), req.headers);
  });

  // A busy machine may take longer between two requests than a server usually waits.
  server.keepAliveTimeout = 0;
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;

  return {
    address: `http://127.0.0.1:${port}`,
    socketAddress: `ws://127.0.0.1:${port}`,
    requests,
    received,
    sockets,
    answer(route: string, responder: Responder) {
      responders.set(route, responder);
    },
    /** For every route without an answer of its own. */
    answerOthers(responder: Responder) {
      otherwise = responder;
    },
    /** Answered before the body has come, and hung up on: whoever still sends may find nothing but a broken line. */
    refuseAtOnce(listener: Refuse) {
      refuse = listener;
    },
    trouble(path: string, trouble: Trouble | null) {
      if (trouble) troubles.set(path, trouble);
      else troubles.delete(path);
    },
    onSocket(listener: Greet) {
      greet = listener;
    },
    /** Resolves once the next one listens: what is sent before that reaches nobody. */
    nextSocket: () => once(socketServer, 'connection'),
    /** Turns sockets away before they open. */
    onHandshake(listener: Admit) {
      admit = listener;
    },
    /** Text goes out as it is, anything else as JSON. */
    send(frame: unknown) {
      const text = typeof frame === 'string' ? frame : JSON.stringify(frame);
      for (const socket of sockets) socket.send(text);
    },
    async stop() {
      for (const socket of sockets) socket.terminate();
      socketServer.close();
      server.closeAllConnections();
      await new Promise(resolve => server.close(resolve));
    },
  };
}
export type StandIn = Awaited<ReturnType<typeof startStandIn>>;
