import { clockTime } from '#shared/clockTime.ts';
import { formatDate, formatNumber, formatTime, t } from './index.ts';

// How long something takes, when it was and how long ago that is, in the few forms that the pages write.

const SECOND = 1000;
export const MINUTE = 60 * SECOND;
export const HOUR = 60 * MINUTE;
export const DAY = 24 * HOUR;
export const WEEK = 7 * DAY;

/** A whole stream: "1h 0m", "45m" or "under a minute". Rounded, as in its notice and in Analytics. */
export function spanText(ms: number) {
  if (!(ms >= MINUTE)) return t('under a minute');
  const minutes = Math.round(ms / MINUTE);
  const [h, m] = [Math.floor(minutes / 60), minutes % 60];
  return h > 0 ? t('{h}h {m}m', { h, m }) : t('{m}m', { m });
}

/** A stream or a part of it: "2h 5m", "45m", "30s". */
export function durationText(ms: number) {
  const minutes = Math.round(ms / MINUTE);
  if (ms < MINUTE) return t('{n}s', { n: Math.max(0, Math.round(ms / SECOND)) });
  if (minutes < 60) return t('{n}m', { n: minutes });
  const [hours, rest] = [formatNumber(Math.floor(minutes / 60)), minutes % 60];
  return rest ? t('{hours}h {minutes}m', { hours, minutes: rest }) : t('{n}h', { n: hours });
}

/** A short time, to the second: "2m 10s". */
export function gapText(ms: number) {
  const seconds = Math.round(ms / SECOND);
  if (seconds < 60 || seconds % 60 === 0 || seconds >= 3600) return durationText(ms);
  return t('{minutes}m {seconds}s', { minutes: Math.floor(seconds / 60), seconds: seconds % 60 });
}

/** "05:09", "1:02:05": it never changes its width while somebody watches it. */
export const steadyClock = (ms: number) => clockTime(ms).padStart(5, '0');

/** "9:05", also where the clock says whether it is morning or evening. */
export const shortClock = (time: number) =>
  time ? formatTime(time, { hour: 'numeric', minute: '2-digit' }).replace(/\s*[ap]m$/i, '') : '';

/** Since a moment, which may lie ahead by a clock that differs. What is no time counts as now. */
const ageOf = (time: unknown) => Math.max(0, Date.now() - (Number(time) || Date.now()));

/** "5m ago", counting seconds too, or bare "5m" where there is little room. */
export function timeAgo(time: unknown, bare = false) {
  const seconds = Math.round(ageOf(time) / SECOND);
  const age =
    seconds < 60
      ? t('{n}s', { n: seconds })
      : seconds < 3600
        ? t('{n}m', { n: Math.floor(seconds / 60) })
        : seconds < 86_400
          ? t('{n}h', { n: Math.floor(seconds / 3600) })
          : t('{n}d', { n: Math.floor(seconds / 86_400) });
  return bare ? age : t('{n} ago', { n: age });
}

/** "just now", "5 min ago" or "2 h ago"; nothing for a moment that is missing. */
export function timeAgoShort(time: number | null | undefined) {
  if (!time) return '';
  const seconds = Math.round(ageOf(time) / SECOND);
  if (seconds < 60) return t('just now');
  if (seconds < 3600) return t('{n} min ago', { n: Math.floor(seconds / 60) });
  return t('{n} h ago', { n: Math.floor(seconds / 3600) });
}

/** "just now", "5m ago", "2d ago": nobody counts seconds there. */
export function relativeAgo(time: number | undefined) {
  const age = ageOf(time);
  if (age < MINUTE) return t('just now');
  if (age < HOUR) return t('{n}m ago', { n: Math.floor(age / MINUTE) });
  if (age < DAY) return t('{n}h ago', { n: Math.floor(age / HOUR) });
  return t('{n}d ago', { n: Math.floor(age / DAY) });
}

/** The same for a week, and then a date; nothing without a time. */
export function seenAgo(at: number) {
  if (!at) return '';
  if (ageOf(at) < WEEK) return relativeAgo(at);
  const isThisYear = new Date(at).getFullYear() === new Date().getFullYear();
  return formatDate(at, { month: 'short', day: 'numeric', year: isThisYear ? undefined : 'numeric' });
}

/** Of something planned: "in 5m", "2d ago". */
export function relativeTimeText(at: number | null, now = Date.now()) {
  if (at === null) return '';
  const [distance, isPast] = [Math.abs(at - now), at < now];
  if (distance < MINUTE) return isPast ? t('just now') : t('in a moment');
  if (distance < HOUR) {
    const n = Math.round(distance / MINUTE);
    return isPast ? t('{n}m ago', { n }) : t('in {n}m', { n });
  }
  if (distance < DAY) {
    const n = Math.round(distance / HOUR);
    return isPast ? t('{n}h ago', { n }) : t('in {n}h', { n });
  }
  const n = Math.round(distance / DAY);
  return isPast ? t('{n}d ago', { n }) : t('in {n}d', { n });
}
