import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { viewerList } from '#shared/viewerNames.ts';
import { tidy, tidySet } from '../../../live/chat/filters.ts';
import type { FeedRow } from '../../../live/feed.ts';

/** What the window draws of its rows, from top to bottom. */
export function visibleRows(
  rows: readonly FeedRow[],
  { hiddenUsers, redeemHiddenTitles, scrollbackEnabled, maxVisible, newestPosition }: ChatWindow,
): readonly FeedRow[] {
  const isHidden = viewerList(hiddenUsers);
  const titles = tidySet(redeemHiddenTitles);
  const shown = rows.filter(row => {
    const { kind, type, platform, rewardTitle } = row;
    const isReward = kind === 'event' && type === 'reward' && platform === 'twitch';
    return !isHidden(row) && !(isReward && titles.has(tidy(rewardTitle)));
  });
  const newest = scrollbackEnabled ? shown : shown.slice(-Math.max(1, maxVisible));
  return newestPosition === 'top' ? newest.toReversed() : newest;
}
