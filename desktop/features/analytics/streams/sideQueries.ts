/*
 * Answers questions about a span of time from line-by-line JSON logs in one folder: moderators'
 * actions, viewer counts, speech, and how well connections held. Each query reads its log anew
 * through rowsOf, which keeps the rows inside the span, and then filters or sums them in memory.
 * Connections need more than the span itself, since one that was open when it began was made
 * earlier.
 */
import type { ConnectorStats, TtsStats } from '#shared/contract/streamAnalytics.ts';
import { isObject } from '#shared/settings/rules.ts';
import { orElse } from '../../../lib/guard.ts';
import { readPieces } from '../../../lib/linePieces.ts';
import { entryOf } from '../../../lib/maps.ts';
import { type SideLog, type SideLogRows, sideLogPath } from './sideLogs.ts';

interface Span {
  folder: string;
  from: number;
  to: number;
}

/**
 * Splits every piece by itself, so pieces must end between lines: a line cut in two would be no
 * JSON on either side.
 */
async function rowsOf<Log extends SideLog>(log: Log, { folder, from, to }: Span) {
  const found: SideLogRows[Log][] = [];
  for await (const piece of readPieces(sideLogPath(folder, log))) {
    for (const line of piece.toString().split('\n')) {
      const row = line && orElse(null, () => JSON.parse(line));
      // Both ends belong to the span. A row without `at` gives NaN, which fails both comparisons.
      if (isObject(row) && Number(row.at) >= from && Number(row.at) <= to) found.push(row as never);
    }
  }
  return found;
}

interface ModFilter {
  /** Null for all. */
  sessionId: number | null;
  action: string;
  platform: string;
  limit: number;
}

export async function modActions(span: Span, { sessionId, action, platform, limit }: ModFilter) {
  const rows = (await rowsOf('mod-actions', span)).filter(
    row =>
      (sessionId === null || row.sessionId === sessionId) &&
      (!action || row.action === action) &&
      (!platform || row.platform === platform),
  );
  return rows.slice(0, limit);
}

export const viewerCounts = async (span: Span, platform: string) =>
  (await rowsOf('viewer-counts', span)).filter(row => !platform || row.platform === platform);

function spoken(rows: readonly SideLogRows['tts-dispatch'][]) {
  const ok = rows.filter(row => row.ok).length;
  // Failures go into the average too: 100, 200 and 600 ms with one failure give an avgMs of 300
  // and a successRate of 2/3.
  const ms = rows.reduce((sum, { durationMs }) => sum + durationMs, 0);
  return {
    count: rows.length,
    ok,
    avgMs: rows.length > 0 ? Math.round(ms / rows.length) : 0,
    successRate: rows.length > 0 ? ok / rows.length : 0,
  };
}

export async function ttsStats(span: Span): Promise<TtsStats> {
  const rows = await rowsOf('tts-dispatch', span);
  const { count, successRate, avgMs } = spoken(rows);
  const byEngine = Map.groupBy(rows, ({ engine }) => engine || 'unknown');
  return {
    count,
    successRate,
    avgMs,
    byEngine: Object.fromEntries([...byEngine].map(([engine, ofEngine]) => [engine, spoken(ofEngine)])),
  };
}

/** To be offline is no fault of the connection. */
const IS_OFFLINE = /offline|not live|isn['’]?t live|not currently live/i;

/** Nobody stays connected for so long: the app was killed, and the platform switched off since. */
const UP_MAX_MS = 24 * 3_600_000;

/** From the stream's start to its end, whenever the connections began. */
export async function connectorReliability(span: Span): Promise<Record<string, ConnectorStats>> {
  const { from, to } = span;
  const platforms = new Map<string, ConnectorStats>();
  const upSince = new Map<string, number>();
  const statsOf = (platform: string) =>
    entryOf(platforms, platform, () => ({
      connects: 0,
      disconnects: 0,
      errors: 0,
      totalUptimeMs: 0,
      longestUptimeMs: 0,
    }));
  // Cuts off what lies before the span: up since 19:00, with `from` at 20:00 and `until` at 20:30,
  // adds 30 minutes. A platform that isn't up falls back to `until` and adds nothing, not even an
  // empty entry.
  function addUptime(platform: string, until: number) {
    const since = Math.max(from, upSince.get(platform) ?? until);
    if (until <= since) return;
    const stats = statsOf(platform);
    stats.totalUptimeMs += until - since;
    stats.longestUptimeMs = Math.max(stats.longestUptimeMs, until - since);
  }

  for (const row of await rowsOf('connector-states', { ...span, from: from - UP_MAX_MS })) {
    const { at, state, error } = row;
    const platform = row.platform || 'unknown';
    const isConnected = state === 'connected';
    const wasUp = upSince.has(platform);
    // Has to come before the delete, which forgets the start. A second `connected` in a row closes
    // one stretch and opens the next.
    addUptime(platform, at);
    upSince.delete(platform);
    if (isConnected) upSince.set(platform, at);
    // Earlier rows only tell who was up when the span began.
    if (at < from) continue;
    const stats = statsOf(platform);
    if (isConnected) stats.connects++;
    // Whoever stops a connection hasn't lost it. After a crash nothing tells of the loss but the next start.
    if (wasUp && state !== 'idle') stats.disconnects++;
    if (state === 'error' && !IS_OFFLINE.test(error)) stats.errors++;
  }
  // Whoever is still up gets the time until the end of the span.
  for (const platform of upSince.keys()) addUptime(platform, to);
  return Object.fromEntries(platforms);
}
