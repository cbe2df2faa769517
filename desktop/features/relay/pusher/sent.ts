import { createDelay } from './delay.ts';

/** Then a line counts as dead. */
const STALL_MS = 30_000;
/** Other lines move several times a second. */
const STUCK_MS = 5000;

/** How much a program has sent to a platform, from what FFmpeg tells of it. */
export function createSent() {
  let last: { bytes: number; at: number } | null = null;
  let [bytes, kbps, movedAt, since] = [0, 0, 0, 0];
  let hasMoved = false;
  const delay = createDelay();

  return {
    /** Another program counts from 0 again. */
    restart() {
      last = null;
      [kbps, movedAt, since] = [0, performance.now(), 0];
      delay.restart();
    },
    /** Answers whether more was sent since the line before. */
    note(line: string) {
      const sentUs = Number(/^out_time_us=(\d+)/.exec(line)?.[1]);
      // A line that stands still may be a platform that hangs.
      if (sentUs > 0 && hasMoved) delay.note(sentUs / 1000);
      if (!line.startsWith('total_size=')) return false;
      const now = performance.now();
      bytes = Number(line.slice('total_size='.length)) || 0;
      if (last && last.at < now) {
        const rate = ((bytes - last.bytes) * 8) / (now - last.at);
        kbps = kbps === 0 ? rate : kbps * 0.6 + rate * 0.4;
      }
      hasMoved = bytes > (last?.bytes ?? 0);
      if (hasMoved || !last) movedAt = now;
      if (hasMoved) since ||= now;
      last = { bytes, at: now };
      return hasMoved;
    },
    bytes: () => bytes,
    kbps: () => (last && performance.now() - movedAt < STUCK_MS ? Math.round(kbps) : 0),
    delay,
    /** For how long by now. */
    ms: () => (since ? performance.now() - since : 0),
    isStalled: () => performance.now() - movedAt >= STALL_MS,
  };
}
export type Sent = ReturnType<typeof createSent>;
