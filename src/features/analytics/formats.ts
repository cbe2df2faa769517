import { dollars } from '#shared/dollars.ts';
import { isTipService, platformLabel } from '#shared/platforms/list.ts';
import { formatDate, formatNumber, formatTime, t } from '../../i18n/index.ts';
import { DAY } from '../../i18n/times.ts';

// Every number of these pages in the one form that it has on all of them.

export { DAY, durationText, gapText, HOUR, MINUTE, WEEK } from '../../i18n/times.ts';

/** US dollars, as all that was given is estimated in. */
export function moneyText(value: number) {
  return formatNumber(value, dollars(value < 100 && value % 1 ? 2 : 0));
}

export const percentText = (share: number) => t('{pct}%', { pct: formatNumber(Math.round(share * 100)) });
export const timesText = (factor: number) => formatNumber(factor, { maximumFractionDigits: 1 });

const SHORT = { month: 'short', day: 'numeric' } as const;
/** The year of days that have nearly come again: the eve of a new year stays "Dec 31" in January. */
export const yearOfOld = (at: number) =>
  Date.now() - at > 330 * DAY ? ({ year: 'numeric' } as const) : undefined;
export const shortDate = (at: number) => formatDate(at, { ...SHORT, ...yearOfOld(at) });
export const streamDate = (at: number) =>
  formatDate(at, { ...SHORT, ...(yearOfOld(at) ?? { weekday: 'short' }) });
export const fullDate = (at: number) => formatDate(at, { dateStyle: 'full' });
export const clockText = (at: number) => formatTime(at);

/** Any week that begins on a Sunday. */
const sunday = (day: number, hour = 0) => new Date(2024, 0, 7 + day, hour);
export const weekdayName = (day: number, weekday: 'short' | 'long' = 'long') =>
  formatDate(sunday(day), { weekday });
/** An hour of the day: "3 PM". Where that is a bare number, "15:00". */
export function hourName(hour: number) {
  const name = formatDate(sunday(0, hour), { hour: 'numeric' });
  return /^\d+$/.test(name) ? formatTime(sunday(0, hour)) : name;
}

/** Chat of old streams may not say where it came from, and tips never say by which service. */
export function platformName(platform: string) {
  if (platform === '?') return t('Unknown');
  return isTipService(platform) ? t('Tips') : platformLabel(platform);
}
