/*
 * Sums up the action settings as the on or off standing of a page, with a sentence that says why.
 * The main switch is looked at first and outweighs the single actions.
 */
import type { Settings } from '#shared/settings/index.ts';
import { type Standing, standsOff, standsOn } from '../../components/page/index.ts';
import { t } from '../../i18n/index.ts';

export function actionsStanding({
  enabled,
  items,
}: Pick<Settings['actions'], 'enabled' | 'items'>): Standing {
  if (!enabled) return standsOff(t('Actions are off: no action will fire'));
  // An action without an `enabled` field counts as on; only an explicit false switches it off.
  return items.some(action => action.enabled !== false)
    ? standsOn(t('Actions are on: triggers fire their actions'))
    : standsOff(t('Actions are on, but each one is switched off'));
}
