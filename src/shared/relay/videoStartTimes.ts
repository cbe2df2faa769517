import { msg } from '../msg.ts';
import { partsIn, zonedTime, zoneOk } from '../zonedTime.ts';

/** One scheduled video stream. `startAt` is always its next start: a repeating one moves on after each run. */
export interface VideoSchedule {
  id: string;
  /** The videos to play, in order. */
  ids: string[];
  loop: boolean;
  shuffle: boolean;
  startAt: number;
  /** Weekdays it repeats on, 0 is Sunday; empty means once. */
  days: number[];
  /** The zone whose wall clock the days and the time of day follow. */
  tz: string;
  /** The time of day, as minutes since midnight: the clock change of one night must not move it for good. */
  minuteOfDay: number;
  /** 0: no end time. */
  stopAfterMin: number;
  tagTitle: boolean;
}

export const MAX_SCHEDULES = 20;
export const MAX_STOP_AFTER_MIN = 43_200;
const FURTHEST_MS = 60 * 24 * 60 * 60_000;
const MINUTE_MS = 60_000;

const newId = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(5)), byte => byte.toString(16).padStart(2, '0')).join('');

const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

const isMinuteOfDay = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 0 && Number(value) < 24 * 60;

function minuteOfDayAt(at: number, tz: string) {
  const { h, min } = partsIn(at, tz);
  return h * 60 + min;
}

/** No start is further from 1970 than a date can say. */
const LATEST = 8.64e15;

export function sanitizeSchedule(value: unknown): VideoSchedule | null {
  if (typeof value !== 'object' || value === null) return null;
  const saved = value as Record<string, unknown>;
  const startAt = Math.round(Number(saved.startAt));
  if (!(startAt > 0 && startAt <= LATEST)) return null;

  const days = list(saved.days)
    .map(Number)
    .filter(day => Number.isInteger(day) && day >= 0 && day <= 6);
  const ids = list(saved.ids).filter(id => typeof id === 'string' && id !== '') as string[];
  const stopAfter = Math.round(Number(saved.stopAfterMin)) || 0;
  const tz = zoneOk(saved.tz) ? saved.tz : 'UTC';
  return {
    id: typeof saved.id === 'string' && /^[A-Za-z0-9]{1,24}$/.test(saved.id) ? saved.id : newId(),
    ids: ids.slice(0, 50).map(id => id.slice(0, 40)),
    loop: Boolean(saved.loop),
    shuffle: Boolean(saved.shuffle),
    startAt,
    days: [...new Set(days)].sort((a, b) => a - b),
    tz,
    minuteOfDay: isMinuteOfDay(saved.minuteOfDay) ? saved.minuteOfDay : minuteOfDayAt(startAt, tz),
    stopAfterMin: Math.max(0, Math.min(stopAfter, MAX_STOP_AFTER_MIN)),
    tagTitle: Boolean(saved.tagTitle),
  };
}

/** The start that was asked for. Refusals are sentences that whoever shows them translates. */
export function checkStartAt(wanted: unknown, now = Date.now()): number {
  const startAt = Number(wanted);
  if (!Number.isFinite(startAt) || startAt <= 0) throw new Error(msg('Pick a start time.'));
  if (startAt < now - MINUTE_MS) throw new Error(msg('That time has passed. Pick a later one.'));
  if (startAt > now + FURTHEST_MS) throw new Error(msg('Pick a time within the next 60 days.'));
  return Math.round(startAt);
}

/** Its first start after this moment; 0 when there is none. One that doesn't repeat has a single start. */
export function nextRun({ days, tz, minuteOfDay, startAt }: VideoSchedule, moment: number): number {
  if (days.length === 0) return startAt;
  const { y, m, d } = partsIn(moment, tz);
  // Nine days: the last ones count when today's start, and this weekday's next one, are skipped over.
  for (let ahead = 0; ahead <= 8; ahead++) {
    const date = new Date(Date.UTC(y, m - 1, d + ahead));
    if (!days.includes(date.getUTCDay())) continue;
    const at = {
      y: date.getUTCFullYear(),
      m: date.getUTCMonth() + 1,
      d: date.getUTCDate(),
      h: Math.floor(minuteOfDay / 60),
      min: minuteOfDay % 60,
    };
    const start = zonedTime(at, tz);
    if (start > moment) return start;
  }
  return 0;
}

export function newSchedule(
  wanted: { [Name in keyof VideoSchedule]?: unknown },
  now = Date.now(),
): VideoSchedule {
  const startAt = checkStartAt(wanted.startAt, now);
  const schedule = sanitizeSchedule({ ...wanted, startAt, id: '', minuteOfDay: undefined });
  if (!schedule?.ids.length) throw new Error(msg('Pick a video to stream.'));
  if (schedule.days.length === 0) {
    if (list(wanted.days).length > 0) throw new Error(msg('Pick the days it repeats on.'));
    return schedule;
  }
  // Its own day counts, at its minute.
  return { ...schedule, startAt: nextRun(schedule, startAt - MINUTE_MS) };
}

/** After a run, or a missed one; null when that was the last. */
export function afterRun(schedule: VideoSchedule, now = Date.now()): VideoSchedule | null {
  if (schedule.days.length === 0) return null;
  const startAt = nextRun(schedule, Math.max(now, schedule.startAt) + MINUTE_MS);
  return startAt ? { ...schedule, startAt } : null;
}
