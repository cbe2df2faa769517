/*
 * Tests the three stores for the streamer's own media against real files: overlay pictures, alert
 * videos and the "be right back" shelf. Each test gets a new temporary folder, which is removed
 * afterwards, so nothing carries over between tests. Within a test the order matters, since later
 * steps build on the files and lists that earlier ones left. Contents are made up from a few
 * leading bytes and a filling, enough for code that tells a kind by how a file begins.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import express from 'express';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createAlertMedia } from './alertMedia.ts';
import { createBrbLibrary } from './brbLibrary.ts';
import { createPictureFolder, expand, extract, refs, serve } from './overlayImages/index.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'media-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

/**
 * The start is written as latin1 so that "\xFF" stays one byte. The same start and size give the
 * same bytes, which the tests for storing once and knowing a clip again rely on. The size comes on
 * top: file('a.mp4') has 5005 bytes.
 */
const file = (start: string, size = 5000) =>
  Buffer.concat([Buffer.from(start, 'latin1'), Buffer.alloc(size, start)]);
const address = (type: string, bytes: Buffer) => `data:image/${type};base64,${bytes.toString('base64')}`;
const HOUR = 3_600_000;

test('a picture leaves the settings by what it is, not by what it claims, and comes back whole', () => {
  const pictures = createPictureFolder(join(folder, 'pictures'));
  const value = {
    lying: address('png', file('\xFF\xD8\xFF')),
    svg: address('svg+xml', file('<?xml version="1.0"?>\n<svg width="1">')),
    noPicture: address('png', file('%PDF-1.7')),
    icon: address('png', file('\x89PNG', 100)),
    untouched: { deep: ['text'] },
  };
  const moved = extract(value, pictures.save);
  expect(moved.lying).toMatch(/^\/api\/overlay-images\/[0-9a-f]{16}\.jpg$/);
  expect(moved.svg).toMatch(/\.svg$/);
  expect(moved).toMatchObject({ noPicture: value.noPicture, icon: value.icon });
  // The very same object, not an equal one: a part without pictures is handed back uncopied.
  expect(moved.untouched).toBe(value.untouched);
  expect(extract(value.untouched, pictures.save)).toBe(value.untouched);

  // The one difference after the round trip is the type of the lying picture, which now says jpeg,
  // as its bytes do.
  expect(expand(moved, pictures.read)).toEqual({ ...value, lying: value.lying.replace('png', 'jpeg') });
  expect(refs({ look: [`${moved.svg}?v=2`] })).toEqual(new Set([moved.svg.split('/').pop()]));
  // With the files gone, expand has nothing to put in and must leave the addresses standing.
  for (const { name } of pictures.list()) rmSync(join(pictures.dir, name));
  expect(expand(moved, pictures.read)).toEqual(moved);
});

// A plain file sits where the folder should be, so neither picture can be written. Both stay in
// the settings as they were, and the second failure adds no line to the log.
test('a picture that cannot be kept stays where it is, and the log says so once', () => {
  writeFileSync(join(folder, 'taken'), 'a file where the folder should be');
  const log = vi.fn();
  const pictures = createPictureFolder(join(folder, 'taken'), { log });
  const value = [address('png', file('\x89PNG')), address('gif', file('GIF89a'))];
  expect(extract(value, pictures.save)).toBe(value);
  expect(log).toHaveBeenCalledTimes(1);
});

test('no name leads out of the pictures folder, and a served drawing cannot run scripts', async () => {
  // The folder lies under a dotted one on purpose: by default Express's sendFile turns down an
  // absolute path with such a part in it.
  const pictures = createPictureFolder(join(folder, '.hidden', 'pictures'));
  const picture = address('svg+xml', file('<svg onload="alert(1)">'));
  const name = extract(picture, pictures.save).split('/').pop()!;
  writeFileSync(join(folder, 'secret.png'), 'secret');
  // The first two point at files that exist, the second even at the stored picture itself, so a
  // null comes from the form of the name and not from a missing file.
  for (const odd of ['../../secret.png', `../pictures/${name}`, name.toUpperCase(), `${name}.tmp`]) {
    expect(pictures.path(odd)).toBeNull();
  }
  const server = express()
    .get('/picture', (_req, res) => serve(res, pictures.path(name)!, name))
    .listen(0, '127.0.0.1');
  await new Promise(resolve => server.once('listening', resolve));
  const { port } = server.address() as { port: number };
  const response = await fetch(`http://127.0.0.1:${port}/picture`);
  expect(await response.text()).toContain('<svg');
  expect(Object.fromEntries(response.headers)).toMatchObject({
    'content-type': 'image/svg+xml',
    'x-content-type-options': 'nosniff',
    'content-security-policy': expect.stringContaining('sandbox'),
    'cache-control': expect.stringContaining('immutable'),
  });
  // close waits for open connections, and fetch may keep its own alive, so they are cut or this
  // could hang.
  await new Promise(resolve => {
    server.close(resolve);
    server.closeAllConnections();
  });
});

