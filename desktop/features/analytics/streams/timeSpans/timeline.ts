/*
 * Cuts a window of time into equal buckets and counts the rows that fall into each. The bucket
 * length is settled first, then all buckets are made, so quiet stretches give rows of zeros
 * instead of holes.
 */
import type { TimelineRow } from '#shared/contract/streamAnalytics.ts';
import { toText } from '#shared/settings/rules.ts';
import { countRow, noCounts, pickCounts } from '../../viewers/whatRowAdds.ts';
import { isNobody, knowPeople } from '../../viewers/whoIsNoViewer.ts';
import { keyAmong } from '../streamCounts.ts';
import { eachRow, isChat, type StreamWindow } from './rows.ts';

const ROUND_MS = 30_000;
const BUCKET_MIN_MS = 10_000;
const BUCKETS = 80;
/** The website may ask for ten seconds since 1970. */
const BUCKETS_MAX = 5000;

const KEPT = [
  ...(['chats', 'events', 'gifts', 'coins', 'subs', 'follows', 'raids', 'tips', 'cheers', 'bits'] as const),
  ...(['rewards', 'shares', 'joins', 'superchats', 'members'] as const),
];

/** `asked`: 0 for what fits the span. */
export async function timeline(window: StreamWindow, asked: number) {
  const span = Math.max(1, window.to - window.from);
  // Aims at about 80 buckets in steps of 30 seconds: four hours give 180 seconds. Ten minutes
  // would round to 0, so 30 seconds is the least.
  const fitting = Math.max(ROUND_MS, Math.round(span / BUCKETS / ROUND_MS) * ROUND_MS);
  // The last bound keeps the number of buckets at 5000 or below: ten seconds asked over 24 hours
  // become 17.28.
  const bucketMs = Math.max(asked || fitting, BUCKET_MIN_MS, Math.ceil(span / BUCKETS_MAX));
  const buckets = Array.from({ length: Math.max(1, Math.ceil(span / bucketMs)) }, () => ({
    counts: noCounts(),
    chatters: new Set<string>(),
  }));
  const { isOwnOrBotRow } = knowPeople(window.names);
  await eachRow(window, row => {
    // A row exactly at the window's end would fall one past the last bucket, so it goes into that
    // one.
    const index = Math.min(buckets.length - 1, Math.floor((row.at - window.from) / bucketMs));
    const { counts, chatters } = buckets[index]!;
    countRow(counts, row);
    if (!isChat(row) || isNobody(row.u, toText(row.id))) return;
    const key = keyAmong(chatters, row);
    // Messages of the streamer and bots are counted above, but they aren't chatters.
    if (!chatters.has(key) && !isOwnOrBotRow(row)) chatters.add(key);
  });
  const rows = buckets.map(
    ({ counts, chatters }, index): TimelineRow => ({
      tOffset: index * bucketMs,
      ...pickCounts(counts, KEPT),
      giftSubs: counts.giftSubsTotal,
      uniqueChatters: chatters.size,
    }),
  );
  return { bucketMs, rows };
}
