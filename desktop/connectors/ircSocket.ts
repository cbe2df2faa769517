import { WebSocket } from 'ws';
import { watchSilence } from '../lib/silence.ts';
import { type IrcLine, parseIrcLine } from '../platforms/index.ts';

/** Twitch asks for a sign of life every five minutes. */
const SILENCE_MS = 6 * 60_000;
const HANDSHAKE_MS = 15_000;

interface Options {
  address: string;
  /** Without a password one may only read. */
  login: { nick: string; password?: string };
  channel: string;
  onOpen?(): void;
  onLine(line: IrcLine): void;
  onError(error: Error): void;
  onClose(code: number, reason: string): void;
}

/** One visit to a Twitch chat over its older, text-based socket. It ends with `onClose`, and whoever wants more opens another. */
export function openIrcSocket({ address, login, channel, onOpen, onLine, onError, onClose }: Options) {
  const socket = new WebSocket(address, { handshakeTimeout: HANDSHAKE_MS });
  const silence = watchSilence({ dropAfterMs: SILENCE_MS, drop: () => socket.terminate() });
  let left = false;

  socket.on('open', () => {
    if (left) return;
    socket.send('CAP REQ :twitch.tv/tags twitch.tv/commands');
    if (login.password) socket.send(`PASS ${login.password}`);
    socket.send(`NICK ${login.nick}`);
    // A name is all that may stand here: a line break would begin a command.
    socket.send(`JOIN #${channel.toLowerCase().replace(/\W/g, '')}`);
    onOpen?.();
  });
  socket.on('message', data => {
    silence.heard();
    for (const text of String(data).split('\r\n')) {
      if (left) return;
      if (text.startsWith('PING ')) socket.send(`PONG ${text.slice(5)}`);
      const line = parseIrcLine(text);
      if (line) onLine(line);
    }
  });
  socket.on('error', error => {
    if (!left) onError(error);
  });
  socket.on('close', (code, reason) => {
    silence.stop();
    if (!left) onClose(code, String(reason));
  });

  return {
    close: () => socket.close(),
    /** Ends it without a further word. */
    leave() {
      left = true;
      silence.stop();
      socket.close();
    },
  };
}
export type IrcSocket = ReturnType<typeof openIrcSocket>;
