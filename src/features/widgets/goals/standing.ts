/*
 * Sums up the state of the goals for the head of the page. The checks go from the widest obstacle
 * to the narrowest and the first match wins, so paused goals are never reported while the main
 * switch is off.
 */
import type { AppClosed } from '#shared/contract/goals.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import type { Settings } from '#shared/settings/index.ts';
import { type Standing, standsOff, standsOn, toPlatforms } from '../../../components/page/index.ts';
import { t, tp } from '../../../i18n/index.ts';

type Goals = Pick<Settings['goals'], 'enabled' | 'items'> & { appClosed?: AppClosed };

export function goalsStanding(
  { enabled, items, appClosed }: Goals,
  connected: readonly PlatformId[],
): Standing {
  if (!enabled) return standsOff(t('Goals are paused and hidden'));
  if (items.length === 0) return standsOff(t('No goals yet'));
  const counting = items.filter(goal => goal.enabled);
  if (counting.length === 0) return standsOff(t('Every goal is paused'));
  if (appClosed) return standsOff(t('Goals count while the Sendaro app is open'));
  // Custom goals need no platform. A single counting goal of another type, with nothing connected,
  // makes this false and adds the way to the platforms.
  const isFed = connected.length > 0 || counting.every(({ type }) => type === 'custom');
  return isFed
    ? standsOn(tp(counting.length, '{count} goal is counting', '{count} goals are counting'))
    : standsOn(t('Nothing counts by itself yet'), [
        { says: t('No platform is connected yet.'), way: toPlatforms() },
      ]);
}
