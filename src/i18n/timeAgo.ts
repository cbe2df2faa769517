import { t } from './index.ts';

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** Whole seconds since a moment, which may lie ahead by a clock that differs. What is no time counts as now. */
const secondsSince = (time: unknown) =>
  Math.max(0, Math.round((Date.now() - (Number(time) || Date.now())) / 1000));

/** "5m ago", or bare "5m" where there is little room. */
export function timeAgo(time: unknown, bare = false) {
  const seconds = secondsSince(time);
  const age =
    seconds < MINUTE
      ? t('{n}s', { n: seconds })
      : seconds < HOUR
        ? t('{n}m', { n: Math.floor(seconds / MINUTE) })
        : seconds < DAY
          ? t('{n}h', { n: Math.floor(seconds / HOUR) })
          : t('{n}d', { n: Math.floor(seconds / DAY) });
  return bare ? age : t('{n} ago', { n: age });
}

/** "just now", "5 min ago" or "2 h ago"; nothing for a moment that is missing. */
export function timeAgoShort(time: number | null | undefined) {
  if (!time) return '';
  const seconds = secondsSince(time);
  if (seconds < MINUTE) return t('just now');
  if (seconds < HOUR) return t('{n} min ago', { n: Math.floor(seconds / MINUTE) });
  return t('{n} h ago', { n: Math.floor(seconds / HOUR) });
}
