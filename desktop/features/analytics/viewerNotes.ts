import type { ViewerNote } from '#shared/contract/viewerNotes.ts';
import { cut, isObject, type Members, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { Keeper } from '../../lib/keeper.ts';

const MAX_NOTE = 2000;
const NOTES_MAX = 20_000;
/** What leaves and enters through a backup. */
const WELL_FORMED = /^[a-z][a-z\d_]{0,31}:[^\s:][^\n]{0,199}$/;

const NONE: ViewerNote = { note: '', updatedAt: 0 };

const textOf = (note: unknown) => cut(toText(note), MAX_NOTE).trim();

function keyOf(platform: string, viewer: string) {
  const [where, who] = [platform, viewer].map(part => part.trim().toLowerCase()) as [string, string];
  const name = who.replace(/^@/, '');
  return where && name ? `${where}:${name}` : '';
}

/** What is well-formed in a backup, or in the notes for one. */
function sanitize(notes: unknown): Map<string, ViewerNote> {
  const kept = new Map<string, ViewerNote>();
  if (!isObject(notes)) return kept;
  for (const [key, entry] of Object.entries(notes)) {
    const note = textOf(own(entry, 'note'));
    if (!note || !WELL_FORMED.test(key) || key !== key.toLowerCase()) continue;
    const updatedAt = toNumber(own(entry, 'updatedAt'));
    kept.set(key, { note, updatedAt: updatedAt > 0 && Number.isFinite(updatedAt) ? updatedAt : 0 });
    if (kept.size === NOTES_MAX) break;
  }
  return kept;
}

/** Whose note it is. The name is empty where others have it too: a note under it could be theirs. */
type Identify = (platform: string, viewer: string) => { id: string; name: string };

/** What the streamer writes down about viewers. Each change is on disk before its answer. */
export function createViewerNotes(keeper: Keeper, identify: Identify = (_, id) => ({ id, name: '' })) {
  const file = keeper.file({
    name: 'viewer-notes.json',
    area: 'viewer-notes',
    subject: 'notes',
    holds: 'object',
    content: () => Object.fromEntries(notes),
  });
  let notes = load();

  function load(): Map<string, ViewerNote> {
    const saved = file.load();
    return new Map(
      Object.entries(isObject(saved) ? saved : {}).map(([key, entry]) => [
        key,
        { note: toText(own(entry, 'note')), updatedAt: toNumber(own(entry, 'updatedAt')) || 0 },
      ]),
    );
  }
  const save = () => file.saveAtOnce();
  /** Where somebody's note belongs, and where it may stand from before their id was known. */
  function placesOf(platform: string, viewer: string) {
    const { id, name } = identify(platform.trim().toLowerCase(), viewer.trim());
    return { key: keyOf(platform, id), older: keyOf(platform, name) };
  }

  return {
    get(platform: string, viewer: string): ViewerNote {
      const { key, older } = placesOf(platform, viewer);
      return notes.get(key) ?? notes.get(older) ?? NONE;
    },
    set(platform: string, viewer: string, text: unknown) {
      const { key, older } = placesOf(platform, viewer);
      if (!key) return { ok: false as const, error: 'missing platform or viewer' };
      if (!notes.has(key)) notes.delete(older);
      const note = textOf(text);
      if (!note) notes.delete(key);
      else if (!notes.has(key) && notes.size >= NOTES_MAX) {
        return { ok: false as const, error: 'too many notes saved' };
      } else notes.set(key, { note, updatedAt: Date.now() });
      if (!save()) return { ok: false as const, error: 'the note could not be written to disk' };
      return { ok: true as const, ...(notes.get(key) ?? NONE) };
    },
    /** The same viewer goes by another key from now on. A note that is there stays. */
    follow(from: string, into: string) {
      const [before, after] = [from, into].map(viewer => {
        const colon = viewer.indexOf(':');
        return keyOf(viewer.slice(0, colon), viewer.slice(colon + 1));
      }) as [string, string];
      const note = notes.get(before);
      if (!note || notes.has(after)) return;
      notes.delete(before);
      notes.set(after, note);
      save();
    },

    file: file.path,
    exportAll: (): Members => Object.fromEntries(sanitize(Object.fromEntries(notes))),
    /** Adds what is new and takes what is newer; nothing is ever removed. */
    importAll(incoming: unknown) {
      const counts = { added: 0, updated: 0, kept: 0 };
      const before = notes;
      const merged = new Map(notes);
      for (const [key, entry] of sanitize(incoming)) {
        const known = merged.get(key);
        if (known && (known.note === entry.note || known.updatedAt >= entry.updatedAt)) counts.kept++;
        else if (known || merged.size < NOTES_MAX) {
          merged.set(key, entry);
          counts[known ? 'updated' : 'added']++;
        }
      }
      if (counts.added + counts.updated === 0) return { ok: true as const, ...counts };
      notes = merged;
      if (save()) return { ok: true as const, ...counts };
      notes = before;
      const error = 'the notes could not be written to disk';
      return { ok: false as const, added: 0, updated: 0, kept: 0, error };
    },
  };
}
export type ViewerNotes = ReturnType<typeof createViewerNotes>;
