import { join } from 'node:path';
import type { DeletedStream, SessionCounts, StreamSession } from '#shared/contract/streamAnalytics.ts';
import { isObject, itemsOf, own, toNumber } from '#shared/settings/rules.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { createTally } from './streamCounts.ts';

/** What is known of a stream beside what happened on it. */
export type About = Omit<StreamSession, keyof SessionCounts>;

export const newAbout = (about: Partial<About> & Pick<About, 'id' | 'startedAt'>): About => ({
  endedAt: 0,
  channel: '',
  platform: '',
  title: '',
  game: '',
  modActions: { delete: 0, timeout: 0, ban: 0, unban: 0, other: 0 },
  vodFinalState: 'pending',
  vodId: null,
  lastVodPollAt: 0,
  lastSeenViewCount: null,
  stableSinceAt: 0,
  finalViewCount: null,
  aiSummary: { state: 'deferred' },
  ...about,
});

/** Only Twitch tells later how many watched. */
export const vodStateOf = ({ platform }: About) => (platform === 'twitch' ? 'pending' : 'no_vod');

/** Older versions kept less of a stream. */
export const readSession = (saved: Partial<StreamSession>): StreamSession => ({
  ...newAbout({ id: 0, startedAt: 0 }),
  ...createTally().result(),
  ...saved,
});

const SESSIONS_MAX = 1000;

/** Every stream that is over, the oldest first. */
export function createSessionBook(keeper: Keeper, folder: string) {
  const file = keeper.file({
    name: join(folder, 'sessions.json'),
    area: 'stream-analytics',
    subject: 'streams',
    holds: 'object',
    content: () => ({ nextId, sessions, deleted, olderThan }),
  });
  const saved = file.load();
  let sessions: readonly StreamSession[] = itemsOf(own(saved, 'sessions'))
    .filter(one => isObject(one) && toNumber(one.id) > 0)
    .map(one => readSession(one as Partial<StreamSession>));
  let deleted: readonly DeletedStream[] = itemsOf(own(saved, 'deleted')).map(span => ({
    startedAt: toNumber(own(span, 'startedAt')) || 0,
    endedAt: toNumber(own(span, 'endedAt')) || 0,
  }));
  let nextId: number = Math.max(toNumber(own(saved, 'nextId')) || 1, ...sessions.map(({ id }) => id + 1));

  /** Streams with lower ids were counted by an older version. */
  let olderThan: number = toNumber(own(saved, 'olderThan') ?? (saved ? nextId : 0)) || 0;

  function update(id: number, news: Partial<StreamSession>) {
    sessions = sessions.map(session => (session.id === id ? { ...session, ...news } : session));
    file.changed();
  }

  return {
    all: () => sessions,
    find: (id: number) => sessions.findLast(session => session.id === id) ?? null,
    /** On disk when it ends. */
    async add(session: StreamSession) {
      sessions = [...sessions, session].sort((a, b) => a.startedAt - b.startedAt).slice(-SESSIONS_MAX);
      await file.saveNow();
    },
    /** What is found out later; the stream may have been deleted meanwhile. */
    update,
    newestOlder: () => sessions.filter(({ id }) => id < olderThan).sort((a, b) => b.id - a.id)[0] ?? null,
    recounted(id: number, counts: Partial<SessionCounts>) {
      olderThan = id;
      update(id, counts);
    },
    /** It goes on after all. */
    takeBack(id: number) {
      sessions = sessions.filter(session => session.id !== id);
      file.changed();
    },
    remove(ids: ReadonlySet<number>) {
      const removed = sessions.filter(({ id }) => ids.has(id));
      if (removed.length === 0) return 0;
      sessions = sessions.filter(({ id }) => !ids.has(id));
      const spans = removed.map(({ startedAt, endedAt }) => ({ startedAt, endedAt }));
      deleted = [...deleted, ...spans].slice(-SESSIONS_MAX);
      file.changed();
      return removed.length;
    },
    /** Twitch's videos would bring them back. */
    deleted: () => deleted,
    nextId: () => nextId,
    /** Never given twice. */
    takeId() {
      file.changed();
      return nextId++;
    },
    /** One that isn't in the file, and may not be given again. */
    keepId(id: number) {
      nextId = Math.max(nextId, id + 1);
    },
    /** On disk when it returns. */
    saveAtOnce: file.saveAtOnce,
  };
}
export type SessionBook = ReturnType<typeof createSessionBook>;
