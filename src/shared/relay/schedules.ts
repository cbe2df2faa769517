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
  /** 0: no end time. */
  stopAfterMin: number;
  tagTitle: boolean;
}

export const MAX_SCHEDULES = 20;
export const MAX_STOP_AFTER_MIN = 43_200;

export function zoneOk(tz: unknown): tz is string {
  if (typeof tz !== 'string' || tz === '' || tz.length > 64) return false;
  try {
    new Intl.DateTimeFormat('en-US', { timeZone: tz });
    return true;
  } catch {
    return false;
  }
}

const newId = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(5)), byte => byte.toString(16).padStart(2, '0')).join('');

const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export function sanitizeSchedule(value: unknown): VideoSchedule | null {
  if (typeof value !== 'object' || value === null) return null;
  const saved = value as Record<string, unknown>;
  const startAt = Math.round(Number(saved.startAt));
  if (!Number.isFinite(startAt) || startAt <= 0) return null;

  const days = list(saved.days)
    .map(Number)
    .filter(day => Number.isInteger(day) && day >= 0 && day <= 6);
  const ids = list(saved.ids).filter(id => typeof id === 'string' && id !== '') as string[];
  const stopAfter = Math.round(Number(saved.stopAfterMin)) || 0;
  return {
    id: typeof saved.id === 'string' && /^[A-Za-z0-9]{1,24}$/.test(saved.id) ? saved.id : newId(),
    ids: ids.slice(0, 50).map(id => id.slice(0, 40)),
    loop: Boolean(saved.loop),
    shuffle: Boolean(saved.shuffle),
    startAt,
    days: [...new Set(days)].sort((a, b) => a - b),
    tz: zoneOk(saved.tz) ? saved.tz : 'UTC',
    stopAfterMin: Math.max(0, Math.min(stopAfter, MAX_STOP_AFTER_MIN)),
    tagTitle: Boolean(saved.tagTitle),
  };
}
