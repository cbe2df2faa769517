import { clamp, toNumber } from '#shared/settings/rules.ts';
import { streamAppById } from '#shared/streamApps/index.ts';
import type { Store } from '../../store/index.ts';

const OBS_MODES = ['plugin', 'main', 'manual'] as const;

/** What the saved settings mean for the relay on this PC. */
export function settingsInForce({
  enabled,
  where,
  ingestApp,
  protection,
  protectionHoldMin,
  obsMode,
}: Store['settings']['relay']) {
  const app = streamAppById(ingestApp).id;
  return {
    /** In the cloud, the relay here stays off. */
    enabled: enabled === true && where !== 'cloud',
    ingestApp: app,
    /** Every other program sends to the relay by itself. */
    obsMode: (app === 'obs' && OBS_MODES.find(mode => mode === obsMode)) || ('manual' as const),
    protection: protection === true,
    holdMin: clamp(toNumber(protectionHoldMin) || 5, 1, 30),
  };
}
