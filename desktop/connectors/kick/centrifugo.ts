import { WebSocket } from 'ws';
import { isObject, isText, own, toNumber, toText } from '#shared/settings/rules.ts';
import { orElse } from '../../lib/guard.ts';
import { watchSilence } from '../../lib/silence.ts';
import { createTimers } from '../../lib/timers.ts';
import type { ChatSocket, SocketOptions } from './socket.ts';

export interface CentrifugoServer {
  address: string;
  /** Whoever names no page of Kick's is turned away. */
  origin: string;
  token: string;
  /** For the same guest, before the one in use has run out. */
  renewToken(): Promise<string>;
}

/** Of the commands without which there is no chat. */
const CONNECT = 1;
const CHAT = 2;

/** One connection to Kick's own chat server: commands and answers in JSON, one a line, several in a frame. */
export function openCentrifugo(
  { address, origin, token, renewToken }: CentrifugoServer,
  { channels, handshakeMs, dropMs, onConnected, onEvent, onError, onClose }: SocketOptions,
): ChatSocket {
  const socket = new WebSocket(address, { handshakeTimeout: handshakeMs, origin });
  const timers = createTimers();
  let lastId = CONNECT;

  function send(command: object) {
    if (socket.readyState === WebSocket.OPEN) socket.send(JSON.stringify(command));
  }
  const ask = (command: object) => send({ id: ++lastId, ...command });

  const silence = watchSilence({
    dropAfterMs: dropMs,
    drop(quietMs) {
      console.warn(`[kick] chat was silent for ${Math.round(quietMs / 1000)} s; reconnecting`);
      socket.terminate();
    },
  });

  function keepAdmitted(granted: unknown) {
    const seconds = toNumber(own(granted, 'ttl'));
    if (!(seconds > 0)) return;
    timers.after(seconds * 800, () =>
      renewToken().then(
        fresh => ask({ refresh: { token: fresh } }),
        // The server ends the connection then, and the next one begins with a new token.
        error => console.warn('[kick] renewing the chat token failed:', error.message),
      ),
    );
  }

  function connected(granted: unknown) {
    const ping = toNumber(own(granted, 'ping'));
    if (ping > 0) silence.allow(ping * 1000 + dropMs);
    keepAdmitted(granted);
    for (const channel of channels) ask({ subscribe: { channel } });
  }

  function heard(reply: unknown) {
    if (!isObject(reply)) return;
    const { id, error, connect, refresh, push } = reply;
    if (Object.keys(reply).length === 0) return send({});
    if (error) {
      console.warn('[kick] the chat server refused:', JSON.stringify(error));
      if (id !== CONNECT && id !== CHAT) return;
      onError(toText(own(error, 'message')));
      return socket.terminate();
    }
    if (id === CHAT) onConnected();
    if (connect) connected(connect);
    if (refresh) keepAdmitted(refresh);
    const sent = own(own(push, 'pub'), 'data');
    const data = own(sent, 'data');
    const event = isText(data) ? orElse<unknown>(undefined, () => JSON.parse(data)) : data;
    if (event !== undefined) onEvent(toText(own(sent, 'event')), event);
    // Chat would stay silent while the connection lives on.
    if (own(push, 'unsubscribe')) socket.terminate();
  }

  socket.on('open', () => send({ id: CONNECT, connect: { token, name: 'js' } }));
  socket.on('message', raw => {
    silence.heard();
    for (const line of String(raw).split('\n')) heard(orElse<unknown>(null, () => JSON.parse(line)));
  });
  socket.on('error', error => onError(error.message));
  socket.on('close', (code, reason) => {
    silence.stop();
    timers.stop();
    onClose(code, String(reason));
  });

  return { end: () => socket.terminate() };
}
