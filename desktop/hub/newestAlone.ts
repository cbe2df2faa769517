import type { WebSocket } from 'ws';

/** Each tells all that there is to know, some of them several times a second. */
const WHOLE = new Set(['kickStats', 'twitchStats', 'tiktokStats', 'liveState']);

/** A page that falls behind needs the newest list alone: all those before it would wait for it in memory. */
export function createNewestAlone(send: (socket: WebSocket, frame: Buffer, sent: () => void) => void) {
  /** By type: one is on its way, and what is to follow it. */
  const underWay = new WeakMap<WebSocket, Map<string, Buffer | null>>();

  function begin(socket: WebSocket, frames: Map<string, Buffer | null>, type: string, frame: Buffer) {
    frames.set(type, null);
    send(socket, frame, () => {
      const next = frames.get(type);
      if (next) begin(socket, frames, type, next);
      else frames.delete(type);
    });
  }

  return {
    /** Whether the frame is sent from here. */
    takes(socket: WebSocket, type: string, frame: Buffer) {
      if (!WHOLE.has(type)) return false;
      const frames = underWay.get(socket) ?? new Map<string, Buffer | null>();
      underWay.set(socket, frames);
      if (frames.has(type)) frames.set(type, frame);
      else begin(socket, frames, type, frame);
      return true;
    },
  };
}
