import type { ReportPlatform } from '../contract/relayReport.ts';

type Outcome = Pick<ReportPlatform, 'liveMs' | 'drops' | 'failed' | 'stoppedByHand' | 'behindMs' | 'cut'>;

/** It was tried until the stream ended, and took nothing of it. */
export const neverTookStream = ({ liveMs, drops, failed, stoppedByHand }: Outcome) =>
  liveMs === 0 && drops === 0 && !failed && !stoppedByHand;

/** Whether something went wrong with this platform. */
export const wasTroubled = (platform: Outcome) =>
  platform.failed ||
  platform.drops > 0 ||
  Boolean(platform.behindMs) ||
  platform.cut === 'failed' ||
  neverTookStream(platform);
