/*
 * Tests that titles get a tag for recordings and lose it again, against platforms that are a plain
 * record of titles. The file of remembered titles is real, in a new folder for each test, so a
 * fresh instance behaves like the app after a restart.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import type { StreamInfoEditor } from '../streamInfo/index.ts';
import { createTitles } from './titles.ts';

let folder: string;
let online: boolean;
let titles: Record<string, string>;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'titles-'));
  online = true;
  // The YouTube title is exactly 100 characters, 19 times 5 plus 5, so any tag makes the platform
  // cut its end. Kick's has the tag already and must be left alone.
  titles = { twitch: 'Old games', youtube: `${'Long '.repeat(19)}title`, kick: '[Pre-recorded] Mine' };
  return () => rmSync(folder, { recursive: true });
});

const streamInfo = {
  read: async () =>
    Object.fromEntries(Object.entries(titles).map(([id, title]) => [id, { available: online, title }])),
  async apply({ targets, overrides }: { targets: string[]; overrides: Record<string, { title: string }> }) {
    // Cuts at 100 characters, as a platform would. The full title then exists only on disk.
    for (const id of targets) titles[id] = overrides[id]!.title.slice(0, 100);
    return Object.fromEntries(targets.map(id => [id, { ok: true, updated: [] }]));
  },
} as unknown as StreamInfoEditor;
/** As after a restart: all that it knows is on disk. */
const make = () => createTitles({ folder, streamInfo, platforms: () => ['twitch', 'youtube', 'kick'] });

test('titles say that it is a recording, and come back whole, also after a crash', async () => {
  const before = { ...titles };
  await make().tag();
  expect(titles.twitch).toBe('[Rerun] Old games');
  expect(titles.youtube).toMatch(/^\[Pre-recorded\] Long /);
  online = false;
  // No platform answers, so the titles must stay on disk for the next try.
  await make().restore();
  expect(titles.twitch).toBe('[Rerun] Old games');
  online = true;
  await make().restore();
  expect(titles).toEqual(before);
});

test('what was typed meanwhile stays, and a late tag is taken off at once', async () => {
  const own = make();
  await own.tag();
  titles.twitch = 'Now live!';
  // The tag is still there but the words are new, so only the tag comes off and the old title
  // isn't put back.
  titles.youtube = '[Pre-recorded] Other words';
  await own.restore();
  expect(titles).toMatchObject({ twitch: 'Now live!', youtube: 'Other words' });

  // Not awaited: the restore has to queue behind the tag, or it would find nothing to undo and
  // leave the tag standing.
  void own.tag();
  await own.restore();
  expect(titles).toMatchObject({ twitch: 'Now live!', youtube: 'Other words' });
});
