import { existsSync } from 'node:fs';
import { copyFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { MetricsEventRow, RebuildResult } from '#shared/contract/viewerMetrics.ts';
import { guard } from '../../../lib/guard.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { oneAfterAnother } from '../../../lib/oneAfterAnother.ts';
import { createEventLog } from './eventLog.ts';
import { createRecords, type Records } from './everybody.ts';
import { completeOlder, countLogs, mergeDuplicates } from './recount.ts';
import { rowOf, senderOf, userKey } from './row.ts';
import { createRowClock } from './rowClock.ts';
import { createSavedTotals } from './savedTotals.ts';
import { SNAPSHOT_VERSION } from './snapshot.ts';
import { isNobody, knowPeople, type PeopleNames } from './whoIsNoViewer.ts';

const SAVE_MS = 30_000;
/** A hundred thousand viewers are sixty megabytes, and the logs hold every row anyway. */
const SAVE_MS_A_VIEWER = 3;

interface Deps {
  keeper: Keeper;
  /** Asked at each look: a sign-in changes them. */
  names: () => PeopleNames;
  /** The one channel whose rows count, in lower case; empty when all do. */
  channel: () => string;
  /** A viewer who was kept by name is found under their id from now on. */
  onJoined: (from: string, into: string) => void;
}

const coinsOf = ({ viewers }: Records) => {
  let coins = 0;
  for (const { coinsTotal } of viewers.values()) coins += coinsTotal;
  return coins;
};

/** Remembers who wrote, gave and came back. The monthly logs are the truth, from which all can be counted anew. */
export function createViewerMetrics({ keeper, names, channel, onJoined }: Deps) {
  const folder = join(keeper.folder(), 'metrics');
  const log = createEventLog(keeper, folder);
  const ending = new AbortController();
  const people = () => knowPeople(names());
  const saved = createSavedTotals(
    keeper,
    folder,
    function* () {
      const at = endMoment();
      yield* records.blocks(at);
      flushedAt = at;
    },
    () => Math.max(SAVE_MS, records.viewers.size * SAVE_MS_A_VIEWER),
  );
  const emptyRecords = () => createRecords({ people: people(), channel: channel(), onJoined });

  let records = emptyRecords();
  const last = saved.load(records, people());
  let { flushedAt } = last;
  /** Counted from the logs, until it takes the other one's place. */
  let next: Records | null = null;
  /** False until every row since the last save is counted. */
  let complete = false;
  const { now, endMoment } = createRowClock(flushedAt);
  let rebuilt: RebuildResult | null = null;
  let recounting: Promise<void> | undefined;

  /** Counts what came after the last save, which may have been long ago. */
  async function catchUp() {
    const to = endMoment();
    const { signal } = ending;
    const scanned = await countLogs(records, { folder, from: flushedAt + 1, to, signal });
    const { version } = last;
    const isOld = version < SNAPSHOT_VERSION && flushedAt > 0;
    const { isNamedLikeTest } = people();
    if (isOld) await completeOlder(records, { version, isNamedLikeTest }, { folder, to: flushedAt, signal });
    if (!scanned || signal.aborted) return;
    if (scanned.scannedEvents > 0) {
      console.log(`[metrics] replayed ${scanned.scannedEvents} events since last flush`);
    }
    await mergeDuplicates(records);
    complete = true;
    // Nobody may write this evening, and the next start would count it all again.
    if (isOld || scanned.scannedEvents > 0) saved.changed();
    const since = flushedAt ? new Date(flushedAt).toISOString() : 'never';
    console.log(`[metrics] initialized (${records.viewers.size} users loaded, last flushed @ ${since})`);
  }

  const countAnew = oneAfterAnother(async () => {
    const startedAt = performance.now();
    const fresh = emptyRecords();
    next = fresh;
    const to = endMoment();
    try {
      saved.loadBeforeLogs(fresh, people());
      await log.written();
      const scanned = await countLogs(fresh, { folder, to, signal: ending.signal });
      if (!scanned) return;
      await mergeDuplicates(fresh);
      const [before, after] = [coinsOf(records), coinsOf(fresh)];
      records = fresh;
      complete = true;
      rebuilt = {
        ...scanned,
        userCount: fresh.viewers.size,
        coinsTotalBefore: before,
        coinsTotalAfter: after,
        coinsTotalRecovered: after - before,
        durationMs: Math.round(performance.now() - startedAt),
      };
      console.log('[metrics] rebuild complete:', JSON.stringify(rebuilt));
    } finally {
      next = null;
    }
    await saved.saveNow();
  });

  const isOtherChannel = last.channel !== null && last.channel !== records.channel;
  const ready = guard('metrics', 'reading the logs', () => (isOtherChannel ? countAnew() : catchUp()));

  const summary = () => ({
    userCount: records.viewers.size,
    flushedAt,
    logPath: log.path(),
    aggregatePath: saved.path,
  });

  return {
    folder,
    names,
    people,
    /** Nothing that is logged has a later time. */
    rowTime: now,
    /** Ends once everybody is known. */
    ready,
    /** Ends once all rows are on disk. */
    written: log.written,
    getDefaultChannel: channel,
    allUsers: () => records.viewers,
    /** When anybody was first seen, there or anywhere; 0 while nobody was. */
    knownSince(there?: string) {
      let since = Number.POSITIVE_INFINITY;
      for (const { firstSeen, platform } of records.viewers.values())
        if (firstSeen > 0 && firstSeen < since && platform === (there ?? platform)) since = firstSeen;
      return Number.isFinite(since) ? since : 0;
    },
    /**
     * Who wrote for the first time ever then, by the keys under which streams count people: rows from before their id was
     * known bear a name.
     */
    newcomersOf(from: number, to: number) {
      const { isViewer } = people();
      const found = new Map<string, { platform: string; user: string; userId: string }>();
      for (const viewer of records.viewers.values()) {
        const { platform, user, userId, firstChat } = viewer;
        if (firstChat < from || firstChat > to || !firstChat || !isViewer(viewer)) continue;
        const person = { platform, user, userId };
        for (const name of [user, ...viewer.nameAliases]) {
          const key = userKey(platform, name, '');
          if (userId && !found.has(key)) found.set(key, person);
        }
        found.set(userKey(platform, user, userId).toLowerCase(), person);
      }
      return found;
    },
    /** Whether this row is the first that its viewer ever wrote, as far as the app knows by now. */
    isFirstChat: ({ k, p, u, at }: MetricsEventRow) =>
      (records.viewers.get(k) ?? records.find(p, u))?.firstChat === at,
    getUser: (platform: string, userOrId: string) => records.find(platform, userOrId),
    /** Of a name that several have, nobody knows whose it is: it stays without an id, and an id without it. */
    identify(platform: string, userOrId: string) {
      const found = records.find(platform, userOrId);
      if (!found?.userId) return { id: userOrId, name: '' };
      const name = found.user.toLowerCase();
      for (const other of records.viewers.values()) {
        const isOther = other !== found && other.platform === platform;
        if (isOther && other.user.toLowerCase() === name) return { id: userOrId, name: '' };
      }
      return { id: found.userId, name };
    },

    /** Nobody is new while the app may not know everybody yet, nor whom old logs know by the name alone. */
    isNewcomer: (platform: string, userOrId: string, name = '') =>
      complete && !records.find(platform, userOrId)?.chats && !records.namedOnly(platform, name)?.chats,

    /** What stays of a message. Who is known by name is found under their id. */
    toRow(message: ShownMessage) {
      const { user, id } = senderOf(message);
      const known = id || (isNobody(user) ? '' : records.lookupIdByName(message.platform, user));
      const [at, order] = [Date.now(), now()];
      const row = rowOf(message, at, known);
      if (order > at) row.order = order;
      if (message.firstTimeChatter === false) row.known = true;
      return row;
    },
    record(row: MetricsEventRow) {
      if (!row.u && !row.id) return;
      log.append(row);
      for (const table of next ? [records, next] : [records]) {
        if (table.counts(row)) table.applyEvent(row);
      }
      if (complete) saved.changed();
    },

    summary,
    async flush() {
      await log.written();
      if (complete) await saved.saveNow();
      return summary();
    },
    async mergeDuplicates() {
      const merged = await mergeDuplicates(records);
      if (merged.merged > 0) saved.changed();
      return merged;
    },
    /** From the logs. Chat goes on, and the old numbers stay until the new ones are whole. */
    async rebuild() {
      await ready;
      if (existsSync(saved.path)) {
        const copy = `${saved.path}.bak.${Date.now()}`;
        await guard('metrics', 'rebuild backup', () => copyFile(saved.path, copy));
      }
      await countAnew();
      return rebuilt;
    },
    /** Another channel counts anew. */
    settingsSaved() {
      if (channel() === (next ?? records).channel) return;
      recounting = guard('metrics', 'counting another channel', countAnew);
    },
    async stop() {
      ending.abort();
      await Promise.all([ready, recounting]);
    },
  };
}
export type ViewerMetrics = ReturnType<typeof createViewerMetrics>;
