import type { ShownMessage } from '#shared/contract/hub.ts';
import { keepNewest } from '../../lib/maps.ts';
import { type PersonOf, viewerNamed, viewerOf } from '../viewer.ts';
import { loginKey } from './loginKey.ts';

const ENTRIES_MAX = 20_000;

interface Offenses {
  count: number;
  last: number;
}

/** What moderation remembers of viewers while the app runs. */
export function makeModState(now: () => number = Date.now, personOf: PersonOf = viewer => viewer) {
  /** When each permit ends, by person. */
  const permits = new Map<string, number>();
  /** By person. */
  const offenses = new Map<string, Offenses>();
  const lastMessages = new Map<string, { text: string; at: number }>();

  function keep<T>(map: Map<string, T>, key: string, value: T) {
    map.set(key, value);
    keepNewest(map, ENTRIES_MAX);
  }
  const writerOf = (message: ShownMessage) => personOf(viewerOf(message));
  /** Whoever had never written was permitted by name. */
  const permitsOf = (message: ShownMessage) => [
    writerOf(message),
    viewerNamed(message.platform, loginKey(message.userName || message.user)),
  ];
  const holdsPermit = (message: ShownMessage) =>
    permitsOf(message).some(key => (permits.get(key) ?? 0) >= now());

  return {
    /** One link past the link filter. */
    grantPermit: (viewer: string, seconds: number) => keep(permits, personOf(viewer), now() + seconds * 1000),
    /** Only looks. */
    holdsPermit,
    /** Uses the permit up. */
    takePermit(message: ShownMessage) {
      const holds = holdsPermit(message);
      for (const key of permitsOf(message)) permits.delete(key);
      return holds;
    },

    /** Answers the viewer's new count, which starts again after that long without an offense. */
    bumpOffense(message: ShownMessage, decayMinutes: number) {
      const viewer = writerOf(message);
      const { count, last } = offenses.get(viewer) ?? { count: 0, last: 0 };
      const goesOn = now() - last <= decayMinutes * 60_000;
      const next = goesOn ? count + 1 : 1;
      keep(offenses, viewer, { count: next, last: now() });
      return next;
    },
    offenseCount: (message: ShownMessage) => offenses.get(writerOf(message))?.count ?? 0,
    clearOffenses: (viewer: string) => void offenses.delete(personOf(viewer)),

    /** With how long ago it was. */
    lastMessage(message: ShownMessage) {
      const last = lastMessages.get(viewerOf(message));
      return last && { text: last.text, ageMs: now() - last.at };
    },
    setLastMessage: (message: ShownMessage, text: string) =>
      keep(lastMessages, viewerOf(message), { text, at: now() }),
  };
}
export type ModState = ReturnType<typeof makeModState>;
