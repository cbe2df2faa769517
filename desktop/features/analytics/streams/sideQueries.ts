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

async function rowsOf<Log extends SideLog>(log: Log, { folder, from, to }: Span) {
  const found: SideLogRows[Log][] = [];
  for await (const piece of readPieces(sideLogPath(folder, log))) {
    for (const line of piece.toString().split('\n')) {
      const row = line && orElse(null, () => JSON.parse(line));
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

export async function connectorReliability(span: Span): Promise<Record<string, ConnectorStats>> {
  const platforms = new Map<string, ConnectorStats & { upSince: number }>();
  const addUptime = (stats: ConnectorStats, ms: number) => {
    stats.totalUptimeMs += ms;
    stats.longestUptimeMs = Math.max(stats.longestUptimeMs, ms);
  };
  for (const { at, platform, state, error, uptimeMs = 0 } of await rowsOf('connector-states', span)) {
    const stats = entryOf(platforms, platform || 'unknown', () => ({
      connects: 0,
      disconnects: 0,
      errors: 0,
      totalUptimeMs: 0,
      longestUptimeMs: 0,
      upSince: 0,
    }));
    const isConnected = state === 'connected';
    stats.upSince = isConnected ? at : 0;
    if (isConnected) stats.connects++;
    // Whoever stops a connection hasn't lost it.
    else if (uptimeMs > 0 && state !== 'idle') stats.disconnects++;
    if (state === 'error' && !IS_OFFLINE.test(error)) stats.errors++;
    addUptime(stats, uptimeMs);
  }
  return Object.fromEntries(
    [...platforms].map(([platform, { upSince, ...stats }]) => {
      if (upSince) addUptime(stats, span.to - upSince);
      return [platform, stats];
    }),
  );
}
