/*
 * Gives the client the recorded streams, their deletion and manual start and end, plus viewer
 * cohorts and written summaries. Most handlers only turn query or body text into numbers within
 * bounds and pass them to the stream analytics. The cohort routes join two sources, the start
 * times of streams and the viewers from the metrics. The narrative route does the most: it checks
 * that a summary is possible, sums up two windows of chat, and only then asks for the text.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { isObject, itemsOf, toNumber, toText } from '#shared/settings/rules.ts';
import { getCohorts, getLapsedViewers } from '../../features/analytics/streams/cohorts.ts';
import type { StreamAnalytics } from '../../features/analytics/streams/index.ts';
import { isKeyRefused } from '../../features/analytics/streams/summary/index.ts';
import type { ViewerMetrics } from '../../features/analytics/viewers/index.ts';
import { guard } from '../../lib/guard.ts';
import { messageOf } from '../../lib/messageOf.ts';
import type { Store } from '../../store/index.ts';
import { type Route, reply } from '../router.ts';
import { limitOf, numberOr, spanOf } from './analyticsQuery.ts';

interface Deps {
  streams: StreamAnalytics;
  metrics: ViewerMetrics;
  store: Pick<Store, 'settings'>;
  t: Translate;
}

const DAY_MS = 86_400_000;
const STREAMS_MAX = 20;

/** The streams of this app: what it remembers of them, and what becomes of them. */
export function mountStreamAnalyticsRoutes(route: Route, { streams, metrics, store, t }: Deps) {
  route('GET /api/stream-analytics/sessions', async ({ query }) => {
    // Only the exact word "all" lifts the limit. Otherwise 50 is usual and 500 the most.
    const limit = query.limit === 'all' ? Number.POSITIVE_INFINITY : limitOf(query.limit, 50, 500);
    const channel = (query.channel ?? '').trim().toLowerCase();
    // The chosen method is called without its object, so neither of the two may rely on "this".
    const list = query.joined ? streams.listStreams : streams.listSessions;
    return { ok: true, sessions: await list(limit, channel), deleted: streams.deleted() };
  });
  // Before the next one, which would take "current" for an id.
  route('GET /api/stream-analytics/sessions/current', () => ({ ok: true, session: streams.getCurrent() }));
  route('GET /api/stream-analytics/sessions/:id', ({ params }) => {
    const session = streams.getSession(toNumber(params.id));
    return session ? { ok: true, session } : reply(404, { error: 'session not found' });
  });
  route('DELETE /api/stream-analytics/sessions/:id', ({ params }) => {
    const { deleted, skipped } = streams.deleteSessions([toNumber(params.id)]);
    // The order tells three cases apart: something was deleted, the id was unknown (nothing
    // deleted, nothing skipped), or the stream was skipped because it is still live.
    if (deleted > 0) return { ok: true, deleted, skipped };
    if (skipped.length === 0) return reply(404, { ok: false, error: 'session not found' });
    return reply(409, { ok: false, error: 'session is currently live; end it first', skipped });
  });
  route('POST /api/stream-analytics/sessions/bulk-delete', ({ body }) => {
    const ids = itemsOf(body.ids).map(toNumber);
    if (ids.length === 0) return reply(400, { error: 'ids[] required' });
    // Succeeds even when every id was skipped, so the caller has to read the counts that are
    // spread into the answer.
    return { ok: true, ...streams.deleteSessions(ids) };
  });
  route('POST /api/stream-analytics/sessions/start', ({ body }) => {
    const id = streams.startSession({
      channel: toText(body.channel),
      platform: toText(body.platform),
      title: toText(body.title),
      game: toText(body.game),
    });
    return { ok: true, id };
  });
  route('POST /api/stream-analytics/sessions/end', () => ({ ok: true, id: streams.endSession() }));
  route('POST /api/stream-analytics/poll-vod-settlement', async () => ({
    ok: true,
    ...(await streams.pollVodSettlement()),
  }));

  // Shared by both cohort routes, so they read the same query alike. For example, days=14 gives a
  // window of 14 × 86,400,000 = 1,209,600,000 ms. A missing or non-positive streams count becomes
  // 0, while 50 is held to 20.
  function cohortsAsked(query: { days?: string; streams?: string; asOf?: string }) {
    return {
      asOf: numberOr(query.asOf, Date.now()),
      windowMs: limitOf(query.days, 7, 60) * DAY_MS,
      streams: numberOr(query.streams, 0) > 0 ? limitOf(query.streams, 1, STREAMS_MAX) : 0,
      starts: streams.streamSpans().map(({ startedAt }) => startedAt),
      viewers: metrics.allUsers().values(),
      isViewer: metrics.people().isViewer,
    };
  }
  route('GET /api/stream-analytics/cohorts', ({ query }) => ({
    ok: true,
    ...getCohorts(cohortsAsked(query)),
    knownSince: metrics.knownSince(),
  }));
  route('GET /api/stream-analytics/lapsed', ({ query }) => ({
    ok: true,
    ...getLapsedViewers(cohortsAsked(query), limitOf(query.limit, 50, 500)),
  }));
  route('GET /api/stream-analytics/window-summary', async ({ query }) => {
    const { from, to } = spanOf(query);
    // Written as a negation so that NaN is refused too, since any comparison with it is false. An
    // empty window, with from equal to to, is refused as well.
    if (!(from > 0 && from < to)) return reply(400, { error: 'valid from/to required' });
    return { ok: true, summary: await streams.summarizeWindow(from, to) };
  });

  route('POST /api/stream-analytics/sessions/:id/regenerate-summary', async ({ params }) => {
    const id = toNumber(params.id);
    if (!Number.isFinite(id)) return reply(400, { error: 'invalid session id' });
    const outcome = await streams.triggerAiSummary(id, { forceRefresh: true });
    // A failure may carry only a reason. It is copied into error, where clients of the other
    // routes look for the message.
    return outcome.ok ? outcome : reply(400, { ...outcome, error: outcome.error ?? outcome.reason });
  });
  route('POST /api/stream-analytics/broadcast-narrative', async ({ body }) => {
    const { broadcast, analysis, forceRefresh } = body;
    if (!isObject(broadcast) || !isObject(analysis)) {
      return reply(400, { error: 'broadcast + analysis required' });
    }
    // Asked before any window is summed up, so no work is done for a narrative that can't be
    // written.
    const refused = streams.whyNoSummary();
    if (refused) {
      const error = refused === 'disabled' ? t('Claude narrative disabled') : t('Anthropic API key not set');
      return reply(503, { error, fallback: true });
    }
    // A missing, zero or unreadable bound means no summary for that window. The guard keeps a
    // failed one from sinking the whole narrative.
    const summaryOf = (from: unknown, to: unknown) =>
      toNumber(from) && toNumber(to)
        ? guard('stream-analytics', 'summing up a stream', () =>
            streams.summarizeWindow(toNumber(from), toNumber(to)),
          )
        : undefined;
    // The two windows run side by side. The defaults turn undefined into null, so both keys
    // survive when the payload is written as JSON.
    const [chat = null, prev = null] = await Promise.all([
      summaryOf(body.from, body.to),
      summaryOf(body.prevFrom, body.prevTo),
    ]);
    const { claudeApiKey: apiKey, claudeModel: model } = store.settings.analytics;
    const window = { from: toNumber(body.from) || 0, to: toNumber(body.to) || 0 };
    try {
      const payload = { broadcast, analysis, chat, prev, window };
      const question = { payload, apiKey, model, forceRefresh: Boolean(forceRefresh) };
      return { ok: true, ...(await streams.generateNarrative(question)) };
    } catch (error) {
      // A refused key gets its own status, apart from other failures. Both carry the fallback
      // flag, like the 503 above.
      return reply(isKeyRefused(error) ? 401 : 500, { error: messageOf(error), fallback: true });
    }
  });
}
