/*
 * Checks the viewer notes against a real folder: how keys are normalised, how a note moves from a
 * name to an id, how a backup is merged, and what happens when the disk refuses. A second
 * createViewerNotes on the same folder stands for a restart, and proves that a note was on disk
 * and not just in memory.
 */
import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { keeperIn } from '../../../test/keeper.ts';
import { newUserData } from '../../../test/store.ts';
import { createViewerNotes } from './viewerNotes.ts';

let home: ReturnType<typeof newUserData>;
beforeEach(() => {
  home = newUserData();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => home.remove());

it('keeps a note with its viewer, whatever they are called', () => {
  const notes = createViewerNotes(keeperIn(home.userData));
  expect(notes.set('Twitch', ' @Ann ', ` ${'x'.repeat(2500)} `)).toMatchObject({ ok: true });
  // The leading space counts towards the 2000 characters and is trimmed only after the cut, which
  // leaves 1999.
  expect(createViewerNotes(keeperIn(home.userData)).get('twitch', 'ann').note).toBe('x'.repeat(1999));
  expect(notes.set('twitch', ' ', 'who?')).toMatchObject({ ok: false });

  notes.set('twitch', 'bob', 'kind');
  notes.set('twitch', '8', 'there already');
  notes.follow('twitch:ann', 'twitch:7');
  // twitch:8 already has a note, so nothing moves and bob's stays under his name.
  notes.follow('twitch:bob', 'twitch:8');
  // YouTube's names are handles.
  notes.set('youtube', '@Cleo', 'sings');
  notes.follow('youtube:@cleo', 'youtube:UC9');
  expect(notes.get('youtube', 'UC9').note).toBe('sings');
  expect(['7', 'ann', '8', 'bob'].map(id => notes.get('twitch', id).note.slice(0, 13))).toEqual([
    'x'.repeat(13),
    '',
    'there already',
    'kind',
  ]);
  // Blank text deletes the note, and the answer is the empty one.
  expect(notes.set('twitch', '7', '  ')).toEqual({ ok: true, note: '', updatedAt: 0 });
});

it('finds a note under the name that one viewer alone has, and moves it to their id', () => {
  createViewerNotes(keeperIn(home.userData)).set('twitch', 'ann', 'kind');
  const isAnn = (viewer: string) => ['ann', '7'].includes(viewer);
  // Both the name and the id lead to key twitch:7, with twitch:ann as the older place to look.
  const notes = createViewerNotes(keeperIn(home.userData), (_, viewer) =>
    isAnn(viewer) ? { id: '7', name: 'ann' } : { id: viewer, name: '' },
  );
  expect(['7', 'ann', '8'].map(viewer => notes.get('twitch', viewer).note)).toEqual(['kind', 'kind', '']);
  // Writing under the id drops the older entry, so one key is left.
  notes.set('twitch', '7', 'kinder');
  expect(Object.keys(notes.exportAll())).toEqual(['twitch:7']);
  expect(notes.get('twitch', 'ann').note).toBe('kinder');
  expect(notes.set('twitch', 'ann', '')).toMatchObject({ note: '' });
  expect(notes.exportAll()).toEqual({});
});

it('takes what is newer from a backup, and loses nothing', () => {
  const notes = createViewerNotes(keeperIn(home.userData));
  const mine = notes.set('twitch', 'ann', 'mine');
  const later = Date.now() + 1000;
  // Only bob is added. Ann's own note is newer than 5 and is kept, and the last two keys fail the
  // pattern: one has a capital, the other a hyphen in its platform.
  expect(
    notes.importAll({
      'twitch:ann': { note: 'older', updatedAt: 5 },
      'twitch:bob': { note: 'new', updatedAt: -1 },
      'Twitch:cleo': { note: 'no key of ours' },
      'my-platform:dan': { note: 'nor this' },
    }),
  ).toEqual({ ok: true, added: 1, updated: 0, kept: 1 });
  expect(notes.importAll({ 'twitch:ann': { note: 'newer', updatedAt: later } })).toMatchObject({
    updated: 1,
  });
  expect(mine).toMatchObject({ note: 'mine' });
  expect(notes.exportAll()).toEqual({
    'twitch:ann': { note: 'newer', updatedAt: later },
    'twitch:bob': { note: 'new', updatedAt: 0 },
  });
});

it('says when a note can’t be kept, and keeps it with the next one', () => {
  const notes = createViewerNotes(keeperIn(home.userData));
  const inTheWay = join(home.userData, 'viewer-notes.json');
  // A folder that isn't empty stands where the file belongs, so the write fails.
  mkdirSync(join(inTheWay, 'folder'), { recursive: true });
  expect(notes.set('twitch', 'ann', 'kind')).toMatchObject({ ok: false });
  rmSync(inTheWay, { recursive: true, maxRetries: 5 });
  // The failed note stayed in memory, and each save writes all notes, so ann reaches the disk
  // along with bob.
  expect(notes.set('twitch', 'bob', 'new')).toMatchObject({ ok: true });
  expect(Object.keys(createViewerNotes(keeperIn(home.userData)).exportAll())).toEqual([
    'twitch:ann',
    'twitch:bob',
  ]);
});
