/*
 * Answers questions about one window of recorded rows: lists, a readable transcript, sums of gifts
 * and chatters, a chart over time and the totals. Rows come in through piecesOf, which narrows
 * them to the channel and, where asked, to one platform. The lists go through firstRows, which
 * stops reading at its limit, while the sums go through eachRow, which visits the whole window.
 * Nothing is kept between calls, so each call reads the rows again. Several results rely on the
 * rows coming oldest first.
 */
import type {
  ChatBreakdown,
  ChatterRow,
  GiftsSummary,
  Sentiment,
  SentimentRow,
  SessionCounts,
  TimelineRow,
  TranscriptRow,
} from '#shared/contract/streamAnalytics.ts';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { toText } from '#shared/settings/rules.ts';
import { entryOf } from '../../../lib/maps.ts';
import { readRows } from '../viewers/log.ts';
import { isNobody, knowPeople, type PeopleNames } from '../viewers/people.ts';
import { classifySentiment } from './sentiment.ts';
import { chatterKey, createTally } from './tally.ts';

/** Part of an evening, or all of it. Plain, so that it reaches other threads. */
export interface StreamWindow {
  folder: string;
  /**
   * Milliseconds since 1970, like the `at` of a row.
   */
  from: number;
  to: number;
  /** In lower case; empty for every channel. */
  channel: string;
}

/** Chat is no event here. */
const isChat = ({ t }: MetricsEventRow) => t === 'chat';
/**
 * Gifts and chatters show people with the same three fields. The id becomes text here, whatever
 * type the row holds.
 */
const personOf = ({ p, u, id }: MetricsEventRow) => ({ platform: p, user: u, userId: toText(id) });
const sayingOf = ({ at, p, u, text = '' }: MetricsEventRow): TranscriptRow => ({
  at,
  platform: p,
  user: u,
  text,
});

/** The rows in pieces, of one platform where one is named. */
export async function* piecesOf({ folder, from, to, channel }: StreamWindow, platform = '') {
  for await (const rows of readRows(folder, { from, to })) {
    // A row that names no channel passes for every channel. With the channel "ann", rows of "ann"
    // and rows without `s` stay and those of "bob" go. A platform is stricter: once one is named,
    // a row without `p` is dropped.
    yield rows.filter(({ s, p }) => !(channel && s && s !== channel) && (!platform || p === platform));
  }
}

/** The first rows of a window that `pick` answers with something, the oldest first. */
async function firstRows<T>(
  window: StreamWindow,
  { platform, limit }: { platform: string; limit: number },
  pick: (row: MetricsEventRow) => T | null,
) {
  const found: T[] = [];
  for await (const rows of piecesOf(window, platform)) {
    found.push(...rows.map(pick).filter(row => row !== null));
    // Whole pieces are added, so there may be more than the limit by now; the slice below cuts the
    // surplus. Breaking off also ends the generator, which spares reading the rest.
    if (found.length >= limit) break;
  }
  return found.slice(0, limit);
}

/**
 * Visits one row after the other and waits for none of the visits, so `visit` has to do its work
 * synchronously.
 */
async function eachRow(window: StreamWindow, visit: (row: MetricsEventRow) => void) {
  for await (const rows of piecesOf(window)) rows.forEach(visit);
}

interface Filter {
  /** Empty for all. */
  platform: string;
  limit: number;
}

/** `types`: null for all. */
export const eventsList = (window: StreamWindow, filter: Filter, types: readonly string[] | null) =>
  firstRows(window, filter, row => (!isChat(row) && (!types || types.includes(row.t ?? '')) ? row : null));

export const transcript = (window: StreamWindow, filter: Filter) =>
  firstRows(window, filter, row => (isChat(row) ? sayingOf(row) : null));

/**
 * Always UTC, cut to seconds and with a space in place of the "T".
 */
const time = (at: number) => new Date(at).toISOString().slice(0, 19).replace('T', ' ');

/** The same as a text to read, in pieces as long as somebody wants more. */
export async function* transcriptText(window: StreamWindow, { platform, limit }: Filter) {
  // What may still be said, over all pieces. It never falls below zero, since each piece is cut to
  // it first.
  let left = limit;
  for await (const rows of piecesOf(window, platform)) {
    const said = rows.filter(isChat).slice(0, left);
    left -= said.length;
    const lines = said.map(({ at, p, u, text = '' }) => `[${time(at)}] ${p || '?'} ${u || '?'}: ${text}\n`);
    // A piece without chat yields nothing, so the reader gets no empty strings.
    if (lines.length > 0) yield lines.join('');
    // Ends right after the last wanted line, before another piece is asked for.
    if (left === 0) return;
  }
}

