/*
 * Runs the chat log against real files in a fresh user folder for each test: recording, searching,
 * copied or damaged folders, failed writes and deletion. Lines go in through `record`, which only
 * queues them; a search first waits for the writer and then reads the file, so most tests use it
 * both to force the write and to see the result. The last test drives the line writer directly.
 */
import fs, { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Answer } from '#shared/contract/index.ts';
import { event, line } from '../../../test/hub.ts';
import { keeperIn } from '../../../test/keeper.ts';
import { newUserData } from '../../../test/store.ts';
import { type ChatLog, createChatLog } from './index.ts';

const STREAM = { id: 7, channel: 'ann', startedAt: 1000 };

let home: ReturnType<typeof newUserData>;
let folder: string;
let log: ChatLog;

beforeEach(() => {
  home = newUserData();
  folder = join(home.userData, 'chat-logs');
  // Its index starts empty and reads nothing yet: tests that prepare a folder beforehand call
  // `start` themselves.
  log = createChatLog(keeperIn(home.userData), folder);
});
afterEach(async () => {
  await log.stop();
  home.remove();
});

const said = (text: string, more = {}) => line({ text, ...more });
type Found = Answer<'GET /api/datalog/stream/:id/messages'>;
/**
 * A piece alone is no valid JSON, since rows and closing counts may come in different ones, so all
 * bytes are joined before parsing.
 */
async function search(id: string, wanted: object = {}): Promise<Found> {
  const pieces = await log.search(id, { kind: '', q: '', offset: 0, limit: 100, ...wanted });
  const chunks: Uint8Array[] = [];
  for await (const piece of pieces) chunks.push(piece);
  return JSON.parse(Buffer.concat(chunks).toString());
}

test('keeps a stream’s chat to be read, searched and replayed', async () => {
  log.record(said('Hello "world" \n', { at: 2000 } as object), STREAM);
  log.record(event('follow', { platform: 'kick', user: 'İpek' }), STREAM);
  // The same stream with an earlier start: the entry keeps the smaller of 1000 and 900, as the
  // list shows at the end.
  const sooner = { ...STREAM, startedAt: 900 };
  log.record(said('hi HELLO', { user: 'Bob', userName: 'Robert' } as object), sooner);
  const all = await search('7');
  expect(all).toMatchObject({ streamId: '7', count: 3, matched: 3 });
  expect(all.rows[0]).toEqual({ at: 2000, platform: 'twitch', user: 'Alice', text: 'Hello "world" \n' });

  const texts = async (wanted: object) => (await search('7', wanted)).rows.map(row => row.text ?? row.user);
  expect(await texts({ q: ' hello ' })).toEqual(['Hello "world" \n', 'hi HELLO']);
  // In the file these quotes stand escaped, so the raw line doesn't contain what was typed. Such a
  // search has to parse each line.
  expect(await texts({ q: '"WORLD"' })).toEqual(['Hello "world" \n']);
  // Found by the display name, though the row is from user Bob.
  expect(await texts({ q: 'robert', kind: 'chat' })).toEqual(['hi HELLO']);
  // Lowercased, İ becomes an i with a combining dot. Both spellings, without the dot and with it,
  // have to find the name.
  expect(await texts({ q: 'ipek', kind: 'event' })).toEqual(['İpek']);
  expect(await texts({ q: 'i̇pek', kind: 'event' })).toEqual(['İpek']);
  // `matched` counts all three hits, `count` only the rows on this page.
  expect(await search('7', { offset: 1, limit: 1 })).toMatchObject({
    count: 1,
    matched: 3,
    rows: [{ user: 'İpek' }],
  });
  // An unknown id is never made into a path; it only comes back in an empty answer.
  expect(await search('../../x')).toEqual({ rows: [], streamId: '../../x', count: 0, matched: 0 });
  expect((await log.chatOf('7'))?.map(({ text }) => text)).toEqual(['Hello "world" \n', 'hi HELLO']);

  const [entry] = await log.list();
  const size = readFileSync(join(folder, 'stream-7.jsonl')).length;
  expect(entry).toMatchObject({ ...sooner, id: '7', count: 3, platforms: ['twitch', 'kick'], bytes: size });
});

test('the index of a copied folder leads to no file outside it', async () => {
  mkdirSync(folder, { recursive: true });
  const outside = join(home.userData, 'notes.jsonl');
  writeFileSync(outside, '{"text":"private"}\n');
  // Put into the usual file name, this id would give stream-x/../../notes.jsonl, which is the file
  // outside. So the entry has to be dropped for its id, not just for its file name.
  const id = 'x/../../notes';
  writeFileSync(join(folder, 'index.json'), JSON.stringify({ streams: [{ id, file: '../notes.jsonl' }] }));
  await log.start();
  expect((await search(id)).rows).toEqual([]);
  await log.remove(id);
  expect(readFileSync(outside, 'utf8')).toContain('private');
});

