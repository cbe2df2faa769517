import { WebSocket } from 'ws';
import { orElse } from '../../lib/guard.ts';
import { watchSilence } from '../../lib/silence.ts';

const HANDSHAKE_MS = 15_000;
/** After how much silence the program is asked for a sign of life, and after how much it counts as gone. */
const SILENCE = { askAfterMs: 10_000, dropAfterMs: 30_000 };
export type Silence = typeof SILENCE;

export interface SocketEvents {
  onOpen(): void;
  /** Undefined for what is no JSON. */
  onFrame(frame: unknown): void;
  onError(error: Error): void;
  onClose(code: number): void;
}

/** One visit to a program that speaks JSON. After `leave`, whatever still comes of it is nobody's business. */
export function openJsonSocket(
  address: string,
  { onOpen, onFrame, onError, onClose }: SocketEvents,
  silence: Silence = SILENCE,
) {
  const socket = new WebSocket(address, { handshakeTimeout: HANDSHAKE_MS });
  let left = false;
  let watch: ReturnType<typeof watchSilence> | undefined;
  const unlessLeft =
    <T extends unknown[]>(listener: (...said: T) => void) =>
    (...said: T) => {
      if (!left) listener(...said);
    };

  // A program on another PC may lose its power without a word.
  socket.on('open', () => {
    watch = watchSilence({ ...silence, ask: () => socket.ping(), drop: () => socket.terminate() });
  });
  for (const sign of ['pong', 'message']) socket.on(sign, () => watch?.heard());
  socket.on('close', () => watch?.stop());

  socket.on('open', unlessLeft(onOpen));
  socket.on(
    'message',
    unlessLeft(text => onFrame(orElse(undefined, () => JSON.parse(String(text))))),
  );
  // Stays on to the end: one that is left while it still connects fails a moment later.
  socket.on('error', unlessLeft(onError));
  socket.on(
    'close',
    unlessLeft(code => onClose(code)),
  );

  return {
    /** False when nobody would get it. */
    send(frame: object) {
      const isOpen = socket.readyState === WebSocket.OPEN;
      if (isOpen) socket.send(JSON.stringify(frame));
      return isOpen;
    },
    close: () => socket.close(),
    leave() {
      left = true;
      watch?.stop();
      socket.terminate();
    },
  };
}
export type JsonSocket = ReturnType<typeof openJsonSocket>;
