import type { Stream } from './record.ts';

const MINUTE_MS = 60_000;

/** "1h 30m", or "5m" within the first hour; empty while no stream runs. */
export function uptimeOf(running: Readonly<Stream> | null) {
  if (!running) return '';
  const minutes = Math.max(0, Math.floor((Date.now() - running.startedAt) / MINUTE_MS));
  const hours = Math.floor(minutes / 60);
  return hours > 0 ? `${hours}h ${minutes % 60}m` : `${minutes}m`;
}
