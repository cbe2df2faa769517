/*
 * Counts one stream row by row and gives the totals whenever they are asked for. `add` sends chat
 * rows one way and other events another; both write into the same counts, while sets of people,
 * words and messages per minute are kept beside them. `result` derives the rest from those and
 * resets nothing, so it can be called in the middle of a stream. Rows should come in order of
 * time, since silences are measured from the row before.
 */
import type { SessionCounts } from '#shared/contract/streamAnalytics.ts';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { toNumber, toText } from '#shared/settings/rules.ts';
import { isNobody } from '../viewers/people.ts';
import { countIn, paidIn } from '../viewers/rowEvent.ts';
import { detectMoments, MINUTE_MS } from './moments.ts';
import { classifySentiment } from './sentiment.ts';
import { createWordCount } from './wordCount.ts';

const GAP_MS = 30_000;
/**
 * The last bucket takes every silence of 29.5 minutes or more.
 */
const GAP_BUCKETS = 60;
/** Eight hours. */
const MINUTES_MAX = 480;
const TOP = 50;
const WORD_USES_MIN = 3;

/**
 * What is left out here is worked out in `result` from the sets and maps.
 */
type Counts = Omit<
  SessionCounts,
  'moments' | 'topWords' | 'topEmotes' | 'uniqueChatters' | 'tiktokJoiners' | 'tiktokJoinersChatted'
>;

/**
 * A function, so that each tally gets its own nested objects and array. A shared constant would
 * mix the counts of different streams.
 */
const noCounts = (): Counts => ({
  chats: 0,
  events: 0,
  gifts: 0,
  coins: 0,
  cheers: 0,
  bits: 0,
  subs: 0,
  giftSubs: 0,
  giftSubsTotal: 0,
  follows: 0,
  raids: 0,
  raidViewersTotal: 0,
  tips: 0,
  tipsValue: 0,
  shares: 0,
  joins: 0,
  rewards: 0,
  superchats: 0,
  superchatsValue: 0,
  members: 0,
  firstTimeChatters: 0,
  chatsByPlatform: {},
  gapBucketsSec: GAP_MS / 1000,
  gapBuckets: Array(GAP_BUCKETS).fill(0),
  longestGapMs: 0,
  longestGapAt: 0,
  sentiment: { positive: 0, neutral: 0, negative: 0 },
});

const number = (value: unknown) => toNumber(value) || 0;

type Count = (counts: Counts, row: MetricsEventRow) => void;
/**
 * A map and not a plain object, because the row's type is looked up as it comes: "constructor"
 * finds nothing here.
 */
const EVENTS = new Map(
  Object.entries<Count>({
    gift(counts, { coins = 0 }) {
      counts.gifts++;
      counts.coins += coins;
    },
    cheer(counts, row) {
      counts.cheers++;
      counts.bits += paidIn(row)?.value ?? 0;
    },
    sub: counts => void counts.subs++,
    gift_sub(counts, row) {
      counts.giftSubs++;
      counts.giftSubsTotal += countIn(row);
    },
    follow: counts => void counts.follows++,
    raid(counts, { v, viewers }) {
      counts.raids++;
      // A raid with 0 viewers stays 0; `v` steps in just where `viewers` is missing.
      counts.raidViewersTotal += number(viewers ?? v);
    },
    tip(counts, row) {
      counts.tips++;
      counts.tipsValue += paidIn(row)?.usd ?? 0;
    },
    share: counts => void counts.shares++,
    reward: counts => void counts.rewards++,
    join: counts => void counts.joins++,
    superchat(counts, row) {
      counts.superchats++;
      counts.superchatsValue += paidIn(row)?.usd ?? 0;
    },
    member: counts => void counts.members++,
  }),
);

/** Tells people apart within one stream. */
export const chatterKey = ({ p, u, id }: MetricsEventRow) => `${p || '?'}:${(toText(id) || u).toLowerCase()}`;

