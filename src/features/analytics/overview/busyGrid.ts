import type { Heatmap } from '#shared/contract/viewerMetrics.ts';
import { comma } from '../../../i18n/index.ts';
import { HOUR, hourName, weekdayName } from '../formats.ts';
import { endOf, type Stream } from '../stream.ts';

/** So many hours make one square of the week. */
const HOURS = 3;
const PARTS = 24 / HOURS;
const MANY_STREAMS = 4;

export interface Slot {
  /** Sunday is 0. */
  day: number;
  /** Of the day, from midnight on. */
  part: number;
}

const week = () => Array.from({ length: 7 }, (): number[] => Array(PARTS).fill(0));

export const startOf = ({ part }: Slot) => part * HOURS;
/** "6–9 AM", "9 PM–12 AM", and "21–00 Uhr" in German. */
export function slotHours(part: number) {
  const [from, to] = [part, part + 1].map(at => hourName(at * HOURS)) as [string, string];
  const [, hour, unit = ''] = /^(\d+)(\D*)$/.exec(from) ?? [];
  return `${unit && to.endsWith(unit) ? hour : from}–${to}`;
}
export const slotName = ({ day, part }: Slot) => weekdayName(day) + comma() + slotHours(part);

/** Where a stream was on air, each hour of it. */
function slotsOf(stream: Stream) {
  const slots = new Set<string>();
  for (let at = stream.startedAt; at < endOf(stream); at += HOUR) {
    const here = new Date(at);
    slots.add(`${here.getDay()}:${Math.floor(here.getHours() / HOURS)}`);
  }
  return [...slots].map(slot => slot.split(':').map(Number) as [number, number]);
}

/** When chat is busy, and when the streamer is usually live. The hours of the heatmap are the reader's own. */
export function busyGrid(heatmap: Heatmap, streams: readonly Stream[]) {
  const grid = week();
  heatmap.forEach((hours, day) => {
    hours.forEach((chats, hour) => {
      grid[day]![Math.floor(hour / HOURS)]! += chats;
    });
  });
  const usual = week();
  for (const [day, part] of streams.flatMap(slotsOf)) usual[day]![part]! += 1;

  const counts = grid.flat();
  const active = counts.filter(count => count > 0);
  const count = Math.max(...counts);
  const index = counts.indexOf(count);
  const average = active.reduce((sum, one) => sum + one, 0) / active.length;
  const least = streams.length >= MANY_STREAMS ? 2 : 1;
  const isUsual = ({ day, part }: Slot) => usual[day]![part]! >= least;
  const best = { day: Math.floor(index / PARTS), part: index % PARTS };
  return {
    grid,
    isUsual,
    active: active.length,
    /** The busiest one, and how much busier it is than others; null without any chat. */
    best: count > 0 ? { ...best, isUsual: isUsual(best), ratio: count / average } : null,
  };
}
export type BusyGrid = ReturnType<typeof busyGrid>;
