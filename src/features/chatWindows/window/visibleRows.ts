import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { tidy, tidySet } from '../../../live/chat/filters.ts';
import type { FeedRow } from '../../../live/feed.ts';

/** What the window draws of its rows, from top to bottom. */
export function visibleRows(
  rows: readonly FeedRow[],
  { hiddenUsers, redeemHiddenTitles, scrollbackEnabled, maxVisible, newestPosition }: ChatWindow,
): readonly FeedRow[] {
  const users = tidySet(hiddenUsers);
  const titles = tidySet(redeemHiddenTitles);
  const shown = rows.filter(({ kind, type, platform, user, rewardTitle }) => {
    const isReward = kind === 'event' && type === 'reward' && platform === 'twitch';
    return !users.has(tidy(user)) && !(isReward && titles.has(tidy(rewardTitle)));
  });
  const newest = scrollbackEnabled ? shown : shown.slice(-Math.max(1, maxVisible));
  return newestPosition === 'top' ? newest.toReversed() : newest;
}
