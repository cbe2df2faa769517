/*
 * Saves clips into a folder within fresh user data and looks at which files are left. Each save
 * builds a new instance over the same user data, so what it knows of earlier clips can't come from
 * memory.
 */
import { mkdirSync, readdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { keeperIn, saveAll } from '../../../test/keeper.ts';
import { newUserData } from '../../../test/store.ts';
import { createSavedClips } from './savedClips.ts';

let home: ReturnType<typeof newUserData>;
let folder: string;
beforeEach(() => {
  home = newUserData();
  folder = join(home.userData, 'mine');
  mkdirSync(folder, { recursive: true });
});
afterEach(() => home.remove());

const files = () => readdirSync(folder).sort();
const contentOf = (name: string) => readFileSync(join(folder, name), 'utf8');

/** Saves one clip in a run of its own, as after a restart. */
async function save(
  user: string,
  content: string | Buffer,
  { filename = '{user}', maxStorageMb = 500, type = 'audio/mpeg' } = {},
) {
  const clips = createSavedClips(keeperIn(home.userData));
  const spokenBy = { ts: 7, user, alias: 'Ann', engine: 'sapi', platform: 'twitch' };
  const settings = { enabled: true, folder, filename, maxStorageMb };
  clips.save({ body: Buffer.from(content), contentType: type }, spokenBy, settings);
  await clips.stop();
  await saveAll();
}

test('a viewer’s name decides on a file name, never on a folder or on what stands in another name’s place', async () => {
  await save('a/b:c d', 'x');
  // Slashes from the pattern and from the name both become "_", an unknown placeholder stays as
  // typed, and the content type decides on ".wav".
  await save('../..', 'x', { filename: '{ts}/{user} {alias}{nobody}', type: 'audio/wav' });
  // Neither "{alias}" nor "$&" is replaced inside a name. Its 90 characters are cut to 60.
  await save('{alias}$&'.repeat(10), 'x', { filename: '{user}' });
  expect(files()).toEqual([
    '7_.._.. Ann{nobody}.wav',
    'a_b_c_d.mp3',
    `${'{alias}$&'.repeat(10).slice(0, 60)}.mp3`,
  ]);
});

test('only the app’s own clips are replaced and deleted, also after a restart', async () => {
  writeFileSync(join(folder, 'intro.mp3'), 'the streamer’s');
  await save('intro', 'one');
  // "intro.mp3" is the streamer's, so the first clip went to "intro (2).mp3", and this one
  // replaces it there.
  await save('intro', 'two');
  expect(files()).toEqual(['intro (2).mp3', 'intro.mp3']);
  expect([contentOf('intro.mp3'), contentOf('intro (2).mp3')]).toEqual(['the streamer’s', 'two']);

  // Put in a clip's place by hand.
  writeFileSync(join(folder, 'intro (2).mp3'), 'mine now');
  // Makes it the oldest file by far, so deleting by age alone would take it first.
  utimesSync(join(folder, 'intro (2).mp3'), 1, 1);
  writeFileSync(join(folder, 'big.mp3'), Buffer.alloc(5 * 1024 * 1024));
  // Two clips of 600 KB exceed the 1 MB, so only the last one stays. The 5 MB file is not the
  // app's and is left alone.
  for (const user of ['a', 'b', 'c']) await save(user, Buffer.alloc(600 * 1024), { maxStorageMb: 1 });
  expect(files()).toEqual(['big.mp3', 'c.mp3', 'intro (2).mp3', 'intro.mp3']);
  expect(contentOf('intro (2).mp3')).toBe('mine now');
});
