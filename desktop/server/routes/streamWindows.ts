/*
 * Answers questions about a stretch of time: transcript, events, gifts, chatters, moderation and
 * the like. A request names a recorded stream or gives from and to, and windowOf turns either into
 * a window plus the fields echoed to the client. The handlers then pass that window to ask with a
 * question's name and its filters. Where there is no start, many of them answer with an empty
 * result of the usual shape instead of asking.
 */
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { Sentiment } from '#shared/contract/streamAnalytics.ts';
import { toNumber } from '#shared/settings/rules.ts';
import type { Ask } from '../../features/analytics/ask.ts';
import type { StreamAnalytics } from '../../features/analytics/streams/index.ts';
import { transcriptText } from '../../features/analytics/streams/timeSpans/index.ts';
import type { ViewerMetrics } from '../../features/analytics/viewers/index.ts';
import type { Route } from '../router.ts';
import { limitOf, listOf, numberOr, onlyOf, spanOf } from './analyticsQuery.ts';

interface Deps {
  streams: Pick<StreamAnalytics, 'spanOf' | 'windowOf' | 'bannedWithin'>;
  metrics: ViewerMetrics;
  ask: Ask;
}

/**
 * A label outside this list is treated as none, and the answer then shows null.
 */
const LABELS = ['positive', 'neutral', 'negative'] as const satisfies Sentiment[];

