/*
 * Serves the account's routes for streams, pictures and settings backups from one state in memory.
 * The POST routes fill that state and the GET routes read it back, so a listing shows what was
 * sent before. The same state object is returned, so whoever holds it can look into it or swap
 * `refuses` while the routes are in use.
 */
import { type Members, own, toText } from '#shared/settings/rules.ts';
import type { SignIns } from './signIns.ts';

/** What an account keeps of past streams, and its backups of the settings. */
export function createUploadsKept({ answer }: SignIns) {
  const state = {
    streams: new Map<string, Members>(),
    pictures: new Map<string, Members>(),
    backups: [] as { id: string; at: number; pcName: string; backup: Members }[],
    /** Turns uploads away by their key. */
    refuses: (_key: string): boolean => false,
  };

  // The kind is read from the stored body, not from the key. A stream of another kind than the two
  // asked for below is kept but missing from the synced list.
  const keysOf = (kind: string) =>
    [...state.streams].filter(([, stream]) => stream.kind === kind).map(([key]) => key);

  answer('GET /pc/synced', () => ({
    body: {
      sessions: keysOf('session'),
      reports: keysOf('report'),
      vodThumbs: [...state.pictures.keys()],
      ...(state.backups.length > 0 && { backup: { at: state.backups.at(-1)!.at } }),
    },
  }));
  answer('POST /pc/stream', ({ body }) => {
    const key = toText(own(body, 'key'));
    // Comes before the set, so an earlier stream under a refused key stays as it was.
    if (state.refuses(key)) return { status: 400, body: { error: 'That stream can’t be kept.' } };
    state.streams.set(key, body as Members);
    return { body: { ok: true } };
  });
  answer('POST /pc/vod-thumb', ({ body }) => {
    state.pictures.set(toText(own(body, 'id')), body as Members);
    return { body: { ok: true } };
  });

  answer('POST /pc/backup', ({ body }) => {
    const backup = own(body, 'backup') as Members;
    // Two backups count as the same when these two parts give the same JSON text, so the order of
    // their keys matters and other fields don't.
    const text = (one: Members) => JSON.stringify([one.settings, one.connections]);
    const known = state.backups.find(one => text(one.backup) === text(backup));
    if (known) {
      known.at = Date.now();
      return { body: { ok: true, id: known.id, same: true } };
    }
    // Repeats returned above, so they use up no number: the first backup is backup-1, the next
    // different one backup-2.
    const id = `backup-${state.backups.length + 1}`;
    state.backups.push({ id, at: Date.now(), pcName: 'DESK', backup });
    return { body: { ok: true, id, same: false } };
  });
  answer('GET /pc/backups', () => ({
    body: {
      ok: true,
      backups: state.backups.map(({ id, at, pcName }) => ({
        id,
        pcName,
        createdAt: new Date(at).toISOString(),
      })),
    },
  }));
  answer('GET /pc/backups/:id', ({ params }) => {
    const found = state.backups.find(({ id }) => id === params.id);
    if (!found) return { status: 404, body: { error: 'That backup is gone.' } };
    return { body: { ok: true, backup: found.backup } };
  });
  return state;
}
