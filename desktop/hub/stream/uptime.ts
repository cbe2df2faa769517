import type { Stream } from './record.ts';

const MINUTE_MS = 60_000;

/** How long it has run, or did: "1h 30m", or "5m" within the first hour. Empty without one. */
export function uptimeOf(stream: Readonly<Stream> | null) {
  if (!stream) return '';
  const { startedAt, endedAt } = stream;
  const minutes = Math.max(0, Math.floor(((endedAt || Date.now()) - startedAt) / MINUTE_MS));
  const hours = Math.floor(minutes / 60);
  return hours > 0 ? `${hours}h ${minutes % 60}m` : `${minutes}m`;
}
