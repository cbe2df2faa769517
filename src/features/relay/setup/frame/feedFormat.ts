import type { FullRelayStatus, RelayFeedStatus } from '#shared/contract/relay.ts';
import type { Feed } from '#shared/relay/destinations.ts';
import { t } from '../../../../i18n/index.ts';

export type Feeds = Pick<FullRelayStatus, 'feeds'> | null;

/** "1080p · 60 fps", as far as it is known. */
export function feedFormatText(feed: Pick<RelayFeedStatus, 'format'> | undefined): string {
  const { height = 0, fps = 0 } = feed?.format ?? {};
  const parts = [height > 0 && `${height}p`, fps > 0 && t('{fps} fps', { fps: Math.round(fps) })];
  return parts.filter(Boolean).join(' · ');
}

/** The one that the guide shows: the usual picture, unless only the upright one comes in. */
export const shownFeed = (status: Feeds): Feed =>
  !status?.feeds.main.online && status?.feeds.vertical.online ? 'vertical' : 'main';

export const isIncoming = (status: Feeds) =>
  status !== null && (status.feeds.main.online || status.feeds.vertical.online);
