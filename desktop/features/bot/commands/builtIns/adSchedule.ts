/*
 * Turns Twitch's ad schedule into an answer for chat: either a finished sentence or, as an object,
 * just the countdown to the next break. Times are brought to milliseconds first, then a running
 * break is looked for before a coming one.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { TwitchAdSchedule } from '../../../../adapters/index.ts';

const USUAL_BREAK_MS = 180_000;
/** Twitch tells of a break a moment late. */
const LATE_MS = 15_000;

type Schedule = Partial<Pick<TwitchAdSchedule, 'next_ad_at' | 'last_ad_at' | 'duration'>>;

/** Milliseconds; 0 where there is none. */
function adTime(value: string | number | null | undefined): number {
  const text = String(value ?? '').trim();
  if (!/^\d+$/.test(text)) return Date.parse(text) || 0;
  const time = Number(text);
  // Below 1e12 a number is taken as seconds: 1700000000 becomes 1700000000000.
  return time < 1e12 ? time * 1000 : time;
}

function adCountdown(ms: number, t: Translate): string {
  if (ms < 60_000) return t('{n}s', { n: Math.max(1, Math.ceil(ms / 1000)) });
  // Rounded before it is split, so 59 min 40 s reads "1h" and never "60m".
  const minutes = Math.round(ms / 60_000);
  const [d, h, m] = [Math.floor(minutes / 1440), Math.floor(minutes / 60) % 24, minutes % 60];
  if (d) return h ? t('{d}d {h}h', { d, h }) : t('{n}d', { n: d });
  if (h) return m ? t('{h}h {m}m', { h, m }) : t('{n}h', { n: h });
  return t('{n}m', { n: m });
}

function adSecondsLeft(ms: number, t: Translate): string {
  const seconds = Math.max(1, Math.round(ms / 1000));
  return seconds < 60
    ? t('{n}s', { n: seconds })
    : t('{minutes}m {seconds}s', { minutes: Math.floor(seconds / 60), seconds: seconds % 60 });
}

const running = (left: number, t: Translate) =>
  t('An ad break is running now (about {left} left). Subs never see ads.', { left: adSecondsLeft(left, t) });

/** `value`: how long until the next break. `live` is unknown while Twitch can't tell. */
export function describeAdSchedule(
  schedule: Schedule | null,
  now: number,
  t: Translate,
  live?: boolean,
): string | { value: string } {
  // Only a definite false ends it here; undefined goes on to the schedule.
  if (live === false) return t('Stream is offline.');
  const next = adTime(schedule?.next_ad_at);
  const last = adTime(schedule?.last_ad_at);
  const duration = Math.max(0, (schedule?.duration ?? 0) * 1000);
  const length = duration || USUAL_BREAK_MS;
  const hasBegun = last > 0 && last <= now;

  // Needs a known duration, or the last break would seem to run for the usual length.
  if (hasBegun && duration > 0 && now - last < length) return running(last + length - now, t);
  if (next > now) return { value: adCountdown(next - now, t) };
  // The planned time has passed without a newer schedule, so the break counts as begun then. At
  // 185 s into one of 180 s the grace still holds, and the negative rest is shown as 1s.
  const start = hasBegun ? Math.max(next, last) : next;
  return next > 0 && now - start <= length + LATE_MS
    ? running(start + length - now, t)
    : t('No ad scheduled right now.');
}
