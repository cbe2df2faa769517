/*
 * Registers the HTTP routes that let someone look inside a running app, and the one through which
 * pages report their crashes. Each feature hands in its memory as an optional entry of `sources`,
 * so a handler asks for it when a request comes and falls back to an empty or default answer when
 * the feature is absent. Filtering and summing up are mostly left to debugReports. A guard on
 * `/api/debug` closes that path in a packaged build, while the TikTok catalog and the crash report
 * lie outside it and keep answering.
 */
import type { Express } from 'express';
import type { DebugRoutes } from '#shared/contract/debug.ts';
import type { ViewerStats } from '#shared/contract/viewerMetrics.ts';
import { isObject, type Members, toText } from '#shared/settings/rules.ts';
import type { Hub } from '../../hub/index.ts';
import type { Store } from '../../store/index.ts';
import { type Route, reply } from '../router.ts';
import {
  type DecodedTypes,
  decodedTypes,
  gifterDecisions,
  lastChats,
  musicAudit,
  signInSummary,
} from './debugReports.ts';

/** A part of a screen that broke, or an error that nothing caught; other kinds are notes of the pages' own. */
const WORTH_TELLING = ['reactErrorBoundary', 'areaCrash', 'windowError'];

interface ViewerMetrics {
  getUser(platform: string, viewer: string): ViewerStats | null;
  getDefaultChannel(): string;
  mergeDuplicates(): Promise<{ merged: number; usersBefore: number; usersAfter: number }>;
}
interface Tiktok extends DecodedTypes {
  getBadgeSnapshots?(): unknown[];
  getChatStats?(): object;
  catalogStatus?(): DebugRoutes['GET /api/tiktok/catalog']['answer'];
  /** By name, else by id. */
  lookupGift?(nameOrId: unknown): {
    giftId: number;
    giftName: string;
    diamondCount: number;
    giftImageUrl: string | null;
  } | null;
}

/** What the features remember for a look inside. One that isn't there has nothing to show. */
export interface DebugSources {
  tiktok?: Tiktok;
  viewerMetrics?: ViewerMetrics;
  musicAudit?: () => Members[];
  historicalGifters?: () => Members[];
  speechEngine?: () => object;
}

interface Deps {
  app: Pick<Express, 'use'>;
  packaged: boolean;
  store: Store;
  hub: Pick<Hub, 'chatRing'>;
  crashLogger: {
    record(channel: string, payload: Members): void;
    dir(): string | null;
    pathFor(channel: string): string | null;
  };
  /** Sends a summary of the crash to the app's maker, when that is wanted. */
  tellOwner: (crash: Members) => unknown;
  sources: DebugSources;
}

