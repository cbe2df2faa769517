import { join } from 'node:path';
import type { StreamSession } from '#shared/contract/streamAnalytics.ts';
import { isObject, itemsOf, own, toNumber } from '#shared/settings/rules.ts';
import { readJson } from '../../../lib/files.ts';
import { createSavedFile } from '../../../lib/savedFile.ts';
import { readSession } from './session.ts';

const SESSIONS_MAX = 1000;
const SAVE_MS = 1000;

/** Every stream that is over, the oldest first. */
export function createSessionBook(folder: string) {
  const path = join(folder, 'sessions.json');
  const saved = readJson(path, 'stream-analytics');
  let sessions: readonly StreamSession[] = itemsOf(own(saved, 'sessions'))
    .filter(one => isObject(one) && toNumber(one.id) > 0)
    .map(one => readSession(one as Partial<StreamSession>));
  let nextId = Math.max(toNumber(own(saved, 'nextId')) || 1, ...sessions.map(({ id }) => id + 1));

  const file = createSavedFile({
    path,
    area: 'stream-analytics',
    delayMs: SAVE_MS,
    content: () => ({ nextId, sessions }),
  });

  return {
    all: () => sessions,
    find: (id: number) => sessions.findLast(session => session.id === id) ?? null,
    add(session: StreamSession) {
      sessions = [...sessions, session].sort((a, b) => a.startedAt - b.startedAt).slice(-SESSIONS_MAX);
      file.changed();
    },
    /** What is found out later: the others of this name may have gone meanwhile. */
    update(id: number, news: Partial<StreamSession>) {
      sessions = sessions.map(session => (session.id === id ? { ...session, ...news } : session));
      file.changed();
    },
    remove(ids: ReadonlySet<number>) {
      const before = sessions.length;
      sessions = sessions.filter(({ id }) => !ids.has(id));
      if (sessions.length < before) file.changed();
      return before - sessions.length;
    },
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
    flush: file.flush,
  };
}
export type SessionBook = ReturnType<typeof createSessionBook>;