interface Said {
  /** The viewer had never written before. */
  isFirstTimer: boolean;
  /** Emotes that are pictures of the platform. */
  emotes?: readonly string[];
}

/**
 * Everything that is counted of one stream, while it runs and again from the logs. While it runs, a follow ends a
 * silence too.
 */
export function createTally({ eventsEndGaps = false } = {}) {
  const counts = noCounts();
  const words = createWordCount();
  const perMinute = new Map<number, number>();
  const chatters = new Set<string>();
  const tiktokJoiners = new Set<string>();
  let silentSince = 0;

  function countGap(at: number) {
    // A row older than the last one gives 0, not a negative bucket. A silence of 95 seconds lands
    // in bucket 3, which covers 90 to 120.
    const gap = Math.max(0, at - silentSince);
    counts.gapBuckets[Math.min(GAP_BUCKETS - 1, Math.floor(gap / GAP_MS))]!++;
    if (gap <= counts.longestGapMs) return;
    counts.longestGapMs = gap;
    // The moment at which the silence ended. Of two equally long ones the earlier is kept.
    counts.longestGapAt = at;
  }
  function countMinute(at: number) {
    const minute = Math.floor(at / MINUTE_MS);
    perMinute.set(minute, (perMinute.get(minute) ?? 0) + 1);
    // Drops the earliest minute. Minutes without chat take no place, so the ones kept may reach
    // back further than eight hours.
    if (perMinute.size > MINUTES_MAX) perMinute.delete(Math.min(...perMinute.keys()));
  }

  function addChat(row: MetricsEventRow, { isFirstTimer, emotes = [] }: Said) {
    const { at, p, text } = row;
    // Asked before the count goes up: the first message has none before it, and a gap measured
    // from 0 would become the longest of all.
    if (counts.chats > 0) countGap(at);
    counts.chats++;
    counts.chatsByPlatform[p] = (counts.chatsByPlatform[p] ?? 0) + 1;
    countMinute(at);
    const key = chatterKey(row);
    // Nameless rows count as messages but not as people. A newcomer is counted with the first
    // message alone, even if later rows carry the flag too.
    if (!chatters.has(key) && !isNobody(row.u, toText(row.id))) {
      chatters.add(key);
      if (isFirstTimer) counts.firstTimeChatters++;
    }
    for (const emote of emotes) words.addEmote(emote);
    if (!text) return;
    counts.sentiment[classifySentiment(text).label]++;
    words.addText(text);
  }

  function addEvent(row: MetricsEventRow) {
    // Types that the map doesn't know are counted here as well.
    counts.events++;
    EVENTS.get(row.t ?? '')?.(counts, row);
    // Uses the same key as the chatters, so `result` can match the two whether someone joined
    // before or after writing.
    if (row.t === 'join' && row.p === 'tiktok') tiktokJoiners.add(chatterKey(row));
  }

  return {
    add(row: MetricsEventRow, said: Said) {
      if (row.t === 'chat') addChat(row, said);
      else addEvent(row);
      // Moved on after the row is counted, as the gap is measured from the old value.
      if (row.t === 'chat' || eventsEndGaps) silentSince = row.at;
    },
    result(): SessionCounts {
      const top = (map: Map<string, number>) => [...map].sort(([, a], [, b]) => b - a);
      // Cloned so that a result already handed out doesn't change with later rows.
      return {
        ...structuredClone(counts),
        uniqueChatters: chatters.size,
        moments: detectMoments(perMinute),
        topWords: top(words.words)
          .filter(([word, uses]) => uses >= WORD_USES_MIN && word.length >= 3)
          .slice(0, TOP)
          .map(([w, n]) => ({ w, n })),
        topEmotes: top(words.emotes)
          .slice(0, TOP)
          .map(([e, n]) => ({ e, n })),
        tiktokJoiners: tiktokJoiners.size,
        tiktokJoinersChatted: [...tiktokJoiners].filter(key => chatters.has(key)).length,
      };
    },
  };
}
export type Tally = ReturnType<typeof createTally>;
