/*
 * Sorts the rows of a window into buckets of equal length for a chart over time. The length is
 * settled first, then all buckets are made empty, and one pass of eachRow fills them. Chatters are
 * gathered in sets beside the buckets and become numbers at the end.
 */
import type { TimelineRow } from '#shared/contract/streamAnalytics.ts';
import { toText } from '#shared/settings/rules.ts';
import { isNobody } from '../../viewers/people.ts';
import { countIn, paidIn } from '../../viewers/rowEvent.ts';
import { chatterKey } from '../tally.ts';
import { eachRow, isChat, type StreamWindow } from './rows.ts';

const ROUND_MS = 30_000;
const BUCKET_MIN_MS = 10_000;
const BUCKETS = 80;
/** The website may ask for ten seconds since 1970. */
const BUCKETS_MAX = 5000;

/**
 * Kept as literal types, so that the column names built from them are checked against TimelineRow
 * where a bucket is counted up.
 */
const PLURALS = [
  ...(['gift', 'sub', 'follow', 'raid', 'tip', 'cheer'] as const),
  ...(['reward', 'share', 'join', 'superchat', 'member'] as const),
];
const COUNTED = new Map<string | undefined, `${(typeof PLURALS)[number]}s` | 'giftSubs'>([
  ...PLURALS.map(type => [type, `${type}s`] as const),
  ['gift_sub', 'giftSubs'],
]);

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
  const span = Math.max(1, window.to - window.from);
  // Two hours over 80 buckets are 90 s, which is three rounds, so nothing changes and 80 buckets
  // come out.
  const fitting = Math.max(ROUND_MS, Math.round(span / BUCKETS / ROUND_MS) * ROUND_MS);
  // A wish of 1 s becomes 10 s here, and a very long window stretches the buckets further.
  const bucketMs = Math.max(asked || fitting, BUCKET_MIN_MS, Math.ceil(span / BUCKETS_MAX));
  const rows = Array.from({ length: Math.max(1, Math.ceil(span / bucketMs)) }, (_, index) =>
    bucketOf(index * bucketMs),
  );
  const chatters = rows.map(() => new Set<string>());
  await eachRow(window, row => {
    // Holds a row at the very end of the window in the last bucket.
    const index = Math.min(rows.length - 1, Math.floor((row.at - window.from) / bucketMs));
    const bucket = rows[index]!;
    if (isChat(row)) {
      bucket.chats++;
      if (!isNobody(row.u, toText(row.id))) chatters[index]!.add(chatterKey(row));
      return;
    }
    bucket.events++;
    const counter = COUNTED.get(row.t);
    // One row may stand for several gifted subs, so it adds as many as countIn reads from it.
    // `events` still grows by one.
    if (counter) bucket[counter] += row.t === 'gift_sub' ? countIn(row) : 1;
    if (row.t === 'gift') bucket.coins += row.coins ?? 0;
    // Without a payment in the row nothing is added.
    if (row.t === 'cheer') bucket.bits += paidIn(row)?.value ?? 0;
  });
  return {
    bucketMs,
    rows: rows.map((row, index) => ({ ...row, uniqueChatters: chatters[index]!.size })),
  };
}
