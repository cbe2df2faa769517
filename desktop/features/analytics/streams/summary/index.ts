/*
 * Decides whether a finished stream gets a summary, gathers what it is written from and records
 * how that went. A trigger finds the session, checks the settings, then builds the payload and
 * hands it to the narratives. The stages are written into the session's `aiSummary` in the book,
 * which is the state that `resume` reads after a restart. Failures while gathering or writing come
 * back as an outcome instead of being thrown, and the streamer gets a notice with advice.
 */
import type { AiSummary, StreamSession, WindowSummary } from '#shared/contract/streamAnalytics.ts';
import { plainError } from '#shared/plainError/index.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { own } from '#shared/settings/rules.ts';
import { messageOf } from '../../../../lib/messageOf.ts';
import type { Store } from '../../../../store/index.ts';
import type { StreamNotices } from '../notices.ts';
import type { SessionBook } from '../savedStreams.ts';
import { DEFAULT_MODEL, type Narratives } from './askModel.ts';

const HOUR_MS = 3_600_000;
/**
 * Six minutes. It keeps very short streams from dividing by next to nothing: 50 views in one
 * minute count as 500 an hour, not 3000.
 */
const SHORTEST_HOURS = 0.1;

interface Deps {
  book: SessionBook;
  narratives: Pick<Narratives, 'generateNarrative'>;
  summarizeWindow: (from: number, to: number) => Promise<WindowSummary>;
  store: Pick<Store, 'settings'>;
  /** Installed copies have no language model. */
  packaged: boolean;
  notices: Pick<StreamNotices, 'summaryReady' | 'summaryFailed'>;
  t: Translate;
}

export type SummaryRefusal = 'session-not-found' | 'disabled' | 'no-api-key' | 'generate-failed';
type Outcome = { ok: true } | { ok: false; reason: SummaryRefusal; error?: string };

/** How the stream did among all whose views are known; null while its own aren't. */
export function buildServerAnalysis(session: StreamSession, sessions: readonly StreamSession[]) {
  const { finalViewCount: views, startedAt, endedAt } = session;
  // The stream itself is left out, so it is compared with the others alone. Those with unknown
  // views are dropped, not counted as 0.
  const peers = sessions.flatMap(({ id, finalViewCount }) =>
    id === session.id || finalViewCount === null ? [] : [finalViewCount],
  );
  if (views === null || peers.length === 0) return null;
  const mean = peers.reduce((sum, count) => sum + count, 0) / peers.length;
  const hours = Math.max(SHORTEST_HOURS, (endedAt - startedAt) / HOUR_MS);
  // With 100 views against peers of 300, 100 and 50, two peers have at least as many, so the rank
  // is 3 of 4. A tie ranks behind. The mean is 150, which makes the ratio 0.67.
  return {
    rank: peers.filter(count => count >= views).length + 1,
    totalCount: peers.length + 1,
    ratio: mean > 0 ? views / mean : 1,
    viewsPerHour: views / hours,
  };
}

/** The key itself was turned down. */
export const isKeyRefused = (error: unknown) =>
  own(Object(error), 'status') === 401 || /api[-_ ]?key|authentication|\b401\b/i.test(messageOf(error));

