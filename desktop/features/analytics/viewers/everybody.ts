import type { MetricsEventRow, ViewerStats } from '#shared/contract/viewerMetrics.ts';
import { toText } from '#shared/settings/rules.ts';
import { userKey } from './row.ts';
import { type Snapshot, takeSnapshot } from './snapshot.ts';
import { applyToViewer, mkUser, sumIntoUser } from './viewerStats.ts';
import { isNobody, type People } from './whoIsNoViewer.ts';

interface Deps {
  people: Pick<People, 'isSimulatorRow'>;
  /** The one channel whose rows count; empty when all do. */
  channel: string;
  /** A viewer who was kept by name is found under their id from now on. */
  onJoined: (from: string, into: string) => void;
}

/** Everybody by their key, in the order in which they were first seen. */
export function createRecords({ people, channel, onJoined }: Deps) {
  const viewers = new Map<string, ViewerStats>();
  /** Who carries a name now, or did: the platform and the name in lower case, to the id. */
  const nameToId = new Map<string, string>();
  let saving: Snapshot | null = null;

  const nameKey = (platform: string, name: string) => `${platform}:${name.toLowerCase()}`;
  const lookupIdByName = (platform: string, name: string) => nameToId.get(nameKey(platform, name)) ?? '';
  function rememberNameId(platform: string, name: string, id: string) {
    if (name && id) nameToId.set(nameKey(platform, name), id);
  }

  /** Whom older logs know by that name alone. */
  function namedOnly(platform: string, name: string) {
    const viewer = viewers.get(userKey(platform, name, ''));
    return viewer?.userId ? undefined : viewer;
  }
  function join(from: string, into: string) {
    for (const key of [from, into]) saving?.beforeChange(key);
    sumIntoUser(viewers.get(into)!, viewers.get(from)!);
    viewers.delete(from);
    onJoined(from, into);
  }

  return {
    viewers,
    channel,
    lookupIdByName,
    namedOnly,
    join,

    /** A saved viewer. */
    put(key: string, viewer: ViewerStats) {
      viewers.set(key, viewer);
      for (const name of [viewer.user, ...viewer.nameAliases]) {
        rememberNameId(viewer.platform, name, viewer.userId);
      }
    },

    /** False when it counts for no viewer. */
    counts(row: MetricsEventRow) {
      const isElsewhere = channel && row.s && row.s !== channel;
      return !isElsewhere && !isNobody(row.u, toText(row.id)) && !people.isSimulatorRow(row);
    },
    applyEvent(row: MetricsEventRow) {
      const { k, p, u, id } = row;
      saving?.beforeChange(k);
      let viewer = viewers.get(k);
      if (!viewer) {
        viewer = mkUser(p, u, toText(id));
        viewers.set(k, viewer);
        if (viewer.userId && namedOnly(p, u)) join(userKey(p, u, ''), k);
      }
      applyToViewer(viewer, row, row.s ?? channel);
      rememberNameId(p, u, viewer.userId);
    },

    /** The content of the file, while counting goes on. */
    *blocks(flushedAt: number) {
      const snapshot = takeSnapshot(viewers, { flushedAt, channel });
      saving = snapshot;
      try {
        yield* snapshot.blocks();
      } finally {
        if (saving === snapshot) saving = null;
      }
    },

    /** By id, or by the name that somebody carries now. */
    find(platform: string, userOrId: string): ViewerStats | null {
      const name = userOrId.toLowerCase();
      const known = viewers.get(`${platform}:${userOrId}`) ?? viewers.get(`${platform}:${name}`);
      if (known) return known;
      const named = viewers.get(`${platform}:${lookupIdByName(platform, name)}`);
      return named?.user.toLowerCase() === name ? named : null;
    },

    /** Where a viewer belongs whose id became known only after they were kept by name; empty for all others. */
    duplicateOf(key: string) {
      const viewer = viewers.get(key);
      if (!viewer || viewer.userId) return '';
      const id = lookupIdByName(viewer.platform, viewer.user);
      const target = userKey(viewer.platform, viewer.user, id);
      return id && target !== key && viewers.has(target) ? target : '';
    },
  };
}
export type Records = ReturnType<typeof createRecords>;
