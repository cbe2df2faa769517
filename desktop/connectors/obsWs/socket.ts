import { createHash } from 'node:crypto';
import { WebSocket } from 'ws';
import { type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import { orElse } from '../../lib/guard.ts';
import { watchSilence } from '../../lib/silence.ts';

const HANDSHAKE_MS = 15_000;

/** The kinds of message of obs-websocket 5 that are needed here. */
const HELLO = 0;
const IDENTIFY = 1;
const IDENTIFIED = 2;
const EVENT = 5;
const REQUEST = 6;
const RESPONSE = 7;

const hash = (text: string) => createHash('sha256').update(text).digest('base64');

interface Options {
  address: string;
  /** Empty for none. */
  password: string;
  /** After how much silence OBS is asked for a sign of life, and after how much it counts as gone. */
  silence: { askAfterMs: number; dropAfterMs: number };
  onPasswordMissing(): void;
  onIdentified(): void;
  onResponse(response: Members): void;
  onEvent(type: string, data: Members): void;
  onError(error: Error): void;
  onClose(code: number): void;
}

/** One visit to OBS. After `leave`, whatever still comes of it is nobody's business. */
export function openObsSocket({ address, password, silence, ...on }: Options) {
  const socket = new WebSocket(address, { handshakeTimeout: HANDSHAKE_MS });
  let left = false;
  let watch: ReturnType<typeof watchSilence> | undefined;

  const send = (op: number, d: object) => socket.send(JSON.stringify({ op, d }));

  function identify(wanted: unknown) {
    if (wanted && !password) {
      on.onPasswordMissing();
      return socket.close();
    }
    const [salt, challenge] = [toText(own(wanted, 'salt')), toText(own(wanted, 'challenge'))];
    const authentication = wanted ? hash(hash(password + salt) + challenge) : undefined;
    send(IDENTIFY, { rpcVersion: 1, authentication });
  }

  function hear(frame: unknown) {
    const data = membersOf(own(frame, 'd'));
    switch (own(frame, 'op')) {
      case HELLO:
        return identify(data.authentication);
      case IDENTIFIED:
        return on.onIdentified();
      case EVENT:
        return on.onEvent(toText(data.eventType), membersOf(data.eventData));
      case RESPONSE:
        return on.onResponse(data);
    }
  }

  // An OBS on another PC may lose its power without a word.
  socket.on('open', () => {
    watch = watchSilence({ ...silence, ask: () => socket.ping(), drop: () => socket.terminate() });
  });
  socket.on('pong', () => watch?.heard());
  socket.on('message', text => {
    watch?.heard();
    if (!left) hear(orElse(null, () => JSON.parse(String(text))));
  });
  // Stays on to the end: one that is left while it still connects fails a moment later.
  socket.on('error', error => {
    if (!left) on.onError(error);
  });
  socket.on('close', code => {
    watch?.stop();
    if (!left) on.onClose(code);
  });

  return {
    request(requestType: string, requestId: string, requestData: object) {
      if (socket.readyState !== WebSocket.OPEN) throw new Error('OBS send failed');
      send(REQUEST, { requestType, requestId, requestData });
    },
    leave() {
      left = true;
      watch?.stop();
      socket.terminate();
    },
  };
}
export type ObsSocket = ReturnType<typeof openObsSocket>;