test('a folder without its index, or with half a line in it, loses nothing', async () => {
  mkdirSync(folder, { recursive: true });
  const old = [said('one', { at: 5, streamChannel: 'ann' } as object), said('two', { at: 9 } as object)];
  const text = old.map(row => JSON.stringify(row)).join('\n');
  // The half line can't be parsed but still counts, hence 3 below, while the times come from the
  // two whole ones.
  writeFileSync(join(folder, 'stream-3.jsonl'), `${text}\n{"at":10,"tex`);
  // Stream 3 is missing here and has to be described from its file. Stream 9 keeps its entry, but
  // under the file name made from its id; no such file exists, so it has 0 bytes.
  writeFileSync(join(folder, 'index.json'), '{"streams":[{"id":"9","file":"../../config.json"}]}');
  await log.start();
  expect(await log.list()).toMatchObject([
    { id: '3', channel: 'ann', startedAt: 5, endedAt: 9, count: 3 },
    { id: '9', file: 'stream-9.jsonl', bytes: 0 },
  ]);
  // The new line must not be glued to the half one, or both would be unreadable. The number 3 also
  // has to find the entry '3'.
  log.record(said('three'), { ...STREAM, id: 3 });
  expect((await search('3')).rows.map(row => row.text)).toEqual(['one', 'two', 'three']);
});

test('what can’t be written waits, another folder starts anew, and deleted means gone', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  mkdirSync(home.userData, { recursive: true });
  // In the folder's place.
  writeFileSync(folder, '');
  log.record(said('one'), STREAM);
  // Forces a write that can't succeed while a file blocks the folder. Whether the reading fails
  // too doesn't matter here.
  await search('7').catch(() => {});
  rmSync(folder);
  log.record(said('two'), STREAM);
  expect((await search('7')).rows.map(row => row.text)).toEqual(['one', 'two']);

  const other = join(home.userData, 'other');
  await log.moveTo(other);
  expect(await log.list()).toEqual([]);
  log.record(said('three'), STREAM);
  expect((await search('7')).rows.map(row => row.text)).toEqual(['three']);
  expect(readdirSync(folder).sort()).toEqual(['index.json', 'stream-7.jsonl']);

  // The index doesn't know this stream, so `clear` has to find it by its name. The other file
  // doesn't fit the pattern and must stay.
  writeFileSync(join(other, 'stream-99.jsonl'), '{}\n');
  writeFileSync(join(other, 'mine.txt'), '');
  // Still waiting to be written when the stream is removed; it must not bring the file back.
  log.record(said('four'), STREAM);
  expect(await log.remove('7')).toBe(true);
  expect([await log.remove('7'), readdirSync(other).includes('stream-7.jsonl')]).toEqual([false, false]);
  await log.clear();
  expect(readdirSync(other).sort()).toEqual(['index.json', 'mine.txt']);
});

test('a disk that fills up in the middle of a line costs none, and brings none twice', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  log.record(said('one'), STREAM);
  await search('7');
  // Writes all but the last five characters and then fails, once; later calls reach the real
  // function.
  const append = vi.spyOn(fs.promises, 'appendFile').mockImplementationOnce(async (path, text) => {
    fs.appendFileSync(path as string, String(text).slice(0, -5));
    throw new Error('ENOSPC');
  });
  // Named imports of built-in modules don't follow a changed property until this is called. It is
  // needed again after the restore.
  syncBuiltinESMExports();
  for (const text of ['two', 'three']) log.record(said(text), STREAM);
  // The first search meets the failing write, the second one the retry.
  await search('7');
  expect((await search('7')).rows.map(row => row.text)).toEqual(['one', 'two', 'three']);
  append.mockRestore();
  syncBuiltinESMExports();
});

test('keeps what is written right after a stream was deleted', async () => {
  const path = join(folder, 'stream-7.jsonl');
  const writer = keeperIn(home.userData).lines({ area: 'test', subject: 'chat' });
  writer.append(path, 'deleted');
  const writing = writer.written();
  // The file is being written by now.
  await Promise.resolve();
  // Not awaited, so that the next line is queued while the removal is still under way. Only what
  // came before may go with the file.
  void writer.remove(path);
  writer.append(path, 'kept');
  await writing;
  await writer.written();
  expect(readFileSync(path, 'utf8')).toBe('kept\n');
});
