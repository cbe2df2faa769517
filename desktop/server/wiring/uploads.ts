import { createBackups } from '../../features/account/uploads/backups.ts';
import { createUploads, type StreamRecords } from '../../features/account/uploads/runs.ts';
import { createBackupWriter } from '../../store/index.ts';
import { mountAccountBackupRoutes } from '../routes/accountBackups.ts';
import type { wireAnalytics } from './analytics.ts';
import type { Ground, Wired } from './ground.ts';

type Analytics = ReturnType<typeof wireAnalytics>;

function recordsOf({ streams, metrics, videos, ask }: Analytics): StreamRecords {
  const windowOf = (from: number, to: number) => ({
    folder: metrics.folder,
    ...{ from, to },
    channel: metrics.getDefaultChannel(),
  });
  return {
    sessions: streams.listSessions,
    chatOf: async ({ startedAt, endedAt }, limit) =>
      ask('transcript', windowOf(startedAt, endedAt), { platform: '', limit }),
    topChatters: async ({ startedAt, endedAt }, limit) =>
      (await ask('uniqueChatters', windowOf(startedAt, endedAt), limit, metrics.names())).rows,
    viewerCounts: async (from, to) => ask('viewerCounts', windowOf(from, to), ''),
    videos: () => videos.saved(),
    pictureOf: videos.thumb,
  };
}

/** What the account keeps for the time when this PC is off: past streams, and the settings for a new PC. */
export function wireUploads({ cloud, store, build, t }: Ground, analytics: Analytics) {
  const writeBackup = createBackupWriter();
  const version = build.version();
  const backups = createBackups({
    cloud,
    version,
    write: () =>
      writeBackup({
        settings: store.settings,
        pictures: store.pictures?.dir ?? null,
        videos: [],
        connections: store.connections,
        version,
        includeSecrets: false,
        viewerNotes: analytics.notes.exportAll(),
      }),
    t,
  });
  const uploads = createUploads({ cloud, records: recordsOf(analytics), backups });

  const wired: Wired = {
    on: { streamFiled: () => void uploads.soon() },
    routes: ({ route }) => mountAccountBackupRoutes(route, { cloud, backups }),
    stop: uploads.stop,
  };
  return { ...wired, uploads };
}
