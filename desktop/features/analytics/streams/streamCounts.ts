import type { SessionCounts } from '#shared/contract/streamAnalytics.ts';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { toText } from '#shared/settings/rules.ts';
import { countRow, noCounts, pickCounts } from '../viewers/whatRowAdds.ts';
import { isNobody } from '../viewers/whoIsNoViewer.ts';
import { detectMoments, MINUTE_MS } from './chatSpikes.ts';
import { classifySentiment } from './sentiment.ts';
import { createWordCount } from './wordCount.ts';

const GAP_MS = 30_000;
const GAP_BUCKETS = 60;
/** Eight hours. */
const MINUTES_MAX = 480;
const TOP = 50;
const WORD_USES_MIN = 3;

const KEPT = [
  ...(['chats', 'events', 'gifts', 'coins', 'cheers', 'bits', 'subs', 'giftSubs', 'giftSubsTotal'] as const),
  ...(['follows', 'raids', 'raidViewersTotal', 'tips', 'tipsValue', 'shares', 'joins', 'rewards'] as const),
  ...(['superchats', 'superchatsValue', 'members'] as const),
];

/** Tells people apart within one stream. */
export const chatterKey = ({ p, u, id }: MetricsEventRow) => `${p || '?'}:${(toText(id) || u).toLowerCase()}`;

/** The same among those who were counted before: older versions logged TikTok's viewers by name alone. */
export function keyAmong(counted: { has(key: string): boolean }, row: MetricsEventRow) {
  const byName = row.id ? chatterKey({ ...row, id: undefined }) : '';
  return byName && counted.has(byName) ? byName : chatterKey(row);
}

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
  const chatsByPlatform: Record<string, number> = {};
  const sentiment = { positive: 0, neutral: 0, negative: 0 };
  const gaps = { gapBuckets: Array<number>(GAP_BUCKETS).fill(0), longestGapMs: 0, longestGapAt: 0 };
  const words = createWordCount();
  const perMinute = new Map<number, number>();
  const chatters = new Set<string>();
  let firstTimeChatters = 0;
  const tiktokJoiners = new Set<string>();
  let silentSince = 0;

  function countGap(at: number) {
    const gap = Math.max(0, at - silentSince);
    gaps.gapBuckets[Math.min(GAP_BUCKETS - 1, Math.floor(gap / GAP_MS))]!++;
    if (gap <= gaps.longestGapMs) return;
    gaps.longestGapMs = gap;
    gaps.longestGapAt = at;
  }
  function countMinute(at: number) {
    const minute = Math.floor(at / MINUTE_MS);
    perMinute.set(minute, (perMinute.get(minute) ?? 0) + 1);
    if (perMinute.size > MINUTES_MAX) perMinute.delete(Math.min(...perMinute.keys()));
  }

  function addChat(row: MetricsEventRow, { isFirstTimer, emotes = [] }: Said) {
    const { at, p } = row;
    if (counts.chats > 0) countGap(at);
    chatsByPlatform[p] = (chatsByPlatform[p] ?? 0) + 1;
    countMinute(at);
    const key = keyAmong(chatters, row);
    if (!chatters.has(key) && !isNobody(row.u, toText(row.id))) {
      chatters.add(key);
      if (isFirstTimer) firstTimeChatters++;
    }
    for (const emote of emotes) words.addEmote(emote);
    const text = plainWords({ platform: p, text: row.text });
    if (!text) return;
    sentiment[classifySentiment(text).label]++;
    words.addText(text);
  }

  return {
    add(row: MetricsEventRow, said: Said) {
      if (row.t === 'chat') addChat(row, said);
      else if (row.t === 'join' && row.p === 'tiktok') tiktokJoiners.add(chatterKey(row));
      countRow(counts, row);
      if (row.t === 'chat' || eventsEndGaps) silentSince = row.at;
    },
    /** What was counted of them before: the logs lack the platforms' own. */
    keepEmotes(known: SessionCounts['topEmotes']) {
      for (const { e, n } of known) words.emotes.set(e, Math.max(n, words.emotes.get(e) ?? 0));
    },
    result(): SessionCounts {
      const top = (map: Map<string, number>) => [...map].sort(([, a], [, b]) => b - a);
      return {
        ...pickCounts(counts, KEPT),
        firstTimeChatters,
        uniqueChatters: chatters.size,
        ...structuredClone({ chatsByPlatform, ...gaps, sentiment }),
        gapBucketsSec: GAP_MS / 1000,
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
