import type { Settings } from '#shared/settings/index.ts';
import type { ChatListItem } from '../values.ts';
import { chatFilter } from './filters.ts';
import { isEvent, isSameViewer } from './list.ts';

/** One row as a chat overlay draws it. */
export interface ChatRow {
  message: ChatListItem;
  /** Belongs to the row above: same viewer, shortly after. */
  isGrouped: boolean;
  isNextGrouped: boolean;
  /** True the first time that the row is drawn, and never again. */
  isFresh: boolean;
}

const GROUP_MS = 60_000;

/** The newest rows. Those that are leaving don't count, or nobody would see them go. */
function newest(rows: readonly ChatListItem[], max: number) {
  let excess = max > 0 ? rows.filter(row => !row.exiting).length - max : 0;
  return rows.filter(row => row.exiting || excess-- <= 0);
}

/** The rows that the streamer's look shows. `seen` holds the ids that were drawn before. */
export function groupedLines(
  list: readonly ChatListItem[],
  settings: Settings,
  platforms: ReadonlySet<string> | null,
  seen: ReadonlySet<number>,
): ChatRow[] {
  const shown = newest(list.filter(chatFilter(settings, platforms)), settings.maxMessages);

  let above: ChatListItem | undefined;
  const grouped = shown.map(row => {
    const isGrouped =
      settings.groupMessages &&
      above !== undefined &&
      !isEvent(above) &&
      !isEvent(row) &&
      above.user === row.user &&
      isSameViewer(above, row) &&
      above.sourceChannelId === row.sourceChannelId &&
      Number(row.timestamp) - Number(above.timestamp) < GROUP_MS;
    if (!row.exiting) above = row;
    return isGrouped;
  });
  return shown.map((message, index) => ({
    message,
    isGrouped: grouped[index]!,
    isNextGrouped: grouped[index + 1] ?? false,
    isFresh: !seen.has(message.id),
  }));
}
