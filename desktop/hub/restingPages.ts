import type { WebSocket } from 'ws';

const EVERY_MS = 5000;
/** More than that would keep a page busy for too long at once. */
const MOST_FRAMES = 1000;
/** What the streamer hears or has to answer for, though nobody looks at the page. */
const URGENT = new Set(['settings', 'settingsEdits', 'notification', 'relayAlert', 'preflightPing']);

/** Several frames as one text, a list. */
export const together = (frames: readonly Buffer[]) =>
  Buffer.concat([
    ...frames.flatMap((frame, index) => [Buffer.from(index === 0 ? '[' : ','), frame]),
    Buffer.from(']'),
  ]);

/**
 * The frames for pages that nobody sees, such as a minimised window: they get the same ones in the same order, in one
 * piece every few seconds, which costs a PC a fraction of what fifty lines a second do.
 */
export function createRestingPages(send: (socket: WebSocket, text: Buffer) => void) {
  const waiting = new Map<WebSocket, Buffer[]>();
  let timer: NodeJS.Timeout | undefined;

  function flush(socket: WebSocket) {
    const frames = waiting.get(socket) ?? [];
    if (frames.length === 0) return;
    waiting.set(socket, []);
    send(socket, together(frames));
  }

  function wake(socket: WebSocket) {
    flush(socket);
    waiting.delete(socket);
    if (waiting.size > 0) return;
    clearInterval(timer);
    timer = undefined;
  }

  return {
    rest(socket: WebSocket) {
      if (!waiting.has(socket)) waiting.set(socket, []);
      timer ??= setInterval(() => [...waiting.keys()].forEach(flush), EVERY_MS);
    },
    wake,
    /** Whether the page gets this frame later. */
    keeps(socket: WebSocket, type: string, frame: Buffer) {
      const frames = waiting.get(socket);
      if (!frames || URGENT.has(type)) return false;
      frames.push(frame);
      if (frames.length >= MOST_FRAMES) flush(socket);
      return true;
    },
  };
}
