/*
 * Sums up the timers in one line for the page head. The order matters: a switched-off widget is
 * told before an empty list, and paused timers don't count as running.
 */
import { type Standing, standsOff, standsOn } from '../../../components/page/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import type { Timers } from './feed.ts';

export function timersStanding({ enabled, timers }: Pick<Timers, 'enabled' | 'timers'>): Standing {
  if (!enabled) return standsOff(t('Timers are hidden'));
  if (timers.length === 0) return standsOff(t('No timers yet'));
  const running = timers.filter(({ state }) => state === 'running').length;
  return running > 0
    ? standsOn(tp(running, '{count} timer is running', '{count} timers are running'))
    : standsOff(t('No timer is running'));
}
