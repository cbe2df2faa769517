import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import type { FeedRow } from '../../../live/feed.ts';

/** YouTube's names begin with an @, and streamers type one in front of others. */
const tidy = (text: unknown) =>
  String(text ?? '')
    .trim()
    .replace(/^@/, '')
    .toLowerCase();
const tidySet = (texts: readonly string[]) => new Set(texts.map(tidy).filter(Boolean));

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
