/*
 * Picks out the busiest chat minutes: the median sets a threshold, the strongest candidates claim
 * their place first, and those kept go back in order of time.
 */
import type { StreamMoment } from '#shared/contract/streamAnalytics.ts';

export const MINUTE_MS = 60_000;
const MINUTES_MIN = 5;
const COUNT_MIN = 20;
const TIMES_USUAL = 3;
const APART_MS = 5 * MINUTE_MS;
const MOST = 10;

/** The minutes in which far more was written than usual, of lines counted by minute since 1970. */
export function detectMoments(perMinute: ReadonlyMap<number, number>): StreamMoment[] {
  if (perMinute.size < MINUTES_MIN) return [];
  const sorted = [...perMinute.values()].sort((a, b) => a - b);
  const median = sorted[Math.floor(sorted.length / 2)]!;
  // A median of 4 leaves the floor of 20 in force; a median of 10 asks for 30.
  const threshold = Math.max(COUNT_MIN, TIMES_USUAL * median);
  const candidates = [...perMinute]
    .filter(([, count]) => count >= threshold)
    .sort(([a], [b]) => a - b)
    .map(([minute, count]) => ({ at: minute * MINUTE_MS, count, intensity: count / Math.max(1, median) }))
    .sort((a, b) => b.intensity - a.intensity);

  const kept: StreamMoment[] = [];
  for (const one of candidates) {
    // A weaker peak four minutes from a kept one is dropped.
    if (kept.length < MOST && kept.every(({ at }) => Math.abs(at - one.at) >= APART_MS)) kept.push(one);
  }
  return kept.sort((a, b) => a.at - b.at);
}
