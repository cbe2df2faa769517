import type { ShownMessage } from '#shared/contract/hub.ts';
import { keepNewest } from '../../lib/maps.ts';
import { loginKey } from './loginKey.ts';

const ENTRIES_MAX = 20_000;

interface Offenses {
  count: number;
  last: number;
}

/** Viewers of the same name on two platforms are two people. */
const viewerOf = ({ platform, userName, user }: ShownMessage) => `${platform}:${loginKey(userName || user)}`;

/** What moderation remembers of viewers while the app runs. */
export function makeModState(now: () => number = Date.now) {
  /** When each permit ends, by login: a moderator names nobody's platform. */
  const permits = new Map<string, number>();
  const offenses = new Map<string, Offenses>();
  const lastMessages = new Map<string, string>();

  function keep<T>(map: Map<string, T>, key: string, value: T) {
    map.set(key, value);
    keepNewest(map, ENTRIES_MAX);
  }
  const permitOf = (message: ShownMessage) => loginKey(message.userName || message.user);
  const holdsPermit = (message: ShownMessage) => (permits.get(permitOf(message)) ?? 0) >= now();

  return {
    /** One link past the link filter. */
    grantPermit: (login: string, seconds: number) => keep(permits, loginKey(login), now() + seconds * 1000),
    /** Only looks. */
    holdsPermit,
    /** Uses the permit up. */
    takePermit(message: ShownMessage) {
      const holds = holdsPermit(message);
      permits.delete(permitOf(message));
      return holds;
    },

    /** Answers the viewer's new count, which starts again after that long without an offense. */
    bumpOffense(message: ShownMessage, decayMinutes: number) {
      const viewer = viewerOf(message);
      const { count, last } = offenses.get(viewer) ?? { count: 0, last: 0 };
      const goesOn = now() - last <= decayMinutes * 60_000;
      const next = goesOn ? count + 1 : 1;
      keep(offenses, viewer, { count: next, last: now() });
      return next;
    },
    offenseCount: (message: ShownMessage) => offenses.get(viewerOf(message))?.count ?? 0,
    /** On every platform; without a login everybody's. */
    clearOffenses(login?: string) {
      const ending = login === undefined ? '' : `:${loginKey(login)}`;
      for (const viewer of offenses.keys()) if (viewer.endsWith(ending)) offenses.delete(viewer);
    },

    lastMessage: (message: ShownMessage) => lastMessages.get(viewerOf(message)),
    setLastMessage: (message: ShownMessage, text: string) => keep(lastMessages, viewerOf(message), text),
  };
}
export type ModState = ReturnType<typeof makeModState>;
