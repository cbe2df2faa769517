import type { PlatformEvent } from '#shared/records.ts';
import type { FeedRow } from '../../../live/feed.ts';

/** A note itself, or the event of a reward or a cheer, whose words stand in a line too: that one goes first. */
const isToldAlready = ({ type, wordsId }: FeedRow) =>
  type === 'mod_delete' || ((type === 'reward' || type === 'cheer') && wordsId !== undefined);

/** The line that tells of a removal: whose messages went, and never what they said. TikTok sends one of its own. */
export function deletionNote(removed: readonly FeedRow[]): PlatformEvent | null {
  const [first, ...others] = removed.filter(row => !isToldAlready(row));
  if (!first || first.platform === 'tiktok') return null;
  const isOneViewer = others.every(({ user }) => user === first.user);
  return {
    kind: 'event',
    type: 'mod_delete',
    eventClass: 'moderation',
    platform: first.platform,
    user: isOneViewer ? first.user : '',
    timestamp: Date.now(),
  };
}
