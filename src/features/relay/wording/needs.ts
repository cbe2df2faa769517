import type { CheckItem } from '#shared/checkItem.ts';
import type { FullRelayStatus, RelayDestinationStatus } from '#shared/contract/relay.ts';
import { lateNow } from '#shared/relay/dropWords.ts';
import { isPressedThere } from '#shared/relay/presets.ts';
import { t } from '../../../i18n/index.ts';
import { destinationName } from '../destinations/destinationName.ts';
import { isWatchable } from '../state/watchable.ts';
import { youtubeNeed } from '../youtube/state.ts';
import { destinationStatusText } from './destination.ts';
import { toolsLine } from './tools.ts';

type Status = Pick<FullRelayStatus, 'enabled' | 'toolsPresent' | 'tools' | 'error' | 'destinations'> &
  Partial<Pick<FullRelayStatus, 'youtubeLive'>>;

export interface Need extends CheckItem {
  /** Whose view has what mends it. */
  platform?: string;
}

/** Nothing brings it back by itself: no further try mends a wrong key. */
export const hasFailed = ({ state, error }: Pick<RelayDestinationStatus, 'state' | 'error'>) =>
  state === 'failed' || (state === 'reconnecting' && error?.kind === 'key_rejected');

/**
 * Where the stream goes on one platform. `isUnseen`: the platform has it, and shows it to nobody. `isPressedThere`: nobody
 * here knows whether the streamer has gone live on its own site.
 */
export const sentOn = (status: FullRelayStatus | null, platform: string) =>
  (status?.destinations ?? [])
    .filter(one => one.platform === platform)
    .map(one => ({
      ...one,
      isUnseen: one.state === 'live' && !isWatchable(one, status!),
      isPressedThere: isPressedThere(platform),
    }));

/**
 * What only the streamer can mend before viewers see the whole stream. Whoever says that all is well asks here first.
 * Those that the check before a stream finds too have the same ids there.
 */
export function needsOf(status: Status | null): Need[] {
  if (!status?.enabled) return [];
  const { toolsPresent, error, destinations } = status;
  const need = (id: string, title: string, platform?: string): Need => ({
    id,
    level: 'fix',
    title,
    detail: '',
    ...(platform && { platform }),
  });
  const late = lateNow(destinations);
  const youtube = youtubeNeed(status);
  return [
    ...(toolsPresent ? [] : [need('tools', toolsLine(status))]),
    ...(toolsPresent && error ? [need('server', error)] : []),
    ...destinations
      .filter(one => one.enabled && (hasFailed(one) || ['needs_setup', 'retired'].includes(one.state)))
      .map(one => {
        const values = {
          name: destinationName(one),
          problem: destinationStatusText(one, { isRelayOn: true }).text,
        };
        return need(`dest-${one.id}`, t('{name}: {problem}', values), one.platform);
      }),
    ...(late ? [{ ...need('upload', t(late[0])), detail: t(late[1]) }] : []),
    ...(youtube ? [need('youtube-need', youtube, 'youtube')] : []),
  ];
}
