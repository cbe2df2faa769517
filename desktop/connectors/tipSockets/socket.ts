import { WebSocket } from 'ws';
import type { Feed } from './feed.ts';

const HANDSHAKE_MS = 15_000;

interface Options {
  /** It holds the streamer's token, so it must not reach any log. */
  address: string;
  feed: Feed;
  onText(text: string): void;
  onPong?(): void;
  onClose(): void;
}

/** One visit to a service's live socket. After `leave`, whatever still comes of it is nobody's business. */
export function openSocket({ address, feed, onText, onPong, onClose }: Options) {
  const socket = new WebSocket(address, { handshakeTimeout: HANDSHAKE_MS });
  let left = false;
  const unlessLeft =
    <Args extends unknown[]>(heard: (...args: Args) => void) =>
    (...args: Args) => {
      if (!left) heard(...args);
    };

  socket.on(
    'unexpected-response',
    unlessLeft((_request, { statusCode }) => {
      if (statusCode === 401 || statusCode === 403) feed.refuse('bad_token');
      else feed.retry('cant_reach');
    }),
  );
  socket.on(
    'message',
    unlessLeft((data, isBinary) => {
      if (!isBinary) onText(String(data));
    }),
  );
  socket.on(
    'pong',
    unlessLeft(() => onPong?.()),
  );
  socket.on('error', unlessLeft(feed.noteError));
  socket.on('close', unlessLeft(onClose));

  return {
    send(text: string) {
      if (socket.readyState === WebSocket.OPEN) socket.send(text);
    },
    ping() {
      if (socket.readyState === WebSocket.OPEN) socket.ping();
    },
    leave() {
      left = true;
      socket.terminate();
    },
  };
}
