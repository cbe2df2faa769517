/*
 * Checks the debug routes and the diagnostics routes with small objects in place of the store, the
 * logs and the shell. The serve helper mounts the debug routes with the sources that a test
 * chooses, and returns what was recorded and what the owner was told as arrays. The last test
 * mounts the diagnostics routes itself. All of them share one temporary folder, which is removed
 * at the end.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, expect, test } from 'vitest';
import { serveRoutes } from '../../../test/routes.ts';
import type { Store } from '../../store/index.ts';
import { mountDebugRoutes } from './debug.ts';
import { mountDiagnosticsRoutes } from './diagnostics.ts';

const folder = mkdtempSync(join(tmpdir(), 'debug-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));
/**
 * Does nothing until a server replaces it, so afterEach can call it even if none was started.
 */
let stop = async () => {};
afterEach(() => stop());

type Sources = Parameters<typeof mountDebugRoutes>[1]['sources'];

async function serve({ packaged = false, sources = {} as Sources, ring = [] as object[] } = {}) {
  const crashes: Record<string, unknown>[] = [];
  const told: unknown[] = [];
  // Token and client id have the same text, so one search of an answer finds either.
  const slice = { tokens: { access_token: 'PLAIN' }, user: { login: 'me' }, clientId: 'PLAIN' };
  const served = await serveRoutes((route, _, app) =>
    mountDebugRoutes(route, {
      app,
      packaged,
      store: { twitchAuth: slice, twitchBotAuth: {}, spotifyAuth: {}, youtubeAuth: {} } as unknown as Store,
      hub: { chatRing: () => ring as never },
      crashLogger: {
        record: (_channel, crash) => crashes.push(crash),
        dir: () => folder,
        // The day in the name is fixed, so the file that a test writes is found on whatever day it
        // runs.
        pathFor: channel => join(folder, `${channel}-2026-01-31.jsonl`),
      },
      tellOwner: crash => told.push(crash),
      sources,
    }),
  );
  stop = async () => void (await served.stop());
  return { ...served, crashes, told };
}

test('an installed build shows nothing of its inside, but still takes crashes', async () => {
  const { send, crashes, told } = await serve({ packaged: true });
  // The last path is no route at all: an installed build answers known and unknown paths alike.
  for (const path of ['logs', 'auth-state', 'anything/else']) {
    expect(await send(`GET /api/debug/${path}`)).toMatchObject({ status: 404, body: { error: 'not found' } });
  }
  // Lies outside /api/debug, so it still answers, with zero as there is no source.
  expect((await send('GET /api/tiktok/catalog')).body).toEqual({ connected: false, count: 0 });
  // Each field tries one rule: the message is cut from 10,000 to 4000 characters, an extra that is
  // no object is dropped, and an empty url becomes null.
  const crash = { kind: 'windowError', message: 'm'.repeat(10_000), extra: 'no object', url: '' };
  expect((await send('POST /api/log/crash', crash)).status).toBe(204);
  expect((await send('POST /api/log/crash', { kind: 'unhandledRejection' })).status).toBe(204);
  expect(crashes).toMatchObject([{ message: 'm'.repeat(4000), url: null }, { source: 'renderer' }]);
  expect(crashes[0]).not.toHaveProperty('extra');
  // Both crashes were recorded, but the owner is told of one.
  expect(told).toHaveLength(1);
});

test('signs of life are told without a token', async () => {
  const { send } = await serve();
  const { text, body } = await send('GET /api/debug/auth-state');
  expect(text).not.toContain('PLAIN');
  expect(body.twitchAuth).toMatchObject({ hasTokens: true, clientIdSet: true, userLabel: 'me' });
});

// The ring holds 120 chats, more than the 100 that are given at most. Zero and text end at 100 as
// 500 does, while -5 is raised to 1. Names match whatever their case, and total counts the ring
// before any filter.
test.each([
  ['limit=0', 100],
  ['limit=abc', 100],
  ['limit=500', 100],
  ['limit=-5', 1],
  ['platform=Kick&limit=7', 7],
  ['user=NOBODY', 0],
])('the last chats with %s are %i', async (query, count) => {
  const ring = Array.from({ length: 120 }, () => ({ platform: 'kick', user: 'Ann' }));
  const { send } = await serve({ ring });
  expect((await send(`GET /api/debug/last-chats?${query}`)).body).toMatchObject({ count, total: 120 });
});

