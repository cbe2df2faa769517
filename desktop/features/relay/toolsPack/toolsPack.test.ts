/*
 * Runs the real pack code against two local servers and a temporary folder, so fetching,
 * unpacking, checking and replacing all happen on disk. Each test gets a fresh home with release 1
 * packed into it, and open() builds the tools from whatever release() packed last. The servers,
 * the list of states and the current tools are shared, so they are reset between tests, and a test
 * that opens tools again stops the earlier ones first.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  WriteStream,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { brotliCompressSync } from 'node:zlib';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { ToolsPackState } from '#shared/contract/relay.ts';
import { packTools } from '../../../../scripts/packTools.ts';
import { startStandIn } from '../../../../test/services/standIn.ts';
import { until } from '../../../../test/until.ts';
import { reasonOf } from './download.ts';
import { createToolsPack, type ToolsPack } from './index.ts';
import { type Pack, pickPack } from './manifest.ts';

type Site = Awaited<ReturnType<typeof startStandIn>>;
let [near, own]: Site[] = [];
let home: string;
let pack: Pack;
let tools: ToolsPack;
const states: ToolsPackState[] = [];

const folder = () => join(home, 'relay-tools');
const program = (name: string) => readFileSync(join(folder(), name), 'utf8');

/** A release with these programs, on both sites. */
function release(version: string) {
  const [from, to] = [join(home, 'tools'), join(home, 'site')];
  for (const one of [from, to]) mkdirSync(one, { recursive: true });
  writeFileSync(join(from, 'ffmpeg'), `ffmpeg ${version} ${'x'.repeat(100_000)}`);
  writeFileSync(join(from, 'mediamtx'), 'mediamtx 1');
  // A second release in the same home would still find the file from the first, and the check that
  // packing refuses without it would fail.
  rmSync(join(from, 'licenses.txt'), { force: true });
  expect(() => packTools(from, '', to)).toThrow('licenses.txt');
  writeFileSync(join(from, 'licenses.txt'), 'LGPL');
  pack = packTools(from, '', to)!;
}
function open(more: Partial<Parameters<typeof createToolsPack>[0]> = {}) {
  const sites = [near!, own!].map(({ address }) => `${address}/download/`);
  const onChange = (state: ToolsPackState) => void states.push(state);
  tools = createToolsPack({ folder: folder(), pack, sites, busy: () => false, onChange, ...more });
  return tools;
}
/**
 * The second dash-separated piece of the requested path is the program's name, which is enough to
 * see who was asked for what, and in which order.
 */
const asked = ({ requests }: Site) => requests.map(({ path }) => path.split('-')[1]);

beforeAll(async () => {
  [near, own] = await Promise.all([startStandIn(), startStandIn()]);
});
afterAll(async () => void (await Promise.all([near!.stop(), own!.stop()])));
beforeEach(() => {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  home = mkdtempSync(join(tmpdir(), 'tools-'));
  states.length = 0;
  release('1');
  // The servers outlive each test, so this also undoes the answers that an earlier test put in
  // place.
  for (const site of [near!, own!]) {
    site.requests.length = 0;
    site.answerOthers(({ path }) => {
      const file = join(home, 'site', path.replace('/download/', ''));
      return existsSync(file) ? { body: readFileSync(file) } : { status: 404 };
    });
  }
});
afterEach(async () => {
  // Stopping waits for the run under way and clears its timer, so nothing writes into the folder
  // while it is deleted.
  await tools.stop();
  rmSync(home, { recursive: true });
});

test('a fresh copy fetches its programs, and asks where it worked', async () => {
  near!.answerOthers(() => ({ status: 404 }));
  expect(open().status()).toMatchObject({ state: 'downloading', percent: 0 });
  await tools.ensure();
  expect(tools.status()).toMatchObject({ state: 'ready', percent: 100 });
  expect([program('mediamtx'), program('ffmpeg').slice(0, 8)]).toEqual(['mediamtx 1', 'ffmpeg 1']);
  // The 404 moves the shared site index from near to own, and mediamtx starts there instead of
  // asking near again.
  expect([asked(near!), asked(own!)]).toEqual([['ffmpeg'], ['ffmpeg', 'mediamtx']]);
  // Progress is capped at 99 while bytes arrive; only the last change, after the files are in
  // place, says 100.
  expect(states.slice(0, -1).every(({ percent }) => percent < 100)).toBe(true);
  expect(readdirSync(folder()).sort()).toEqual(['ffmpeg', 'mediamtx', 'pack.json']);
});

