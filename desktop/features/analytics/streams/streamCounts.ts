import type { Away, SessionCounts } from '#shared/contract/streamAnalytics.ts';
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

export interface TallyOptions {
  /** While a stream runs, a follow or a gift ends a silence too. */
  eventsEndGaps?: boolean;
  /** Nobody counted then, which is no silence. */
  away?: readonly Away[];
  /** The streamer or a bot. */
  isNoViewer?: (row: MetricsEventRow) => boolean;
}

/** On TikTok these never stop. */
const SAYS_NOTHING = new Set(['like', 'join']);

/**
 * Everything that is counted of one stream, while it runs and again from the logs. Chat is whatever was written, but
 * chatters and words are those of viewers.
 */
export function createTally({
  eventsEndGaps = false,
  away = [],
  isNoViewer = () => false,
}: TallyOptions = {}) {
  const counts = noCounts();
  const chatsByPlatform: Record<string, number> = {};
  const sentiment = { positive: 0, neutral: 0, negative: 0 };
  const gaps = { gapBuckets: Array<number>(GAP_BUCKETS).fill(0), longestGapMs: 0, longestGapAt: 0 };
  const words = createWordCount();
  const perMinute = new Map<number, number>();
  /** Whoever wrote, and whether they are a viewer. */
  const chatters = new Map<string, boolean>();
  let uniqueChatters = 0;
  let firstTimeChatters = 0;
  const tiktokJoiners = new Set<string>();
  let silentSince = 0;

  function countGap(at: number, into = gaps) {
    const passed = away.reduce(
      (sum, { from, to }) => sum + Math.max(0, Math.min(to, at) - Math.max(from, silentSince)),
      0,
    );
    const gap = Math.max(0, at - silentSince - passed);
    into.gapBuckets[Math.min(GAP_BUCKETS - 1, Math.floor(gap / GAP_MS))]!++;
    if (gap <= into.longestGapMs) return;
    into.longestGapMs = gap;
    into.longestGapAt = at;
  }
  /** With the silence after the last line. */
  function gapsUntil(end: number) {
    const all = structuredClone(gaps);
    if (counts.chats > 0 && end - silentSince >= GAP_MS) countGap(end, all);
    return all;
  }
  function countMinute(at: number) {
    const minute = Math.floor(at / MINUTE_MS);
    perMinute.set(minute, (perMinute.get(minute) ?? 0) + 1);
    if (perMinute.size > MINUTES_MAX) perMinute.delete(Math.min(...perMinute.keys()));
  }

  /** False for the streamer and for bots. */
  function meet(row: MetricsEventRow, isFirstTimer: boolean) {
    const key = keyAmong(chatters, row);
    const known = chatters.get(key);
    if (known !== undefined) return known;
    const isViewer = !isNoViewer(row);
    chatters.set(key, isViewer);
    if (!isViewer || isNobody(row.u, toText(row.id))) return isViewer;
    uniqueChatters++;
    if (isFirstTimer) firstTimeChatters++;
    return true;
  }

  function addChat(row: MetricsEventRow, { isFirstTimer, emotes = [] }: Said) {
    const { at, p } = row;
    if (counts.chats > 0) countGap(at);
    chatsByPlatform[p] = (chatsByPlatform[p] ?? 0) + 1;
    countMinute(at);
    const text = plainWords({ platform: p, text: row.text });
    if (text) sentiment[classifySentiment(text).label]++;
    if (!meet(row, isFirstTimer)) return;
    for (const emote of emotes) words.addEmote(emote);
    if (text) words.addText(text);
  }

  return {
    add(row: MetricsEventRow, said: Said) {
      if (row.t === 'chat') addChat(row, said);
      else if (row.t === 'join' && row.p === 'tiktok') tiktokJoiners.add(chatterKey(row));
      const { events } = counts;
      countRow(counts, row);
      const isEvent = counts.events > events && !SAYS_NOTHING.has(row.t ?? '');
      if (row.t === 'chat' || (eventsEndGaps && isEvent)) silentSince = row.at;
    },
    /** What was counted of them before: the logs lack the platforms' own. */
    keepEmotes(known: SessionCounts['topEmotes']) {
      for (const { e, n } of known) words.emotes.set(e, Math.max(n, words.emotes.get(e) ?? 0));
    },
    /** `end`: of the stream, or of what there is of it by now. */
    result(end = 0): SessionCounts {
      const top = (map: Map<string, number>) => [...map].sort(([, a], [, b]) => b - a);
      return {
        ...pickCounts(counts, KEPT),
        firstTimeChatters,
        uniqueChatters,
        ...structuredClone({ chatsByPlatform, sentiment }),
        ...gapsUntil(end),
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
        tiktokJoinersChatted: [...tiktokJoiners].filter(key => chatters.get(key)).length,
      };
    },
  };
}
export type Tally = ReturnType<typeof createTally>;
