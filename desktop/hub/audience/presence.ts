import type { ShownMessage, Viewer } from '#shared/contract/hub.ts';
import { viewerOf } from '../../platforms/index.ts';

/** Neither TikTok nor Kick says who leaves: silence does. */
const VIEWER_TTL_MS = 3 * 60_000;

const FRAME_MS = 200;
/** A frame lists everybody, so that it grows with the crowd: this many people more wait a millisecond longer. */
const PEOPLE_PER_MS = 5;

interface Present extends Viewer {
  lastAt: number;
}

export const pictureOf = ({ avatarUrl }: ShownMessage) =>
  typeof avatarUrl === 'string' && avatarUrl ? avatarUrl : null;

/** Who was heard from lately. */
export function createPresence() {
  const people = new Map<string, Present>();

  return {
    touch(message: ShownMessage) {
      const { user } = message;
      if (!user) return;
      const [viewer, now] = [viewerOf(message), Date.now()];
      const known = people.get(viewer);
      if (!known) people.set(viewer, { user, joinedAt: now, lastAt: now, avatarUrl: pictureOf(message) });
      else {
        known.user = user;
        known.lastAt = now;
        known.avatarUrl ??= pictureOf(message);
      }
    },
    /** Whoever is called so now. */
    named: (name: string) => [...people.values()].find(({ user }) => user === name),
    /** Earliest first, the silent ones left out for good. */
    list(): Viewer[] {
      const since = Date.now() - VIEWER_TTL_MS;
      for (const [viewer, { lastAt }] of people) if (lastAt < since) people.delete(viewer);
      return [...people.values()].map(({ user, avatarUrl, joinedAt }) => ({ user, avatarUrl, joinedAt }));
    },
    /** Until the next frame with this list: five a second, fewer in a crowd of thousands. */
    frameGap: () => Math.max(FRAME_MS, people.size / PEOPLE_PER_MS),
    clear: () => people.clear(),
  };
}