/** Has a summary written of each stream that is over, where the streamer wants that. */
export function createSummaries(deps: Deps) {
  const { book, narratives, summarizeWindow, store, packaged, notices, t } = deps;

  // Being switched off comes before a missing key, so whoever doesn't want summaries isn't asked
  // for one.
  function whyNot(): 'disabled' | 'no-api-key' | null {
    const { claudeNarrativeEnabled, claudeApiKey } = store.settings.analytics;
    if (packaged || !claudeNarrativeEnabled) return 'disabled';
    return claudeApiKey ? null : 'no-api-key';
  }

  function advice(error: unknown) {
    // Asked before the key is, because a message about credit may mention the API key as well and
    // would then get the wrong advice.
    if (/credit balance|billing|insufficient/i.test(messageOf(error))) {
      return t(
        "Your Anthropic API key has no credit left. Add credit in the Anthropic console, then press Retry on the stream's summary.",
      );
    }
    if (isKeyRefused(error)) {
      return t(
        "Your Anthropic API key didn't work. Check it in Analytics settings, then press Retry on the stream's summary.",
      );
    }
    const why = plainError(error, { platform: 'Claude' }) ?? t("The summary couldn't be written.");
    return `${why} ${t("Press Retry on the stream's summary to try again.")}`;
  }

  /** The last one that was over before this one began. */
  const before = ({ startedAt, channel }: StreamSession) =>
    book.all().findLast(one => one.endedAt > 0 && one.endedAt <= startedAt && one.channel === channel);

  // The broadcast carries no id, so the cache key is made of the window's start and end. An
  // unknown view count is left out altogether; once it is known, the hash changes and the summary
  // is written anew.
  async function payloadOf(session: StreamSession) {
    const { title, startedAt, endedAt, finalViewCount } = session;
    const prev = before(session);
    return {
      broadcast: {
        title,
        createdAt: new Date(startedAt).toISOString(),
        durationSec: Math.max(0, (endedAt - startedAt) / 1000),
        ...(finalViewCount !== null && { viewCount: finalViewCount }),
      },
      analysis: buildServerAnalysis(session, book.all()),
      chat: await summarizeWindow(startedAt, endedAt),
      prev: prev ? await summarizeWindow(prev.startedAt, prev.endedAt) : null,
      window: { from: startedAt, to: endedAt },
    };
  }

  async function write(session: StreamSession, forceRefresh: boolean): Promise<Outcome> {
    const { id } = session;
    const note = (aiSummary: AiSummary) => book.update(id, { aiSummary });
    // Noted before anything is awaited, so that a quit during the request leaves a trace for
    // `resume` to find.
    note({ state: 'pending', startedAt: Date.now() });
    try {
      // Read at the time of writing, so a key or model changed in the settings counts from the
      // next retry on.
      const { claudeApiKey: apiKey, claudeModel } = store.settings.analytics;
      const payload = await payloadOf(session);
      const { narrative, keyFacts } = await narratives.generateNarrative({
        payload,
        apiKey,
        model: claudeModel || DEFAULT_MODEL,
        forceRefresh,
      });
      note({ state: 'ready', generatedAt: Date.now(), narrative, keyFacts });
      notices.summaryReady(id, narrative);
      return { ok: true };
    } catch (error) {
      const why = messageOf(error);
      console.warn('[claude-insights] no summary:', why);
      // The book keeps the raw message, while the notice gets the advice made from it.
      note({ state: 'error', error: why, failedAt: Date.now() });
      notices.summaryFailed(id, advice(error));
      return { ok: false, reason: 'generate-failed', error: why };
    }
  }

  async function triggerAiSummary(id: number, { forceRefresh = false } = {}): Promise<Outcome> {
    const session = book.find(id);
    if (!session) return { ok: false, reason: 'session-not-found' };
    const reason = whyNot();
    if (!reason) return write(session, forceRefresh);
    // The reason is kept with the session. A missing key also brings a notice, since the streamer
    // can mend that; being disabled stays quiet.
    book.update(id, { aiSummary: { state: 'skipped', reason } });
    if (reason === 'no-api-key')
      notices.summaryFailed(id, t('Save your Anthropic API key in Analytics → Streams first.'));
    return { ok: false, reason };
  }

  return {
    whyNot,
    triggerAiSummary,
    /** What the last quit left: a summary that nobody writes any more can be retried. */
    resume() {
      for (const { id, aiSummary, vodFinalState } of book.all()) {
        // Meant for the start, before any summary is being written: one that is really in progress
        // is pending too and would be marked as failed.
        if (aiSummary.state === 'pending') {
          const error = t('Sendaro was closed while the summary was being written.');
          book.update(id, { aiSummary: { state: 'error', error, failedAt: Date.now() } });
        } else if (aiSummary.state === 'deferred' && vodFinalState !== 'pending') void triggerAiSummary(id);
      }
    },
  };
}
