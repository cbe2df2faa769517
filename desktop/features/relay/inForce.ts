import { clamp, toNumber } from '#shared/settings/rules.ts';
import { streamAppById } from '#shared/streamApps/index.ts';
import type { Store } from '../../store/index.ts';

/** What the saved settings mean for the relay on this PC. */
export function settingsInForce({
  enabled,
  where,
  ingestApp,
  protection,
  protectionHoldMin,
}: Store['settings']['relay']) {
  return {
    /** In the cloud, the relay here stays off. */
    enabled: enabled === true && where !== 'cloud',
    ingestApp: streamAppById(ingestApp).id,
    protection: protection === true,
    holdMin: clamp(toNumber(protectionHoldMin) || 5, 1, 30),
  };
}
