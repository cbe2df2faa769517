/*
 * Answers the questions of the analytics pages by joining two sources: rows of the event log,
 * which are queried through ask, and the viewer totals held in memory by metrics. Ranges pass
 * through filter first, which adds the log folder, the known names and the deleted streams. The
 * overview and the insights then enrich the query's result with what only the totals know, while a
 * viewer's history uses the totals beforehand, to work out which names and ids to look for.
 */
import type { OverviewPeople, ViewerStats } from '#shared/contract/viewerMetrics.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { createTurns } from '../../../lib/shortSteps.ts';
import type { Ask } from '../ask.ts';
import { insightsOf } from '../insights/index.ts';
import type { StreamAnalytics } from '../streams/index.ts';
import type { ViewerMetrics } from './index.ts';
import type { Bucket } from './queries/index.ts';
import { topBy } from './search.ts';

const SUPPORTERS = 5;
/** Whoever writes again later than that came back, unless the stream was as long. */
const CAME_BACK_MS = 12 * 3_600_000;
/** A question is on its way for less. */
const NOW_MS = 60_000;

export interface Range {
  from: number;
  to: number;
  /** Names and ids, in lower case. */
  exclude: readonly string[];
  /** In lower case; empty for every channel. */
  channel: string;
}
interface HistoryQuestion extends Omit<Range, 'exclude'> {
  /** Empty for all. */
  platform: string;
  viewer: string;
  limit: number;
  offset: number;
}

interface Deps {
  metrics: ViewerMetrics;
  streams: Pick<StreamAnalytics, 'deleted' | 'streamSpans'>;
  ask: Ask;
  t: Translate;
}

/** What was kept by a name alone belongs to who had it first. */
function ownNames({ platform, user, nameAliases, firstSeen }: ViewerStats, viewers: Iterable<ViewerStats>) {
  // With "ann" and "annie" here, and another viewer of the platform seen earlier who also had
  // "ann", only "annie" is left. The viewer is in the list too, but is skipped because their
  // firstSeen isn't earlier than itself.
  const names = new Set([user.toLowerCase(), ...nameAliases]);
  for (const other of viewers) {
    if (other.platform !== platform || other.firstSeen >= firstSeen) continue;
    for (const name of other.nameAliases) names.delete(name);
  }
  return [...names];
}