/** `label`: null for all. */
export const sentimentMessages = (window: StreamWindow, filter: Filter, label: Sentiment | null) =>
  firstRows(window, filter, (row): SentimentRow | null => {
    if (!isChat(row) || !row.text) return null;
    const { label: sentiment, pos, neg } = classifySentiment(row.text);
    // The label narrows after the classification, so the limit counts matching messages and not
    // the ones looked at.
    return !label || sentiment === label ? { ...sayingOf(row), sentiment, pos, neg } : null;
  });

/**
 * Most coins first. Equal coins go by count, so gifts whose coins are unknown, and thus 0, still
 * stand in a useful order.
 */
const byCoins = (a: { coins: number; count: number }, b: { coins: number; count: number }) =>
  b.coins - a.coins || b.count - a.count;

/**
 * Goes through the window once and fills three views of the same gifts: by gift, by giver and row
 * by row. The total of coins is summed from the rows afterwards, so it agrees with the list.
 */
export async function giftsSummary(window: StreamWindow): Promise<GiftsSummary> {
  const gifts = new Map<string, GiftsSummary['byGift'][number]>();
  const givers = new Map<string, GiftsSummary['byUser'][number]>();
  const rows: GiftsSummary['rows'] = [];
  await eachRow(window, row => {
    if (row.t !== 'gift') return;
    // Rows may lack these fields. Missing coins count as 0, and a gift without a repeat count was
    // given once.
    const { at, gn, v, coins = 0, rc = 1, dc = 0 } = row;
    // The name is also the key of the sum, so all gifts without any name share one entry.
    const name = gn || toText(v) || '(unknown gift)';
    const gift = entryOf(gifts, name, () => ({ name, count: 0, coins: 0 }));
    const giver = entryOf(givers, chatterKey(row), () => ({ ...personOf(row), count: 0, coins: 0 }));
    // Both are the objects held in the maps, so adding to them here is all it takes. Count grows
    // by one for each row; the repeat count is passed on in the list alone.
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

/** `newcomers`: who was first seen in the window, by their keys. */
export async function chatBreakdown(
  window: StreamWindow,
  newcomers: ReadonlyMap<string, { platform: string; user: string; userId: string }>,
): Promise<ChatBreakdown> {
  // Every chat message counts here, also one without a known platform, which goes under "?".
  const byPlatform: Record<string, number> = {};
  const firstTimersByPlatform: Record<string, number> = {};
  const firstTimers = new Map<string, ChatBreakdown['firstTimers'][number]>();
  await eachRow(window, row => {
    if (!isChat(row)) return;
    const platform = row.p || '?';
    byPlatform[platform] = (byPlatform[platform] ?? 0) + 1;
    const key = chatterKey(row);
    const newcomer = newcomers.get(key);
    // Newcomers who never write in the window don't show up in the result, since entries are made
    // from chat rows alone.
    if (!newcomer) return;
    const firstTimer = entryOf(firstTimers, key, () => {
      // Counted where the entry is made, so once for each person. A newcomer with three messages
      // adds 3 to byPlatform, 1 here and 3 to chatsInWindow.
      firstTimersByPlatform[platform] = (firstTimersByPlatform[platform] ?? 0) + 1;
      return { ...newcomer, firstAt: row.at, firstText: row.text ?? '', chatsInWindow: 0 };
    });
    firstTimer.chatsInWindow++;
  });
  return {
    byPlatform,
    firstTimersByPlatform,
    firstTimers: [...firstTimers.values()].sort(
      (a, b) => b.chatsInWindow - a.chatsInWindow || a.firstAt - b.firstAt,
    ),
  };
}

/** The streamer and bots are counted, but don't top the list. */
export async function uniqueChatters(window: StreamWindow, limit: number, names: PeopleNames) {
  const { isOwnOrBotRow } = knowPeople(names);
  // Keeps the streamer and bots too, marked by isViewer, because the count below includes them.
  const chatters = new Map<string, ChatterRow & { isViewer: boolean }>();
  await eachRow(window, row => {
    // Messages that can't be put down to a person are left out, or they would all pass for one
    // chatter.
    if (!isChat(row) || isNobody(row.u, toText(row.id))) return;
    const chatter = entryOf(chatters, chatterKey(row), () => ({
      ...personOf(row),
      chats: 0,
      firstAt: row.at,
      lastAt: row.at,
      isViewer: !isOwnOrBotRow(row),
    }));
    chatter.chats++;
    // Overwritten by each message, so the last one read stays. firstAt is set once, when the entry
    // is made.
    chatter.lastAt = row.at;
  });
  // The mark is taken off before the rows leave. Equal numbers of chats stay in the order of first
  // messages, as sorting is stable.
  const rows: ChatterRow[] = [...chatters.values()]
    .filter(({ isViewer }) => isViewer)
    .map(({ isViewer: _, ...chatter }) => chatter)
    .sort((a, b) => b.chats - a.chats)
    .slice(0, limit);
  // The count is taken before the filter and the limit. With ten chatters, two of them the
  // streamer and a bot, it says 10 while at most 8 rows follow.
  return { count: chatters.size, rows };
}

/**
 * Chosen bucket lengths are multiples of this, and never shorter.
 */
const ROUND_MS = 30_000;
const BUCKET_MIN_MS = 10_000;
/**
 * An aim and not a limit, since the length is rounded.
 */
const BUCKETS = 80;
/** The website may ask for ten seconds since 1970. */
const BUCKETS_MAX = 5000;

/**
 * Which column an event adds to. The value type allows only names of TimelineRow, so a plural that
 * is no column fails to compile. Types that are missing here count as events alone.
 */
const COUNTED = new Map<string | undefined, Exclude<keyof TimelineRow, 'tOffset' | 'uniqueChatters'>>([
  ...(['gift', 'sub', 'follow', 'raid', 'tip', 'cheer'] as const).map(type => [type, `${type}s`] as const),
  ...(['reward', 'share', 'join', 'superchat', 'member'] as const).map(type => [type, `${type}s`] as const),
  ['gift_sub', 'giftSubs'],
]);

/**
 * Every counter begins at 0, so a quiet stretch shows up as an empty row and not as a gap.
 */
const bucketOf = (tOffset: number): TimelineRow => ({
  tOffset,
  chats: 0,
  events: 0,
  gifts: 0,
  coins: 0,
  subs: 0,
  giftSubs: 0,
  follows: 0,
  raids: 0,
  tips: 0,
  cheers: 0,
  bits: 0,
  rewards: 0,
  shares: 0,
  joins: 0,
  superchats: 0,
  members: 0,
  uniqueChatters: 0,
});

/** `asked`: 0 for what fits the span. */
export async function timeline(window: StreamWindow, asked: number) {
  // At least 1, so that an empty or reversed window still gives one bucket.
  const span = Math.max(1, window.to - window.from);
  // Three hours over 80 buckets are 135 s, or 4.5 rounds, which become 5: buckets of 150 s, 72 of
  // them. Ten minutes would round to 0, so the shortest length of 30 s steps in and gives 20.
  const fitting = Math.max(ROUND_MS, Math.round(span / BUCKETS / ROUND_MS) * ROUND_MS);
  // The longest of the three wins. For a whole day and 10 s asked, 86,400,000 / 5000 gives 17,280
  // ms, so the chart stays at 5000 rows.
  const bucketMs = Math.max(asked || fitting, BUCKET_MIN_MS, Math.ceil(span / BUCKETS_MAX));
  const rows = Array.from({ length: Math.max(1, Math.ceil(span / bucketMs)) }, (_, index) =>
    bucketOf(index * bucketMs),
  );
  // One set for each bucket. Somebody who writes in two buckets counts in both, so the column
  // can't be added up to a number of people.
  const chatters = rows.map(() => new Set<string>());
  await eachRow(window, row => {
    // A row exactly at the end would fall one past the last bucket. With 60 s in buckets of 30 s,
    // offset 60,000 gives index 2, which is held at 1.
    const index = Math.min(rows.length - 1, Math.floor((row.at - window.from) / bucketMs));
    const bucket = rows[index]!;
    if (isChat(row)) {
      bucket.chats++;
      // A message from nobody known counts as chat, but not as a chatter.
      if (!isNobody(row.u, toText(row.id))) chatters[index]!.add(chatterKey(row));
      return;
    }
    bucket.events++;
    const counter = COUNTED.get(row.t);
    if (counter) bucket[counter]++;
    // Comes on top of the counter above: a gift raises events and gifts by one, and coins by its
    // worth.
    if (row.t === 'gift') bucket.coins += row.coins ?? 0;
    if (row.t === 'cheer') bucket.bits += row.bits ?? 0;
  });
  return {
    bucketMs,
    rows: rows.map((row, index) => ({ ...row, uniqueChatters: chatters[index]!.size })),
  };
}

/** What a stream would have counted. `lastAt`: when the last of it happened. */
export async function countWindow(
  window: StreamWindow,
  newcomers: ReadonlySet<string>,
): Promise<{ counts: SessionCounts; lastAt: number }> {
  const tally = createTally();
  // What an empty window answers: its own beginning.
  let lastAt = window.from;
  await eachRow(window, row => {
    // The mark goes with each row of a newcomer, not just the first one; telling them apart is
    // left to the tally.
    tally.add(row, { isFirstTimer: newcomers.has(chatterKey(row)) });
    lastAt = row.at;
  });
  return { counts: tally.result(), lastAt };
}
