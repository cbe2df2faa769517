import type { BotTimer, TimerSchedule } from '#shared/settings/sendaroBot/index.ts';
import { orElse } from '../../lib/guard.ts';

/** How far a timer is in its rotation. */
export interface TimerState {
  /** The message that was posted last. */
  last: number | null;
  /** Those posted since the stream began. */
  sent: Set<number>;
}
export const makeTimerState = (): TimerState => ({ last: null, sent: new Set() });

/** Drawn anew for each wait. */
export const computeIntervalMs = ({ intervalMin, intervalJitterMin }: BotTimer) =>
  (intervalMin + Math.random() * intervalJitterMin) * 60_000;

/** On a clock there; on this PC's without a time zone, or with one that nobody knows. */
export function zonedClock(timeZone?: string, at = Date.now()) {
  const read = (zone?: string) => {
    // Swedish dates are written as machines read them. What stands on that clock is then taken as UTC.
    const shown = new Date(at).toLocaleString('sv-SE', { timeZone: zone });
    return new Date(`${shown.replace(' ', 'T')}Z`);
  };
  const clock = orElse(null, () => read(timeZone)) ?? read();
  return { day: clock.getUTCDay(), hours: clock.getUTCHours(), minutes: clock.getUTCMinutes() };
}
export type ClockReading = ReturnType<typeof zonedClock>;

/** A window that ends earlier than it starts goes on after midnight, which is the next day. */
export function inScheduleWindow(schedule: TimerSchedule | undefined, clock: ClockReading) {
  if (!schedule?.enabled) return true;
  const { days, startHour, endHour } = schedule;
  if (days.length > 0 && !days.includes(clock.day)) return false;
  const hour = clock.hours + clock.minutes / 60;
  if (startHour < endHour) return hour >= startHour && hour < endHour;
  return startHour === endHour || hour >= startHour || hour < endHour;
}

/** Each message was posted once, and none may come again in this stream. */
export const isExhausted = ({ messages, noRepeatPerStream }: BotTimer, { sent }: TimerState) =>
  noRepeatPerStream && messages.every((_, index) => sent.has(index));

/** The next one of the rotation; null when there is none left. */
export function pickMessage({ messages, cycleMode, noRepeatPerStream }: BotTimer, state: TimerState) {
  const all = [...messages.keys()];
  const { last, sent } = state;
  const fresh = all.filter(index =>
    noRepeatPerStream ? !sent.has(index) : all.length === 1 || index !== last,
  );
  const following = noRepeatPerStream ? fresh[0] : all[((last ?? -1) + 1) % all.length];
  const index = cycleMode === 'random' ? fresh[Math.floor(Math.random() * fresh.length)] : following;
  if (index === undefined) return null;
  state.last = index;
  return { index, text: messages[index]! };
}
