/*
 * Invites to the community until it is closed or leaves the screen, whichever comes first; both
 * record the same dismissal.
 */
import { useEffect } from 'react';
import { t } from '../../../i18n/index.ts';
import { useLatest } from '../../../services/useLatest.ts';
import { CommunityCard } from '../Community.tsx';
import { useDismissedNews } from './useNews.ts';

const COMMUNITY_CARD_ID = 'discord-after-stream';

/** Stands below one stream, and then never again. */
export function CommunityInviteCard() {
  const { isDismissed, dismiss } = useDismissedNews(COMMUNITY_CARD_ID);
  const latest = useLatest(dismiss);
  // With no dependencies the cleanup runs on unmount, not on each render, and the ref gives it the
  // newest dismiss.
  useEffect(() => () => latest.current(), []);
  if (isDismissed) return null;
  return (
    <CommunityCard
      title={t('Come say hi to other streamers')}
      body={t('Share your setup and pick up tips from other streamers in our Discord.')}
      onClose={dismiss}
    />
  );
}
