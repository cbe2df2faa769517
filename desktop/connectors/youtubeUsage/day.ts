import { asNumber, group, mapOf, membersOf, onlyTrue, toNumber } from '#shared/settings/rules.ts';

const count = asNumber(0, Number.MAX_SAFE_INTEGER, 0);
const counts = mapOf(1000, value => toNumber(value) || undefined);

/** One day of YouTube's allowance, midnight to midnight Pacific time. */
const readDay = group({
  /** When it ends; 0 before the first use. */
  day: count,
  units: count,
  /** Units by what they were spent for, by call, and by hour of the day. */
  what: counts,
  calls: counts,
  hours: counts,
  /** How often reading the website paused, by reason. It costs no units. */
  free: counts,
  /** When YouTube first said that the allowance is used up. */
  hitAt: count,
  /** Units of the checks that run by themselves. */
  background: count,
  /** The service's shared allowance is nearly used up. */
  ease: onlyTrue,
  /** When this PC began to slow its checks down. */
  easedAt: count,
});
export type YoutubeUsageDay = ReturnType<typeof readDay>;

export const emptyDay = (day: number): YoutubeUsageDay => readDay({ day });

export const isWorthTelling = ({ units, free }: YoutubeUsageDay) => units > 0 || Object.keys(free).length > 0;

/** A saved day; null when there is none. */
export const savedDay = (value: unknown): YoutubeUsageDay | null => {
  const day = readDay(membersOf(value));
  return day.day ? day : null;
};
