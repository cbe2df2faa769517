import { createHash, randomBytes } from 'node:crypto';
import type { WebSocket } from 'ws';
import { isObject, own, toText } from '#shared/settings/rules.ts';
import { type ObsAnswer, obsRequests } from './obs/requests.ts';
import { createObsState } from './obs/state.ts';
import { startStandIn } from './standIn.ts';

export { refuse } from './obs/requests.ts';

const OP = { hello: 0, identify: 1, identified: 2, event: 5, request: 6, response: 7 };
const PASSWORD_WRONG = 4009;
const NOT_IDENTIFIED = 4007;
const NOT_READY = 207;
/** For so long it loads its scenes, and answers nobody's questions. */
const LOADS_MS = 500;

const sha256 = (text: string) => createHash('sha256').update(text).digest('base64');

/** OBS with its WebSocket server (obs-websocket 5) and our plugin. Its state is the streamer's set-up. */
export async function startObs() {
  const server = await startStandIn();
  const state = createObsState();
  const identified = new Set<WebSocket>();
  /** Every request that came, the oldest first. */
  const asked: { type: string; data: unknown }[] = [];
  let isReadyAt = 0;
  const load = () => {
    isReadyAt = performance.now() + LOADS_MS;
  };

  const frame = (op: number, d: object) => JSON.stringify({ op, d });
  function tell(eventType: string, eventData: object) {
    for (const socket of identified) socket.send(frame(OP.event, { eventType, eventIntent: 1, eventData }));
  }
  const answers = new Map<string, ObsAnswer>(Object.entries(obsRequests(state, tell)));

  function respond(request: unknown) {
    const requestType = toText(own(request, 'requestType'));
    const data = own(request, 'requestData');
    asked.push({ type: requestType, data });
    const head = { requestType, requestId: own(request, 'requestId') };
    if (performance.now() < isReadyAt) {
      const comment = 'OBS is not ready to perform the request.';
      return { ...head, requestStatus: { result: false, code: NOT_READY, comment } };
    }
    const answer = answers.get(requestType);
    if (!answer) {
      const comment = 'Your request type is not valid.';
      return { ...head, requestStatus: { result: false, code: 204, comment } };
    }
    try {
      const responseData = answer(isObject(data) ? data : {});
      return { ...head, requestStatus: { result: true, code: 100 }, responseData };
    } catch (error) {
      const { code = 205, message } = error as Error & { code?: number };
      return { ...head, requestStatus: { result: false, code, ...(message && { comment: message }) } };
    }
  }

  server.onSocket(socket => {
    const [salt, challenge] = [randomBytes(32).toString('base64'), randomBytes(32).toString('base64')];
    const expected = () => sha256(sha256(state.password + salt) + challenge);
    socket.on('close', () => identified.delete(socket));
    socket.on('message', text => {
      const { op, d } = JSON.parse(String(text));
      if (op === OP.identify) {
        if (state.password && own(d, 'authentication') !== expected()) {
          return socket.close(PASSWORD_WRONG, 'Authentication failed.');
        }
        identified.add(socket);
        return socket.send(frame(OP.identified, { negotiatedRpcVersion: 1 }));
      }
      if (!identified.has(socket)) return socket.close(NOT_IDENTIFIED, 'Identify first.');
      if (op === OP.request) socket.send(frame(OP.response, respond(d)));
    });
    const authentication = state.password ? { authentication: { challenge, salt } } : {};
    socket.send(frame(OP.hello, { obsWebSocketVersion: '5.5.4', rpcVersion: 1, ...authentication }));
  });

  const port = Number(new URL(server.address).port);
  return {
    ...server,
    services: {},
    hint: `OBS: host localhost, port ${port}, password ${state.password}`,
    port,
    state,
    asked,
    tell,
    /** Answers a request in another way from now on; `refuse` turns it away. */
    answerRequest: (type: string, answer: ObsAnswer) => void answers.set(type, answer),
    /** The program is gone in the middle of it all, until it is opened again. */
    quit() {
      server.trouble('/', { status: 503 });
      for (const socket of server.sockets) socket.terminate();
      for (const output of [state.stream, state.record, state.virtualCam]) output.active = false;
    },
    /** The streamer closes it, and has agreed that its stream ends so. */
    close() {
      tell('ExitStarted', {});
      server.trouble('/', { status: 503 });
      for (const socket of server.sockets) socket.close(1001);
      for (const output of [state.stream, state.record, state.virtualCam]) output.active = false;
    },
    /** Other scenes, which the streamer has picked. */
    load,
    /** Its WebSocket server is there before its scenes are. */
    open() {
      load();
      server.trouble('/', null);
    },
  };
}
export type ObsStandIn = Awaited<ReturnType<typeof startObs>>;
