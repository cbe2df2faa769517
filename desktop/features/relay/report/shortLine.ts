import type { AfterStreamReport } from '#shared/contract/relayReport.ts';

/** A stream that was over at once, or went nowhere. */
export type ShortReport = AfterStreamReport & { short: true; shortWhy: 'no-platforms' | 'under-a-minute' };

/** The end of such an address is the stream key. */
const withoutKeys = (text: string) => text.replace(/(rtmps?:\/\/[^/\s]+\/[^/\s]+)\/\S*/gi, '$1…');

/** One line for the log. */
export function shortLine(report: ShortReport | null) {
  if (!report) return '';
  const { startedAt, endedAt, platforms, obsDrops, shortWhy } = report;
  const seconds = Math.max(0, Math.round((endedAt - startedAt) / 1000));
  const went = platforms.map(({ platform, failed, liveMs, lastError }) => {
    const state = failed ? 'failed' : liveMs > 0 ? 'live' : 'never live';
    return `, ${platform} ${state}${lastError && ` (${withoutKeys(lastError).slice(0, 120)})`}`;
  });
  const why = shortWhy === 'no-platforms' ? 'no platforms' : 'under a minute';
  return `short stream (${why}): ${seconds} s${went.join('')}${obsDrops > 0 ? `, OBS dropped ${obsDrops}x` : ''}`;
}