test('what went wrong is named, and nothing half-made is used', async () => {
  for (const site of [near!, own!])
    site.answerOthers(() => ({ body: Buffer.from('<html>Sign in to this Wi-Fi') }));
  await open().ensure();
  expect(tools.status()).toMatchObject({ state: 'failed', reason: 'damaged' });
  expect(readdirSync(folder())).toEqual([]);
  // A failed run leaves a retry timer behind, and afterEach stops only the tools opened last.
  await tools.stop();

  // A few bytes that would fill the drive.
  for (const site of [near!, own!])
    site.answerOthers(() => ({ body: brotliCompressSync(Buffer.alloc(50_000_000)) }));
  const write = vi.spyOn(WriteStream.prototype, 'write');
  await open().ensure();
  expect(tools.status()).toMatchObject({ state: 'failed', reason: 'damaged' });
  // ffmpeg 1 unpacks to 100,009 bytes (9 for the label, 100,000 for the x's). Each site's answer
  // is cut off once it passes that size, so two tries write about 200,000 bytes at most, not 50
  // million each.
  const written = write.mock.calls.reduce((sum, [chunk]) => sum + chunk.length, 0);
  write.mockRestore();
  expect(written).toBeLessThan(1_000_000);
  await tools.stop();

  await open({ sites: ['http://127.0.0.1:9/'] }).ensure();
  const { state, reason, retryAt } = tools.status();
  expect([state, reason]).toEqual(['failed', 'offline']);
  expect(retryAt).toBeGreaterThan(Date.now());
  await tools.stop();

  // The stall timer starts before the request, so a server that never answers is given up after 50
  // ms as well.
  near!.answerOthers(() => new Promise(() => {}));
  await open({ sites: [`${near!.address}/download/`], stallMs: 50 }).ensure();
  expect(tools.status()).toMatchObject({ reason: 'offline', error: 'the download stopped responding' });
  expect(reasonOf(Object.assign(new Error(), { code: 'ENOSPC' }))).toBe('disk');
  expect(reasonOf(Object.assign(new Error(), { code: 'EBUSY' }))).toBe('blocked');
});

test('programs that run are not replaced, what has arrived is kept, and what didn’t change isn’t fetched', async () => {
  await open().ensure();
  await tools.stop();
  // Only ffmpeg differs from release 1; mediamtx keeps its content and hash, so it must not be
  // fetched.
  release('2');
  let isRunning = false;
  own!.requests.length = near!.requests.length = 0;
  near!.answerOthers(({ path }) => {
    // The streamer goes live in the middle of it.
    isRunning = true;
    return { body: readFileSync(join(home, 'site', path.replace('/download/', ''))) };
  });
  // busy() is still false when the run begins and turns true with the first request, so the check
  // just before replacing is what holds the new ffmpeg back.
  await open({ busy: () => isRunning }).ensure();
  expect([tools.status().state, program('ffmpeg').slice(0, 8)]).toEqual(['ready', 'ffmpeg 1']);
  isRunning = false;
  await tools.ensure();
  expect(program('ffmpeg').slice(0, 8)).toBe('ffmpeg 2');
  // One request in total over both runs: the second finds the finished ffmpeg.download, whose size
  // and hash match, and only moves it into place.
  expect([asked(near!), asked(own!)]).toEqual([['ffmpeg'], []]);
  expect(readdirSync(folder()).sort()).toEqual(['ffmpeg', 'mediamtx', 'pack.json']);

  // A virus scanner took one.
  rmSync(join(folder(), 'mediamtx'));
  // This request sets isRunning again, yet the file goes in at once: busy() counts only while
  // every required program is there.
  await tools.ensure();
  await until(() => program('mediamtx') === 'mediamtx 1');
});

test('each processor of a Mac has its own pack, and no name leads out of the folder', () => {
  const mac = { platform: 'darwin', arch: 'arm64' } as const;
  expect(pickPack({ 'darwin-arm64': pack, 'darwin-x64': { ...pack, id: 'x' } }, mac)?.id).toBe(pack.id);
  expect(pickPack({ 'darwin-x64': pack }, mac)).toBeNull();
  // One bad name rejects the whole pack. The id at the top level makes this a single pack, so the
  // processor plays no part.
  expect(pickPack({ id: 'x', files: [{ ...pack.files[0], name: '../ffmpeg' }] })).toBeNull();
});
