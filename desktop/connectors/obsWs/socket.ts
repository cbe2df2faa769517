/*
 * Speaks the handshake and message envelope of obs-websocket over a JSON socket. OBS greets with
 * Hello, `identify` replies, and `onIdentified` tells the caller that requests can follow. From
 * then on events and responses reach the caller's callbacks by their `op`, and frames of another
 * kind are dropped.
 */
import { createHash } from 'node:crypto';
import { type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import { openJsonSocket, type Silence } from '../localProgram/index.ts';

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
  silence?: Silence;
  onPasswordMissing(): void;
  onIdentified(): void;
  onResponse(response: Members): void;
  onEvent(type: string, data: Members): void;
  onError(error: Error): void;
  onClose(code: number): void;
}

/** One visit to OBS. */
export function openObsSocket({ address, password, silence, ...on }: Options) {
  const { onError, onClose } = on;
  // Nothing is sent on opening, because OBS speaks first with its Hello.
  const socket = openJsonSocket(address, { onOpen() {}, onFrame, onError, onClose }, silence);
  const send = (op: number, d: object) => socket.send({ op, d });

  function identify(wanted: unknown) {
    // OBS asks for authentication only when it has a password set. With none to offer here, the
    // visit ends before any Identify.
    if (wanted && !password) {
      on.onPasswordMissing();
      return socket.close();
    }
    const [salt, challenge] = [toText(own(wanted, 'salt')), toText(own(wanted, 'challenge'))];
    // The digest of password and salt is hashed again with the challenge, so the password itself
    // isn't sent.
    const authentication = wanted ? hash(hash(password + salt) + challenge) : undefined;
    send(IDENTIFY, { rpcVersion: 1, authentication });
  }

  function onFrame(frame: unknown) {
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

  return {
    request: (requestType: string, requestId: string, requestData: object) =>
      send(REQUEST, { requestType, requestId, requestData }),
    leave: socket.leave,
  };
}
export type ObsSocket = ReturnType<typeof openObsSocket>;
