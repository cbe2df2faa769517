/*
 * Connects the uploads to the account with what they send: records of past streams and backups of
 * the settings. Records are read through small functions over analytics and the relay, so nothing
 * is gathered until an upload asks. Keys that an account refused are kept in a file per agreement
 * with that account. A filed stream prompts the next run through `uploads.soon`.
 */
import { createAgreement } from '../../features/account/shares/agreement.ts';
import { createBackups } from '../../features/account/uploads/backups.ts';
import { createUploads, type StreamRecords } from '../../features/account/uploads/runs.ts';
import { createBackupWriter } from '../../store/index.ts';
import { mountAccountBackupRoutes } from '../routes/accountBackups.ts';
import type { wireAnalytics } from './analytics.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireRelay } from './relay.ts';
import type { wireViewers } from './viewers.ts';

interface Others {
  viewers: ReturnType<typeof wireViewers>;
  analytics: ReturnType<typeof wireAnalytics>;
  relay: ReturnType<typeof wireRelay>;
}

/**
 * Fits analytics and the relay to the shape that uploads read. Queries go through `ask`, with a
 * stream's start and end first turned into a window by `streams.windowOf`.
 */
function recordsOf({ analytics, relay: { relay } }: Others): StreamRecords {
  const { streams, videos, ask } = analytics;
  return {
    sessions: streams.listSessions,
    chatOf: async ({ startedAt, endedAt }, limit) =>
      ask('transcript', streams.windowOf(startedAt, endedAt), { platform: '', limit }),
    async topChatters({ startedAt, endedAt }, limit) {
      // Bans within the same stream are looked up first, since the query takes them as an
      // argument.
      const banned = streams.bannedWithin(startedAt, endedAt);
      const { rows } = await ask('uniqueChatters', streams.windowOf(startedAt, endedAt), limit, banned);
      // Filters what the query gave back, so the list can end up shorter than the query's: of 10
      // rows with 2 marked `isNoViewer`, 8 remain.
      return rows.filter(({ isNoViewer }) => !isNoViewer);
    },
    viewerCounts: async (from, to) => ask('viewerCounts', streams.windowOf(from, to), ''),
    reports: () => relay.completeReports(),
    videos: () => videos.saved(),
    pictureOf: videos.thumb,
  };
}

/** More than the account ever lacks at once. */
const REFUSED_MAX = 2000;

/** What the account keeps for the time when this PC is off: past streams, and the settings for a new PC. */
export function wireUploads({ cloud, keeper, store, build, t }: Ground, others: Others) {
  const writeBackup = createBackupWriter();
  const version = build.version();
  const backups = createBackups({
    cloud,
    version,
    // Settings, connections and notes are read at each call, so a backup holds their state at that
    // moment. Secrets are left out and the list of videos is empty; without a picture store,
    // `pictures` is null.
    write: () =>
      writeBackup({
        settings: store.settings,
        pictures: store.pictures?.dir ?? null,
        videos: [],
        connections: store.connections,
        version,
        includeSecrets: false,
        viewerNotes: others.viewers.notes.exportAll(),
      }),
    t,
  });
  /** What one account refused, another may take. */
  const agreement = createAgreement<{ refused: readonly string[] }>({
    keeper,
    name: 'refused-uploads.json',
    area: 'cloud-sync',
    start: () => ({ refused: [] }),
    account: cloud.account,
  });
  const refused = {
    has: (key: string) => agreement.now().refused.includes(key),
    // Keeps the newest keys: with 2000 stored, one more makes 2001 and `slice` drops the oldest.
    // It appends without looking for duplicates, so a key added twice takes two places.
    add: (key: string) =>
      agreement.change({ refused: [...agreement.now().refused, key].slice(-REFUSED_MAX) }),
  };
  const uploads = createUploads({ cloud, records: recordsOf(others), backups, refused });

  const wired: Wired = {
    on: { streamFiled: () => void uploads.soon() },
    routes: ({ route }) => mountAccountBackupRoutes(route, { cloud, backups }),
    stop: uploads.stop,
  };
  return { ...wired, uploads };
}
