/*
 * Answers questions about viewers over HTTP, from two sources. `metrics` holds the viewers in
 * memory for lookups, lists, searches and rankings, while `answers` is awaited for histories, time
 * series and other reports over a span of time. The small helpers at the top of the mount function
 * turn query texts into a channel, a range or a set of viewers, so that routes read the same
 * parameter the same way.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { toNumber } from '#shared/settings/rules.ts';
import type { ViewerAnswers } from '../../features/analytics/viewers/answers.ts';
import type { ViewerMetrics } from '../../features/analytics/viewers/index.ts';
import { listViewers, searchUsers, topBy } from '../../features/analytics/viewers/search.ts';
import { type Route, reply } from '../router.ts';
import { limitOf, listOf, numberOr, onlyOf, spanOf, zoneOf } from './analyticsQuery.ts';

interface Deps {
  metrics: ViewerMetrics;
  answers: ViewerAnswers;
  t: Translate;
}

const BUCKETS = ['hour', 'day', 'week'] as const;
/**
 * Stands in on the heatmap route when the query brings no usable `minEvents`.
 */
const MIN_EVENTS = 5;

/** What the app knows of viewers. */
export function mountViewerMetricRoutes(route: Route, { metrics, answers, t }: Deps) {
  /** Empty for all: the streamer's own one unless another is asked for. */
  const channelOf = (wanted = '') =>
    wanted === 'all' ? '' : wanted.trim().toLowerCase() || metrics.getDefaultChannel();
  // Names are compared in lower case, so `exclude` is lowered before it is split and `channelOf`
  // lowers the channel: " Ann " becomes "ann", and a channel of blanks only becomes the default
  // one.
  const rangeOf = (query: { from?: string; to?: string; exclude?: string; channel?: string }) => ({
    ...spanOf(query),
    exclude: listOf(query.exclude?.toLowerCase()),
    channel: channelOf(query.channel),
  });
  // Built anew for each request, so that a list sees the viewers and the `isViewer` check as they
  // are at that moment.
  const among = (platform = '') => ({
    viewers: metrics.allUsers().values(),
    platform,
    isViewer: metrics.people().isViewer,
  });

  route('GET /api/metrics/summary', () => ({ ok: true, ...metrics.summary() }));
  route('POST /api/metrics/flush', async () => ({ ok: true, ...(await metrics.flush()) }));
  route('POST /api/metrics/rebuild', async () => ({
    ok: true,
    ...((await metrics.rebuild()) ?? { error: 'metrics not initialized' }),
  }));

  route('GET /api/metrics/user/:platform/:id', ({ params }) => {
    const user = metrics.getUser(params.platform, params.id);
    // An unknown viewer is answered with 404 and a text the page can show, not with an empty
    // `user`.
    if (user) return { ok: true, user };
    const error = t(
      "No viewer by that name in your history yet. They show up here once they've chatted or supported you while the app was running.",
    );
    return reply(404, { error });
  });
  route('GET /api/metrics/viewers/list', ({ query }) => {
    const limit = limitOf(query.limit, 50, 200);
    const channel = channelOf(query.channel);
    const rows = listViewers(query.sort ?? '', { ...among(onlyOf(query.platform)), channel, limit });
    return { ok: true, rows };
  });
  // The streamer looks for themselves too.
  route('GET /api/metrics/users/search', ({ query }) => {
    // `isViewer` comes after the spread and so replaces the one from `among`; in the other order
    // the usual check would win and could leave people out.
    const everybody = { ...among(onlyOf(query.platform)), isViewer: () => true };
    const limit = limitOf(query.limit, 20, 50);
    return { ok: true, rows: searchUsers(query.q ?? '', { ...everybody, limit }) };
  });
  route('GET /api/metrics/top/:metric', ({ params, query }) => {
    const limit = limitOf(query.limit, 25, 500);
    const channel = channelOf(query.channel);
    return { ok: true, rows: topBy(params.metric, { ...among(query.platform), channel, limit }) };
  });
  route('GET /api/metrics/user-history/:platform/:identifier', async ({ params, query }) => {
    const platform = onlyOf(params.platform);
    const { messages, total, scanned } = await answers.userHistory({
      ...spanOf(query),
      channel: channelOf(query.channel),
      platform,
      viewer: params.identifier,
      limit: limitOf(query.limit, 50, 500),
      offset: Math.max(0, toNumber(query.offset) || 0),
    });
    // The totals belong to a viewer on one platform. When `onlyOf` leaves the platform empty there
    // is no single entry to look up, and `aggregate` is null while the messages are still
    // searched.
    const aggregate = platform ? metrics.getUser(platform, params.identifier) : null;
    return { ok: true, aggregate, messages, total, scanned };
  });

  route('GET /api/metrics/timeseries', async ({ query }) => {
    const range = rangeOf(query);
    // An unknown or missing bucket falls back to days: "month" gives "day". The answer names the
    // bucket that was used, so a page can tell.
    const bucket = BUCKETS.find(one => one === query.bucket) ?? 'day';
    // An empty platform becomes null, which is also what the answer shows for no choice of
    // platform.
    const platform = onlyOf(query.platform) || null;
    const rows = await answers.timeseries(range, bucket, platform);
    return { ok: true, bucket, from: range.from, to: range.to, platform, rows };
  });
  route('GET /api/metrics/platforms', async ({ query }) => {
    const range = rangeOf(query);
    return { ok: true, from: range.from, to: range.to, rows: await answers.platformBreakdown(range) };
  });
  route('GET /api/metrics/heatmap', async ({ query }) => {
    const range = rangeOf(query);
    // At least 1, so a request for 0 or -3 is answered as if it had asked for 1. The answer
    // repeats the number that was applied.
    const minEvents = Math.max(1, numberOr(query.minEvents, MIN_EVENTS));
    const heat = await answers.streamHeatmap(range, minEvents);
    return { ok: true, from: range.from, to: range.to, minEvents, ...heat };
  });
  route('GET /api/metrics/overview', async ({ query }) => ({
    ok: true,
    ...(await answers.overview(rangeOf(query), zoneOf(query.timeZone))),
  }));
  route('GET /api/metrics/insights', async ({ query }) => ({
    ok: true,
    ...(await answers.insights(rangeOf(query))),
  }));
}
