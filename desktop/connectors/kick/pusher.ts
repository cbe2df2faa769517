/*
 * Opens a WebSocket that speaks Pusher's JSON frames and turns them into the callbacks of
 * SocketOptions. Channels are subscribed to on opening, pings are answered here, and other frames
 * with readable data go to `onEvent`. A silence watch pings a quiet server and later cuts the
 * connection, which ends in `onClose` like other closings.
 */
import { WebSocket } from 'ws';
import { isText, own, toText } from '#shared/settings/rules.ts';
import { orElse } from '../../lib/guard.ts';
import { watchSilence } from '../../lib/silence.ts';
import type { ChatSocket, SocketOptions } from './socket.ts';

/** Undefined for what is no JSON. */
const parse = (text: string): unknown => orElse(undefined, () => JSON.parse(text));

/** One connection to Pusher, which still carries Kick's chat. Any frame is a sign of life. */
export function openPusher(address: string, options: SocketOptions): ChatSocket {
  const { channels, handshakeMs, pingMs, dropMs, onConnected, onEvent, onError, onClose } = options;
  const socket = new WebSocket(address, { handshakeTimeout: handshakeMs });

  function send(event: string, data: object = {}) {
    // `ws` throws on sending while still connecting, and the silence watch may ask at such a time.
    if (socket.readyState === WebSocket.OPEN) socket.send(JSON.stringify({ event, data }));
  }

  const silence = watchSilence({
    askAfterMs: pingMs,
    dropAfterMs: dropMs,
    ask: () => send('pusher:ping'),
    drop() {
      console.warn(`[kick] chat was silent for ${Math.round(dropMs / 1000)} s; reconnecting`);
      socket.terminate();
    },
  });

  socket.on('open', () => {
    for (const channel of channels) send('pusher:subscribe', { channel });
  });
  socket.on('message', raw => {
    silence.heard();
    const frame = parse(String(raw));
    const event = toText(own(frame, 'event'));
    if (event === 'pusher:ping') return send('pusher:pong');
    if (event === 'pusher:connection_established') return onConnected();
    const sent = own(frame, 'data');
    // Pusher often wraps the payload as JSON text inside the JSON frame: "{\"id\":1}" becomes {
    // id: 1 }. Text that can't be parsed becomes undefined and is dropped below.
    const data = isText(sent) ? parse(sent) : sent;
    // An empty line from nobody would be the result.
    if (data !== undefined) onEvent(event, data);
  });
  // Without a listener, Node would throw the error. Reconnecting is left to the close event that
  // follows.
  socket.on('error', error => onError(error.message));
  socket.on('close', (code, reason) => {
    silence.stop();
    onClose(code, String(reason));
  });

  return { end: () => socket.terminate() };
}
