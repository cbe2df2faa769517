import type { Translate } from '#shared/platforms/capabilities.ts';

/** "1d 4h", "2h 15m", "5m" or "42s", as its reader writes it. */
export function humanizeDuration(ms: number, t: Translate): string {
  const seconds = Math.max(0, Math.floor(ms / 1000)) || 0;
  const minutes = Math.floor(seconds / 60);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (days) return t('{d}d {h}h', { d: days, h: hours % 24 });
  if (hours) return t('{h}h {m}m', { h: hours, m: minutes % 60 });
  return minutes ? t('{n}m', { n: minutes }) : t('{n}s', { n: seconds });
}