/** What the analytics pages want to know of viewers. */
export function createViewerAnswers({ metrics, streams, ask, t }: Deps) {
  const { folder } = metrics;
  function filter(range: Range) {
    // Whoever asks for all up to now means the newest rows too, which may be ahead of a clock that was put back.
    const isUpToNow = Date.now() - range.to < NOW_MS;
    const to = isUpToNow ? Math.max(range.to, metrics.rowTime()) : range.to;
    // The adjusted end has to come after the spread, or range.to would overwrite it.
    return { folder, names: metrics.names(), without: streams.deleted(), ...range, to };
  }

  /** New or known: only the totals tell. */
  async function meetChatters(chatters: readonly string[], from: number) {
    const turns = createTurns();
    const { isViewer } = metrics.people();
    const counts = { regulars: 0, newcomers: 0, couldComeBack: 0, cameBack: 0 };
    // Within a stream of twelve hours or more, a late second message is no return. Shorter ones
    // can't span the gap, so they needn't be looked at.
    const long = streams.streamSpans().filter(span => span.endedAt - span.startedAt >= CAME_BACK_MS);
    const cameBack = ({ firstChat, lastChat }: Pick<ViewerStats, 'firstChat' | 'lastChat'>) =>
      lastChat - firstChat >= CAME_BACK_MS &&
      !long.some(({ startedAt, endedAt }) => firstChat >= startedAt && lastChat <= endedAt);
    // Several keys can lead to the same viewer, for instance an old name and an id; each viewer
    // counts once.
    const met = new Set<ViewerStats>();
    const newcomers: ViewerStats[] = [];
    let lastChat = 0;
    for (const key of chatters) {
      if (turns.isOver()) await turns.next();
      const colon = key.indexOf(':');
      // Who was kept by name then may have an id by now.
      const viewer =
        metrics.allUsers().get(key) ?? metrics.getUser(key.slice(0, colon), key.slice(colon + 1));
      if (!viewer || met.has(viewer) || !isViewer(viewer)) continue;
      met.add(viewer);
      // The latest chat of anyone met, regulars included, shows how far the data reaches.
      lastChat = Math.max(lastChat, viewer.lastChat);
      // Someone without a known first chat falls among the newcomers.
      if (viewer.firstChat > 0 && viewer.firstChat < from) counts.regulars++;
      else newcomers.push(viewer);
    }
    counts.newcomers = newcomers.length;
    // Measured against the latest chat of all: if that was at 21:00, a newcomer of 08:00 had 13
    // hours and could have returned, one of 10:00 had 11 and could not. Whoever did come back is
    // also among these, so cameBack never exceeds this count.
    counts.couldComeBack = newcomers.filter(({ firstChat }) => cameBack({ firstChat, lastChat })).length;
    counts.cameBack = newcomers.filter(cameBack).length;
    return counts;
  }

  return {
    timeseries: (range: Range, bucket: Bucket, platform: string | null) =>
      ask('timeseries', filter(range), bucket, platform),
    platformBreakdown: (range: Range) => ask('platformBreakdown', filter(range)),
    streamHeatmap: (range: Range, minEvents: number) => ask('streamHeatmap', filter(range), minEvents),

    /** `timeZone`: whose hours the week is told in. */
    async overview(range: Range, timeZone = 'UTC') {
      const { from, to } = range;
      // The span before is as long as the range but stops at zero: 1000 to 1500 is compared with
      // 500 to 1000. A range from 0 has nothing before it, and no second query is made.
      const prevFrom = from && Math.max(0, from - Math.max(0, to - from));
      const [now, prevPlatforms] = await Promise.all([
        ask('overview', filter(range), SUPPORTERS, timeZone),
        from ? ask('platformBreakdown', filter({ ...range, from: prevFrom, to: from })) : [],
      ]);
      const { chatters, supporters } = now.people;
      // This has to wait for the query, which tells who chatted in the range.
      const people: OverviewPeople = { from, to, supporters, ...(await meetChatters(chatters, from)) };
      const daily = now.daily.map(({ ts, chats, follows, profit }) => ({
        ts,
        chats,
        follows,
        profit: Math.round(profit * 100) / 100,
      }));
      return {
        from,
        to,
        prevFrom,
        knownSince: metrics.knownSince(),
        platforms: now.platforms,
        prevPlatforms,
        heatmap: now.heatmap,
        people,
        daily,
      };
    },

    /** About the streamer's own channel, whatever channel was asked for. */
    async insights(range: Range) {
      const channel = range.channel || metrics.getDefaultChannel();
      const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
      const numbers = await ask('insightNumbers', filter({ ...range, channel }), timeZone);
      const { isViewer } = metrics.people();
      const viewers = metrics.allUsers().values();
      // Spread after the numbers below, so these supporters replace any that the query might
      // return.
      const supporters = topBy('coinsTotal', { viewers, isViewer, platform: 'tiktok', channel, limit: 2 });
      return insightsOf({ ...numbers, supporters, channel, now: Date.now() }, t);
    },

    async userHistory({ viewer, platform, ...question }: HistoryQuestion) {
      const name = viewer.toLowerCase();
      const viewers = metrics.allUsers();
      const known = platform ? metrics.getUser(platform, viewer) : null;
      const about = { ...question, folder, platform, names: metrics.names() };
      if (known) {
        // Without an id, the rows can be found by name alone.
        const ids = known.userId ? [known.userId] : [];
        return ask('userHistory', { ...about, viewerNames: ownNames(known, viewers.values()), ids });
      }
      // Nobody is known for certain here, so everyone who has this id or ever bore this name is
      // taken together.
      const same = [...viewers.values()].filter(
        one =>
          (!platform || one.platform === platform) &&
          (one.userId.toLowerCase() === name || one.nameAliases.includes(name)),
      );
      const viewerNames = same.flatMap(({ nameAliases }) => nameAliases);
      const ids = same.map(({ userId }) => userId).filter(Boolean);
      // The text asked for is searched as a name and as an id even if no viewer matched, so rows
      // of someone missing from the totals can still turn up.
      return ask('userHistory', {
        ...about,
        viewerNames: [...new Set([name, ...viewerNames])],
        ids: [...new Set([viewer, ...ids])],
      });
    },
  };
}
export type ViewerAnswers = ReturnType<typeof createViewerAnswers>;
