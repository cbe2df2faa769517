import { clamp, toNumber } from '#shared/settings/rules.ts';
import { orElse } from '../../lib/guard.ts';

/** 0 means "not given", as does what is no number. */
export const numberOr = (value: unknown, fallback: number) => toNumber(value) || fallback;

export const limitOf = (value: unknown, fallback: number, most: number) =>
  Math.floor(clamp(numberOr(value, fallback), 1, most));

/** Empty for everything: "all" says so too. */
export const onlyOf = (value = '') => (value === 'all' ? '' : value);

/** UTC for what is no time zone. */
export const zoneOf = (name?: string) =>
  orElse('UTC', () => new Intl.DateTimeFormat('en', { timeZone: name || 'UTC' }).resolvedOptions().timeZone);

/** The end is now unless it is given. */
export const spanOf = ({ from, to }: { from?: string; to?: string }) => ({
  from: numberOr(from, 0),
  to: numberOr(to, Date.now()),
});

/** Their names, without blanks around them. */
export const listOf = (value = '') =>
  value
    .split(',')
    .map(item => item.trim())
    .filter(Boolean);
