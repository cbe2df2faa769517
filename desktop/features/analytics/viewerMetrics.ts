import { join } from 'node:path';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { group, isObject, membersOf, own, toText, whole } from '#shared/settings/rules.ts';
import type { HubFeatures } from '../../hub/index.ts';
import { readJson } from '../../lib/files.ts';
import { entryOf, keepNewest } from '../../lib/maps.ts';
import { createSavedFile } from '../../lib/savedFile.ts';

/** A crash costs no more than a second welcome. */
const SAVE_DELAY_MS = 10 * 60_000;
/** Those who came last. More would make each save a pause that viewers notice. */
const VIEWERS_MAX = 20_000;

const count = whole(0, Number.MAX_SAFE_INTEGER, 0);
/** One viewer of one platform, over all streams. */
const readViewer = group({
  platform: toText,
  user: toText,
  userId: toText,
  firstSeen: count,
  lastSeen: count,
  chats: count,
  gifts: count,
  coinsTotal: count,
});
type Viewer = ReturnType<typeof readViewer>;

/** TikTok and YouTube say only the name of who writes. */
const keyOf = (platform: string, idOrName: string) => `${platform}:${idOrName.trim().toLowerCase()}`;

const coinsOf = ({ coins, diamondCount, repeatCount }: ShownMessage) =>
  count(coins) || count(diamondCount) * Math.max(1, count(repeatCount));

/** Remembers who has written in chat before, and what they gave. */
export function createViewerMetrics(userDataDir: string) {
  const path = join(userDataDir, 'metrics', 'aggregate.json');
  const saved = membersOf(own(readJson(path, 'metrics'), 'users'));
  const viewers = new Map<string, Viewer>(
    Object.entries(saved).flatMap(([key, viewer]) => (isObject(viewer) ? [[key, readViewer(viewer)]] : [])),
  );
  const file = createSavedFile({
    path,
    area: 'metrics',
    delayMs: SAVE_DELAY_MS,
    content: () => ({
      flushedAt: Date.now(),
      userCount: viewers.size,
      users: Object.fromEntries(viewers),
    }),
  });

  return {
    record(message: ShownMessage) {
      const { platform, kind, type } = message;
      const isChat = kind !== 'event';
      const [user, userId] = [toText(message.user), toText(message.userId)];
      if (!(user || userId) || !(isChat || type === 'gift')) return;
      const key = keyOf(platform, userId || user);
      const now = Date.now();
      const viewer = entryOf(viewers, key, () => readViewer({ platform, userId, firstSeen: now }));
      // Last in the map, since they came last.
      viewers.delete(key);
      viewers.set(key, viewer);
      keepNewest(viewers, VIEWERS_MAX);
      viewer.user = user || viewer.user;
      viewer.lastSeen = now;
      if (isChat) viewer.chats++;
      else {
        viewer.gifts++;
        viewer.coinsTotal += coinsOf(message);
      }
      file.changed();
    },
    getUser: (platform: string, idOrName: string) => viewers.get(keyOf(platform, idOrName)) ?? null,
    getDefaultChannel: () => '',
    /** Ends with the last write. */
    stop: file.flush,
  } satisfies HubFeatures['viewerMetrics'] & Record<string, unknown>;
}
