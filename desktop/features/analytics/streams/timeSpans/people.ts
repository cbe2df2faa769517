/*
 * Answers who gave, who wrote and who was new within a window of time. Each of the three functions
 * reads the window's rows once, gathers them into maps by gift or person, then sorts what it has.
 * A limit shortens just the list that is returned; the counts beside it cover the whole window.
 */
import type { ChatBreakdown, ChatterRow, GiftsSummary } from '#shared/contract/streamAnalytics.ts';
import { toText } from '#shared/settings/rules.ts';
import { entryOf } from '../../../../lib/maps.ts';
import { isNobody, knowPeople } from '../../viewers/whoIsNoViewer.ts';
import { chatterKey, keyAmong } from '../streamCounts.ts';
import { eachRow, isChat, personOf, type StreamWindow } from './rows.ts';

/**
 * With equal coins the difference is 0, and the number of gifts decides.
 */
const byCoins = (a: { coins: number; count: number }, b: { coins: number; count: number }) =>
  b.coins - a.coins || b.count - a.count;

export async function giftsSummary(window: StreamWindow): Promise<GiftsSummary> {
  const gifts = new Map<string, GiftsSummary['byGift'][number]>();
  const givers = new Map<string, GiftsSummary['byUser'][number]>();
  const rows: GiftsSummary['rows'] = [];
  await eachRow(window, row => {
    if (row.t !== 'gift') return;
    const { at, gn, v, coins = 0, rc = 1, dc = 0 } = row;
    const name = gn || toText(v) || '(unknown gift)';
    const gift = entryOf(gifts, name, () => ({ name, count: 0, coins: 0 }));
    const giver = entryOf(givers, keyAmong(givers, row), () => ({ ...personOf(row), count: 0, coins: 0 }));
    // One row counts as one gift, whatever its repeat count: a row with `rc` 5 and 50 coins adds 1
    // and 50. The repeat count is passed on in `rows` alone.
    for (const sum of [gift, giver]) {
      sum.count++;
      sum.coins += coins;
    }
    rows.push({ at, ...personOf(row), giftName: name, coins, repeatCount: rc, diamondCount: dc });
  });
  return {
    totalCount: rows.length,
    totalCoins: rows.reduce((sum, { coins }) => sum + coins, 0),
    byGift: [...gifts.values()].sort(byCoins),
    byUser: [...givers.values()].sort(byCoins),
    rows,
  };
}

type FirstTimer = ChatBreakdown['firstTimers'][number];
/**
 * Equally busy newcomers are listed by who wrote first.
 */
const byChats = (a: FirstTimer, b: FirstTimer) => b.chatsInWindow - a.chatsInWindow || a.firstAt - b.firstAt;
const byNewest = (a: FirstTimer, b: FirstTimer) => b.firstAt - a.firstAt;

type Newcomer = Pick<FirstTimer, 'platform' | 'user' | 'userId'>;

/** `newcomers`: who wrote for the first time ever in the window, by their keys. */
export async function chatBreakdown(
  window: StreamWindow,
  newcomers: ReadonlyMap<string, Newcomer>,
  { limit, isNewestFirst }: { limit: number; isNewestFirst: boolean },
): Promise<ChatBreakdown> {
  const byPlatform: Record<string, number> = {};
  const firstTimersByPlatform: Record<string, number> = {};
  // Keyed by the newcomer object itself, so several chatter keys that lead to the same object
  // share one entry. Copies of it would be counted apart.
  const firstTimers = new Map<Newcomer, FirstTimer>();
  await eachRow(window, row => {
    if (!isChat(row)) return;
    const platform = row.p || '?';
    byPlatform[platform] = (byPlatform[platform] ?? 0) + 1;
    const newcomer = newcomers.get(chatterKey(row));
    if (!newcomer) return;
    // The platform's count goes up inside the callback that makes the entry, so further messages
    // of the same newcomer don't raise it.
    const firstTimer = entryOf(firstTimers, newcomer, () => {
      firstTimersByPlatform[platform] = (firstTimersByPlatform[platform] ?? 0) + 1;
      return { ...newcomer, firstAt: row.at, firstText: row.text ?? '', chatsInWindow: 0 };
    });
    // Entries start at 0 because the message that creates one is counted here too.
    firstTimer.chatsInWindow++;
  });
  return {
    byPlatform,
    firstTimersByPlatform,
    firstTimers: [...firstTimers.values()].sort(isNewestFirst ? byNewest : byChats).slice(0, limit),
  };
}

/** The streamer and bots close the list, and aren't counted. `leftOut`: as "twitch:7". */
export async function uniqueChatters(window: StreamWindow, limit: number, leftOut: ReadonlySet<string>) {
  const { isOwnOrBotRow } = knowPeople(window.names);
  const chatters = new Map<string, ChatterRow>();
  await eachRow(window, row => {
    // Whoever is in `leftOut` vanishes from both list and count, unlike the streamer and bots, who
    // stay in the list with a mark.
    if (!isChat(row) || isNobody(row.u, toText(row.id)) || leftOut.has(`${row.p}:${row.id}`)) return;
    const chatter = entryOf(chatters, keyAmong(chatters, row), () => ({
      ...personOf(row),
      chats: 0,
      firstAt: row.at,
      lastAt: row.at,
      ...(isOwnOrBotRow(row) && { isNoViewer: true as const }),
    }));
    chatter.chats++;
    // Holds the latest message because the rows are taken to come in order of time.
    chatter.lastAt = row.at;
  });
  const place = ({ isNoViewer }: ChatterRow) => (isNoViewer ? 1 : 0);
  // A bot with 500 messages still comes after a viewer with 3.
  const rows = [...chatters.values()].sort((a, b) => place(a) - place(b) || b.chats - a.chats);
  // Counted before the cut, so a limit of 10 can still report 200 chatters. As the streamer and
  // bots stand last, they are the first to be cut off.
  return { count: rows.filter(({ isNoViewer }) => !isNoViewer).length, rows: rows.slice(0, limit) };
}
