import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { viewerList } from '#shared/viewerNames.ts';
import { tidy, tidySet } from '../../../live/chat/filters.ts';
import { isEvent } from '../../../live/chat/list.ts';
import type { FeedRow } from '../../../live/feed.ts';
import { eventAllowed } from './intake.ts';

/** What the window draws of its rows, from top to bottom. The chosen one stays: the streamer is busy with it. */
export function visibleRows(
  rows: readonly FeedRow[],
  settings: ChatWindow,
  chosen: number | null = null,
): readonly FeedRow[] {
  const { hiddenUsers, redeemHiddenTitles, scrollbackEnabled, maxVisible, newestPosition } = settings;
  const { messageDurationMs: stays } = settings;
  const isHidden = viewerList(hiddenUsers);
  const titles = tidySet(redeemHiddenTitles);
  const shown = rows.filter(row => {
    const { kind, type, platform, rewardTitle } = row;
    const isReward = kind === 'event' && type === 'reward' && platform === 'twitch';
    // There was no room for it while its time ran.
    if (stays > 0 && row.id !== chosen && Date.now() - (row._cameAt ?? Date.now()) >= stays) return false;
    // What was switched off goes at once, and comes back with its switch.
    if (isEvent(row) && !eventAllowed(settings, row)) return false;
    return !isHidden(row) && !(isReward && titles.has(tidy(rewardTitle)));
  });
  const from = scrollbackEnabled ? 0 : shown.length - Math.max(1, maxVisible);
  const newest = shown.filter(({ id }, at) => at >= from || id === chosen);
  return newestPosition === 'top' ? newest.toReversed() : newest;
}