test('alert videos are told by their bytes, stored once, and removed a day after nobody uses them', async () => {
  const media = createAlertMedia({ userDataDir: folder });
  const webm = await media.save(file('\x1A\x45\xDF\xA3'));
  const mp4 = await media.save(file('\0\0\0\x20ftypisom'));
  if (!webm.ok || !mp4.ok) throw new Error('refused');
  expect([webm.kind, mp4.kind]).toEqual(['webm', 'mp4']);
  expect(await media.save(file('\x1A\x45\xDF\xA3'))).toEqual(webm);
  expect(media.list()).toHaveLength(2);
  expect(await media.save(file('GIF89a'))).toEqual({
    ok: false,
    error: 'only WebM and MP4 video files can be used',
  });
  expect(media.resolve(`../${webm.name}`)).toBeNull();

  const gone = '0123456789abcdef.webm';
  // Covers the address in the box itself, with a query that must be cut off, one in a variant's
  // overrides, and a variant that is null. The second name is well formed but has no file, so it
  // counts as missing.
  const alertBox = {
    illustrationVideoUrl: `${webm.url}?v=2`,
    variants: [{ overrides: { illustrationVideoUrl: `/alert-media/${gone}` } }, null],
  };
  expect(media.forBackup(alertBox)).toMatchObject({ files: [{ name: webm.name }], missing: [gone] });
  // The limit itself is still allowed: 5004 bytes fit into 5004 and are too big for 5003.
  expect(media.forBackup(alertBox, { maxBytes: webm.bytes }).tooBig).toBe(false);
  expect(media.forBackup(alertBox, { maxBytes: webm.bytes - 1 }).tooBig).toBe(true);
  // Saving set the file's time to now, so after 23 hours the unused MP4 is within its 24 hours of
  // grace. After 25 it goes, while the WebM stays because the box uses it.
  expect(media.cleanup(alertBox, { now: Date.now() + 23 * HOUR }).removed).toBe(0);
  expect(media.cleanup(alertBox, { now: Date.now() + 25 * HOUR })).toEqual({ removed: 1, bytes: mp4.bytes });
  expect(media.list().map(({ name }) => name)).toEqual([webm.name]);
});

// A name is decoded, cut to its last path part and rid of forbidden characters. The long one has
// 240 letters before ".webm"; of 120 places the ending takes 5, which leaves 115: 28 times "long"
// and "lon". "100%.gif" can't be decoded and is taken as it is.
test.each([
  ['%E2%9C%93 brb.MP4', '✓ brb.MP4'],
  ['C:\\clips\\<my>:clip?.png', 'myclip.png'],
  [`${'long'.repeat(60)}.webm`, `${'long'.repeat(28)}lon.webm`],
  ['100%.gif', '100%.gif'],
])('the BRB shelf keeps %s as %s', async (given, name) => {
  const shelf = createBrbLibrary(join(folder, 'shelf'));
  await shelf.add(given, file('x'));
  expect(shelf.list()).toMatchObject([{ name, image: /png|gif/.test(name) }]);
});

test('the BRB shelf keeps the newest clips, knows one again, and forgets what was deleted by hand', async () => {
  const shelf = createBrbLibrary(join(folder, 'shelf'), { maxClips: 3 });
  const names = () => shelf.list().map(clip => clip.name);
  for (const name of ['a.mp4', 'b.mp4', 'c.mp4']) await shelf.add(name, file(name));
  // The newest comes first, so the clip added first is the third.
  const [, , a] = shelf.list();
  shelf.markFailed(a!.id, ` ${'why'.repeat(200)} `);
  expect(shelf.list()[2]!.failed).toHaveLength(300);

  const upload = join(folder, 'upload');
  writeFileSync(upload, file('a.mp4'));
  // Name and size, both as before, are what make a clip known. It keeps its id, moves to the front
  // and loses its failure mark, and the upload is removed although it wasn't needed.
  expect(await shelf.addFile('a.mp4', upload)).toMatchObject({ fresh: false, clip: { id: a!.id } });
  expect(shelf.list()[0]).not.toHaveProperty('failed');
  expect(existsSync(upload)).toBe(false);
  writeFileSync(upload, file('d'));
  await shelf.addFile('d.mov', upload);
  // The order was a, c, b before d came in front; with room for three, b fell off the end.
  expect(names()).toEqual(['d.mov', 'a.mp4', 'c.mp4']);
  // Beside them their list, and its copy.
  expect(readdirSync(shelf.dir())).toHaveLength(5);

  rmSync(shelf.fileOf(a!.id));
  expect(names()).toEqual(['d.mov', 'c.mp4']);
  await expect(shelf.add('notes.txt', file('x'))).rejects.toThrow('Pick a video');
  await expect(shelf.add('empty.mp4', Buffer.alloc(0))).rejects.toThrow('The file was empty.');
  const full = createBrbLibrary(shelf.dir(), { evict: false, maxClips: 2 });
  await expect(full.add('more.mp4', file('x'))).rejects.toThrow('You have 2 clips');
  expect(shelf.clear()).toBe(2);
  expect(readdirSync(shelf.dir())).toEqual(['library.json', 'library.json.bak']);

  // A list cut off in the middle must not block the shelf: a new one is begun, and the broken text
  // is kept under another name.
  writeFileSync(join(shelf.dir(), 'library.json'), '[{"id":');
  await shelf.add('new.mp4', file('x'));
  expect(shelf.list()).toHaveLength(1);
  const aside = readdirSync(shelf.dir()).find(name => name.includes('.corrupt.'));
  expect(readFileSync(join(shelf.dir(), aside!), 'utf8')).toBe('[{"id":');

  // A clip that can't be listed would take its room forever.
  mkdirSync(join(shelf.dir(), 'library.json.tmp'));
  // A folder in the place of the temporary file makes writing the list fail after the clip is
  // already stored. put then drops that clip again, so new.mp4 is the one left.
  await expect(shelf.add('lost.mp4', file('x'))).rejects.toThrow();
  expect(readdirSync(shelf.dir()).filter(name => name.endsWith('.mp4'))).toHaveLength(1);
});
