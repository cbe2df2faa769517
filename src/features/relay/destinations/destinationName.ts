import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import { nameWithPlatform } from '#shared/relay/presets.ts';
import { t } from '../../../i18n/index.ts';

/** "Twitch (second account)", as everything else calls it too. */
export const destinationName = ({
  platform,
  name,
  label,
}: Pick<RelayDestinationStatus, 'platform' | 'name' | 'label'>) =>
  nameWithPlatform(platform, name) || t(label);
