import type { WebSocket } from 'ws';
import { together } from './restingPages.ts';

/** Pages draw chat that rushes by no more often. */
const EVERY_MS = 100;

/**
 * The chat frames of the app's own pages: the first comes at once, and those of the next tenth of a second in one piece.
 * Each message wakes three processes of the browser, which costs more than reading it.
 */
export function createRushingChat(send: (socket: WebSocket, text: Buffer) => void) {
  const waiting = new Map<WebSocket, { frames: Buffer[]; pause: NodeJS.Timeout }>();

  /** Sends what waits, so that whatever follows comes behind it. */
  function release(socket: WebSocket) {
    const { frames = [], pause } = waiting.get(socket) ?? {};
    clearTimeout(pause);
    waiting.delete(socket);
    if (frames.length > 0) send(socket, together(frames));
    return frames.length > 0;
  }

  function begin(socket: WebSocket) {
    const pause = setTimeout(() => release(socket) && begin(socket), EVERY_MS);
    waiting.set(socket, { frames: [], pause });
  }

  return {
    release,
    /** Whether the page gets this chat frame a moment later. */
    keeps(socket: WebSocket, frame: Buffer) {
      const { frames } = waiting.get(socket) ?? {};
      if (frames) frames.push(frame);
      else begin(socket);
      return Boolean(frames);
    },
  };
}
