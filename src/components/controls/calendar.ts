const WEEKS = 6;

/** The six weeks around a month, from the Monday on or before its first day. */
export function monthDays(year: number, month: number): Date[] {
  const first = new Date(year, month, 1);
  const sinceMonday = (first.getDay() + 6) % 7;
  return Array.from({ length: WEEKS * 7 }, (_, index) => new Date(year, month, 1 - sinceMonday + index));
}

export const isSameDay = (one: Date, other: Date) => one.toDateString() === other.toDateString();

export const startOfDay = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate());

export function nextFullHour(now = new Date()) {
  const hour = new Date(now);
  hour.setHours(now.getHours() + 1, 0, 0, 0);
  return hour;
}

/** On another day at the same time of day. */
export function onDay(at: Date, day: Date) {
  const moved = new Date(at);
  moved.setFullYear(day.getFullYear(), day.getMonth(), day.getDate());
  return moved;
}

/** The hour of the 12-hour clock, and its half of the day. */
export const halfDay = (at: Date) => ({ hour: at.getHours() % 12 || 12, isPm: at.getHours() >= 12 });

const within = (value: number, least: number, most: number, otherwise: number) =>
  Number.isFinite(value) ? Math.min(most, Math.max(least, Math.round(value))) : otherwise;

const HALF = 12;

/** Noon is 12 PM, midnight 12 AM. Whoever types 0, or more than 12, means the 24-hour clock. */
export function atHour(at: Date, hour: number, isPm: boolean) {
  const typed = within(hour, 0, 23, HALF);
  const moved = new Date(at);
  moved.setHours(typed === 0 || typed > HALF ? typed : (typed % HALF) + (isPm ? HALF : 0));
  return moved;
}

/** An hour on, or back, in the same half of the day. */
export function hourBeside(at: Date, direction: 1 | -1) {
  const hour = at.getHours();
  const moved = new Date(at);
  moved.setHours(hour - (hour % HALF) + ((hour + direction + HALF) % HALF));
  return moved;
}

export function atMinute(at: Date, minute: number) {
  const moved = new Date(at);
  moved.setMinutes(within(minute, 0, 59, 0));
  return moved;
}