test('a song revoked within half a minute counts as a wrong pick of the search', async () => {
  const song = { user: 'Ann', track: 'Blue', artist: 'X' };
  // 30,000 ms still counts as within half a minute, 31,000 no longer. The revoke entries have no
  // query, so 'blu' has to come from the queued entry of the same song.
  const entries = [
    { ...song, outcome: 'queued', query: 'blu', at: 1 },
    { ...song, outcome: 'revoke', ageMs: 30_000, at: 2 },
    { ...song, outcome: 'revoke', ageMs: 31_000, at: 3 },
  ];
  const { send } = await serve({ sources: { musicAudit: () => entries } });
  // The filter narrows only the count. Summary and wrong picks are still made from all three
  // entries, or the revokes would be missing.
  expect((await send('GET /api/debug/music-audit?outcome=QUEUED')).body).toMatchObject({
    count: 1,
    summary: { queued: 1, revoke: 2 },
    likelyWrongPicks: [{ user: 'Ann', query: 'blu', revokedAfterMs: 30_000 }],
  });
});

test('a decoded message in memory and in the file is one', async () => {
  const entry = (at: number, typeName: string) => ({ at, typeName, user: 'Ann' });
  // 'damaged' is valid JSON but no object, and the last line breaks off as if writing had stopped
  // midway. Both are skipped, which leaves two entries in the file.
  const lines = [entry(1, 'Chat'), 'damaged', entry(2, 'Odd')].map(line => JSON.stringify(line));
  writeFileSync(join(folder, 'tiktok-decoded-2026-01-31.jsonl'), `${lines.join('\n')}\n{"half`);
  const tiktok = {
    // The entry at 1 is in the file as well: 2 in memory and 2 in the file make 3, not 4.
    getDecodedTypeLog: () => [entry(3, 'Chat'), entry(1, 'Chat')],
    // 'Odd' is not among the handled types, so the summary names it, although it stands only in
    // the file.
    getDecodedTypeStats: () => ({ handledTypes: ['Chat'] }),
  };
  const { send } = await serve({ sources: { tiktok } });
  // 'yesterday' is no day in the expected form, so the file that pathFor names is read. 'ann'
  // matches 'Ann'.
  const { body } = await send('GET /api/debug/tiktok-decoded-types?date=yesterday&user=ann');
  expect(body).toMatchObject({ memCount: 2, fileCount: 2, count: 3, summary: { unhandledTypes: ['Odd'] } });
  // A well-formed day picks a file of its own. That file doesn't exist, which gives a count of
  // zero and no error.
  const other = await send('GET /api/debug/tiktok-decoded-types?date=2026-02-01');
  expect(other.body).toMatchObject({ fileCount: 0, fileSource: expect.stringContaining('2026-02-01') });
});

test('only the app’s own folders open, and logs kept forever are not removed', async () => {
  const opened: string[] = [];
  const pruned: unknown[] = [];
  const data = join(folder, 'data');
  mkdirSync(data);
  const served = await serveRoutes(route =>
    mountDiagnosticsRoutes(route, {
      store: { filePath: () => join(data, 'config.json'), flushNow: () => true },
      thisPc: { diagnostics: async () => ({}) as never },
      logs: { state: async () => ({}), run: async (days: number) => pruned.push(days) } as never,
      shell: { openPath: async path => ({ ok: opened.push(path) > 0 }) },
    }),
  );
  stop = async () => void (await served.stop());
  expect((await served.send('POST /api/diagnostics/open/backups')).body).toEqual({ ok: true });
  expect(opened).toEqual([join(data, 'backups')]);
  // The test made only the data folder, so the route has to create backups before opening it.
  expect(existsSync(opened[0]!)).toBe(true);
  // An inherited name must not pass for one of the known folders.
  expect(await served.send('POST /api/diagnostics/open/constructor')).toMatchObject({ status: 404 });
  // Zero, negative numbers, text and nothing at all are refused before the logs are touched.
  for (const days of [0, -5, 'abc', undefined]) {
    expect((await served.send('POST /api/diagnostics/logs/prune', { days })).status).toBe(400);
  }
  await served.send('POST /api/diagnostics/logs/prune', { days: 3.7 });
  // 3.7 is rounded down to whole days. As the list holds nothing else, the refused calls removed
  // no logs.
  expect(pruned).toEqual([3]);
});