export function mountDebugRoutes(route: Route, deps: Deps) {
  const { app, packaged, store, hub, crashLogger, tellOwner, sources } = deps;
  // An empty object stands in for a missing TikTok feature, so the handlers below need only ask
  // whether a method is there.
  const { tiktok = {} as Tiktok, viewerMetrics } = sources;

  // Express runs handlers in the order they were added, so the guard goes in before the routes. In
  // a packaged build it ends the request itself, and `next` is not called.
  app.use('/api/debug', (_req, res, next) => {
    if (packaged) res.status(404).json({ error: 'not found' });
    else next();
  });

  route('GET /api/debug/music-audit', ({ query }) => musicAudit(sources.musicAudit?.() ?? [], query));
  route('GET /api/debug/historical-gifter-log', ({ query }) =>
    gifterDecisions(sources.historicalGifters?.() ?? [], query),
  );
  route('GET /api/debug/tts-engine', () => sources.speechEngine?.() ?? { state: 'ok' });
  route('GET /api/debug/last-chats', ({ query }) => lastChats(hub.chatRing(), query));

  // With no metrics there is nothing to merge, which is a 404 here; the lookup below answers
  // `found: false` in the same case.
  route('POST /api/debug/user-metrics-merge', async () =>
    viewerMetrics
      ? { ok: true, ...(await viewerMetrics.mergeDuplicates()) }
      : reply(404, { error: 'no viewer metrics are kept' }),
  );
  route('GET /api/debug/user-metrics', ({ query }) => {
    // `||` makes an empty `platform=` fall back to tiktok as well. Only the platform is put in
    // lower case; the name just loses its outer spaces.
    const platform = (query.platform || 'tiktok').toLowerCase();
    const user = query.user?.trim() ?? '';
    if (!user) return reply(400, { error: 'user query param required' });
    const found = viewerMetrics?.getUser(platform, user) ?? null;
    const defaultChannel = viewerMetrics?.getDefaultChannel() ?? '';
    // A viewer who isn't known is an answer, not an error. It repeats what was looked up:
    // `?user=%20Ann%20` gives `found: false` and `queried` with tiktok and "Ann".
    const answer = { ok: true, found: found !== null, queried: { platform, user }, defaultChannel };
    if (!found) return answer;
    const { firstSeen, lastSeen, userId, gifts, coinsTotal, chats } = found;
    const { coinsByChannel, chatsByChannel, giftsByChannel } = found;
    const seen = { platform: found.platform, user: found.user, userId: userId || null, firstSeen, lastSeen };
    const sums = { gifts, coinsTotal, coinsByChannel, chats, chatsByChannel, giftsByChannel };
    return { ...answer, match: { ...seen, ...sums } };
  });

  // Client ids and the client secret are told only as set or not set. `eventsEnabled` counts as on
  // unless it is exactly false, so a store without the field reads as true.
  route('GET /api/debug/auth-state', () => {
    const { twitchAuth, twitchBotAuth, spotifyAuth, youtubeAuth } = store;
    return {
      ok: true,
      twitchAuth: { ...signInSummary(twitchAuth), clientIdSet: Boolean(twitchAuth.clientId) },
      twitchBotAuth: signInSummary(twitchBotAuth),
      spotifyAuth: { ...signInSummary(spotifyAuth), clientIdSet: Boolean(spotifyAuth.clientId) },
      youtubeAuth: {
        ...signInSummary(youtubeAuth),
        clientIdSet: Boolean(youtubeAuth.clientId),
        clientSecretSet: Boolean(youtubeAuth.clientSecret),
        eventsEnabled: youtubeAuth.eventsEnabled !== false,
      },
    };
  });

  route('GET /api/debug/tiktok-last-badges', () => ({ snapshots: tiktok.getBadgeSnapshots?.() ?? [] }));
  route(
    'GET /api/debug/tiktok-stats',
    () => tiktok.getChatStats?.() ?? { error: 'getChatStats not available' },
  );
  route('GET /api/debug/tiktok-decoded-types', ({ query }) => decodedTypes(query, tiktok, crashLogger));
  route('GET /api/tiktok/catalog', () => tiktok.catalogStatus?.() ?? { connected: false, count: 0 });

  route('GET /api/debug/logs', () => ({
    dir: crashLogger.dir(),
    crashLog: crashLogger.pathFor('crash'),
    consoleLog: crashLogger.pathFor('console'),
    breadcrumbLog: crashLogger.pathFor('breadcrumb'),
    perfLog: crashLogger.pathFor('perf'),
    tiktokExtractLog: crashLogger.pathFor('tiktok-extract'),
  }));

  // The page gets its 204 even if recording throws, since the reply stands after the try.
  // Recording comes first, so when it throws, `tellOwner` isn't called either.
  route('POST /api/log/crash', ({ body, res }) => {
    // Bounds what one report can add to the log: a stack of 9000 characters keeps its first 8000,
    // and an empty text becomes null.
    const cut = (value: unknown, max: number) => toText(value).slice(0, max) || null;
    try {
      const kind = toText(body.kind) || 'rendererError';
      crashLogger.record('crash', {
        kind,
        source: toText(body.source) || 'renderer',
        url: cut(body.url, 1000),
        message: cut(body.message, 4000),
        stack: cut(body.stack, 8000),
        componentStack: cut(body.componentStack, 8000),
        userAgent: cut(body.userAgent, 500),
        ...(isObject(body.extra) && { extra: body.extra }),
      });
      // A report without a kind became `rendererError` above, which isn't in the list, so it is
      // recorded and goes no further.
      if (WORTH_TELLING.includes(kind)) tellOwner(body);
    } catch (error) {
      // The page is in trouble already.
      console.warn('[crash] a report of a page was lost:', (error as Error).message);
    }
    res.status(204).end();
    return undefined;
  });
}