/** What happened on one stream, or in any part of an evening. */
export function mountStreamWindowRoutes(route: Route, { streams, metrics, ask }: Deps) {
  /** A stream that nobody knows leaves what else was given. */
  function windowOf(query: { sessionId?: string; from?: string; to?: string }) {
    // Null means that no stream was named, while 0 means that one was named unreadably. So "abc"
    // gives 0, finds no session and counts as unknown.
    const sessionId = query.sessionId ? toNumber(query.sessionId) || 0 : null;
    const session = sessionId ? streams.spanOf(sessionId) : null;
    // A known stream's own span wins over from and to, which count only without one.
    const span = session ?? spanOf(query);
    return {
      window: streams.windowOf(span.from, span.to),
      asked: { ok: true as const, sessionId, ...span },
      /** Without one there is nothing to tell. */
      hasStart: span.from > 0,
      isUnknown: sessionId !== null && !session,
    };
  }
  const filterOf = (query: { platform?: string; limit?: string }, usual: number, most: number) => ({
    platform: onlyOf(query.platform),
    limit: limitOf(query.limit, usual, most),
  });
  // Counts the rows that are returned, after any limit, not everything that matched.
  const counted = <T>(rows: T[]) => ({ count: rows.length, rows });

  route('GET /api/stream-analytics/transcript', async ({ query, res }) => {
    const { window, asked, isUnknown } = windowOf(query);
    const filter = filterOf(query, 5000, 20_000);
    if (query.format?.toLowerCase() !== 'text') {
      const rows = isUnknown ? [] : await ask('transcript', window, filter);
      return { ...asked, ...counted(rows) };
    }
    // Gives names such as transcript-session-12.txt, or transcript-all-5000.txt for a window from
    // 0 to 5000.
    const name =
      asked.sessionId === null ? `${asked.from || 'all'}-${asked.to}` : `session-${asked.sessionId}`;
    // Headers go out with the first part of the body, so they have to be set before the lines are
    // piped.
    res.attachment(`transcript-${name}.txt`).type('text/plain; charset=utf-8');
    // Only who names a limit gets less than everything.
    const limit = numberOr(query.limit, 0) ? filter.limit : Number.POSITIVE_INFINITY;
    const lines = isUnknown ? [] : transcriptText(window, { ...filter, limit });
    // The lines are sent as the client takes them, and a failure on either side rejects here and
    // closes both streams.
    await pipeline(Readable.from(lines), res);
    // The response has already been written, so nothing is left for the router to send.
    return undefined;
  });
  route('GET /api/stream-analytics/events', async ({ query }) => {
    const { window, asked, hasStart } = windowOf(query);
    const types = onlyOf(query.type) ? listOf(query.type) : null;
    const rows = hasStart ? await ask('eventsList', window, filterOf(query, 500, 5000), types) : [];
    return { ...asked, ...counted(rows) };
  });
  route('GET /api/stream-analytics/sentiment-messages', async ({ query }) => {
    const { window, asked, hasStart, isUnknown } = windowOf(query);
    const label = LABELS.find(one => one === query.label) ?? null;
    // An unknown stream gives no rows even if from and to were sent with it, so another window's
    // messages don't pass for its own.
    const isEmpty = isUnknown || !hasStart;
    const rows = isEmpty ? [] : await ask('sentimentMessages', window, filterOf(query, 200, 1000), label);
    return { ...asked, label, ...counted(rows) };
  });

  route('GET /api/stream-analytics/gifts-summary', async ({ query }) => {
    const { window, asked, hasStart } = windowOf(query);
    // Has the fields of a real answer, so the client can read both alike.
    const none = { totalCount: 0, totalCoins: 0, byGift: [], byUser: [], rows: [] };
    return { ...asked, ...(hasStart ? await ask('giftsSummary', window) : none) };
  });
  route('GET /api/stream-analytics/timeline', async ({ query }) => {
    const { window, asked, hasStart } = windowOf(query);
    const none = { bucketMs: 60_000, rows: [] };
    // Without a bucket size, 0 is handed on and the choice is left to the question.
    return { ...asked, ...(hasStart ? await ask('timeline', window, numberOr(query.bucketMs, 0)) : none) };
  });
  route('GET /api/stream-analytics/unique-chatters', async ({ query }) => {
    const { window, asked, hasStart } = windowOf(query);
    const limit = limitOf(query.limit, 500, 2000);
    const none = { count: 0, rows: [] };
    // The banned are looked up only on request. Otherwise the empty set leaves nobody out.
    const leftOut = query.unbanned ? streams.bannedWithin(window.from, window.to) : new Set<string>();
    return { ...asked, ...(hasStart ? await ask('uniqueChatters', window, limit, leftOut) : none) };
  });
  route('GET /api/stream-analytics/chat-breakdown', async ({ query }) => {
    const { window, asked, hasStart } = windowOf(query);
    const none = { byPlatform: {}, firstTimersByPlatform: {}, firstTimers: [] };
    // Returns before the newcomers are gathered, as that work would be wasted without a start.
    if (!hasStart) return { ...asked, ...none };
    const everybody = [...metrics.newcomersOf(window.from, window.to)];
    // Whoever is greeted by them is to be somebody who may stay.
    const leftOut = query.newest ? streams.bannedWithin(window.from, window.to) : new Set<string>();
    // The text compared here must be built like the entries of bannedWithin, such as "kick:42".
    // The entries keep their keys and order in the new map.
    const newcomers = new Map(
      everybody.filter(([, { platform, userId }]) => !leftOut.has(`${platform}:${userId}`)),
    );
    // Without a limit everybody is named, unlike unique-chatters, which stops at 500 by default.
    const limit = query.limit ? limitOf(query.limit, 500, 2000) : Number.POSITIVE_INFINITY;
    const named = { limit, isNewestFirst: Boolean(query.newest) };
    return { ...asked, ...(await ask('chatBreakdown', window, newcomers, named)) };
  });

  route('GET /api/stream-analytics/mod-actions', async ({ query }) => {
    const { window, asked } = windowOf(query);
    const action = onlyOf(query.action);
    // The session id goes along with the window, so the question can use both. There is no check
    // for a start here, nor in the three routes below, which ask in any case.
    const filter = { ...filterOf(query, 500, 5000), action, sessionId: asked.sessionId };
    return { ok: true, ...counted(await ask('modActions', window, filter)) };
  });
  route('GET /api/stream-analytics/viewer-counts', async ({ query }) => ({
    ok: true,
    ...counted(await ask('viewerCounts', windowOf(query).window, onlyOf(query.platform))),
  }));
  route('GET /api/stream-analytics/tts', async ({ query }) => ({
    ok: true,
    ...(await ask('ttsStats', windowOf(query).window)),
  }));
  route('GET /api/stream-analytics/connectors', async ({ query }) => ({
    ok: true,
    byPlatform: await ask('connectorReliability', windowOf(query).window),
  }));
}
