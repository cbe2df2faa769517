/*
 * Drives the store of stream reports through real files in a temporary folder. A test feeds it
 * relay states with hand-picked times by `follow`, waits for `saved` or `end`, and then compares
 * what the store answers with what lies on disk. Calling `open` again on the same folder plays a
 * restart of the app. The variables at the top are read through callbacks at the moment of the
 * call, so a test can end a stream or make it private between two steps.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ENGLISH } from '#shared/relay/dropWords.ts';
import { keeperIn, saveAll } from '../../../test/keeper.ts';
import { createKeptReports } from './keptReports.ts';
import type { ReportedDestination } from './report/recording.ts';

let folder: string;
/**
 * `beforeEach` doesn't reset this one, so a value that a test leaves here reaches the next test.
 * Whoever needs `null` has to set it.
 */
let running: { id: number; startedAt: number; isOver: boolean } | null = null;
let isPrivate = false;
const told: string[] = [];

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'reports-'));
  // Emptied in place, as `notify` pushes into this same array.
  told.length = 0;
});
afterEach(() => rmSync(folder, { recursive: true, maxRetries: 5 }));

const open = () =>
  createKeptReports({
    keeper: keeperIn(folder),
    stream: () => running,
    isPrivate: () => isPrivate,
    notify: (text, tone) => void told.push(`${tone}: ${text}`),
    onKept() {},
    ...ENGLISH,
  });
const destinations = [
  { id: 'd', platform: 'rumble', name: '', feed: 'main', state: 'live' },
] as ReportedDestination[];

/** Two minutes on Rumble, which began at `at`. */
async function stream(reports: ReturnType<typeof open>, at: number) {
  const main = { since: at, online: true, kbps: 1, holdingSince: 0 };
  reports.follow({ feeds: { main }, destinations }, at);
  // No feed is left, so the picture ends after 120 seconds. With `running` at null the stream
  // can't go on, and the report is told at once.
  reports.follow({ feeds: {}, destinations }, at + 120_000);
  await reports.saved();
}

test('a report that lacks a part costs itself alone', async () => {
  await stream(open(), 1_000_000);
  const path = join(folder, 'relay', 'reports.json');
  const [sound] = JSON.parse(readFileSync(path, 'utf8'));
  // Four entries that `isWhole` turns down: a `health` without its list of events, an object
  // without a start, and two that are no objects.
  const odd = [{ ...sound, health: {} }, {}, null, 5];
  writeFileSync(path, JSON.stringify([...odd, sound]));
  // The open report is broken the same way, so `isRecording` refuses it, and the start has nothing
  // to go on with.
  writeFileSync(join(folder, 'relay', 'open-report.json'), JSON.stringify({ ...sound, health: {} }));
  const reports = open();
  expect(reports.all().reports).toEqual([sound]);
  await stream(reports, 2_000_000);
  expect(reports.all().reports).toHaveLength(2);
});

test('reports outlive the app, and what goes into each frame has no timeline', async () => {
  const before = open();
  // One more than the 30 that are kept. The starts lie 1,000,000 ms apart and a stream lasts
  // 120,000, so none runs into the next.
  for (let streams = 1; streams <= 31; streams++) await stream(before, streams * 1_000_000);
  expect(told.at(-1)).toBe('info: Stream report: no drops on Rumble.');

  const reports = open();
  await reports.saved();
  // The newest comes first: 31 down to 2, as the first stream has fallen out.
  expect(reports.all().reports.map(({ startedAt }) => startedAt / 1_000_000)).toEqual(
    Array.from({ length: 30 }, (_, index) => 31 - index),
  );
  expect(reports.last()).toMatchObject({ startedAt: 31_000_000, health: { sampleMs: 10_000 } });
  expect(reports.last()!.health).not.toHaveProperty('samples');
});

test('a timeline that nobody has opened yet says how much it tells', async () => {
  const reports = open();
  const main = { since: 5, online: true, kbps: 1, holdingSince: 0 };
  // The states come at 5, 60,005 and 120,005 ms. Losing the connection and getting it back make
  // two events, and just the first of them is a problem.
  for (const [minute, state] of ['live', 'reconnecting', 'live'].entries()) {
    reports.follow(
      { feeds: { main }, destinations: [{ ...destinations[0]!, state }] as never },
      5 + minute * 60_000,
    );
  }
  reports.follow({ feeds: {}, destinations }, 200_000);
  await reports.saved();
  expect(reports.last()!.health.counts).toEqual({ events: 2, problems: 1 });
});

test('reports of older versions, which have no timeline, stay', async () => {
  mkdirSync(join(folder, 'relay'));
  // Neither `platforms` nor `health` is there. Both are checked only where they exist, so these
  // entries pass.
  writeFileSync(join(folder, 'relay', 'reports.json'), '[{"startedAt":2},{"startedAt":1}]');
  const reports = open();
  expect([reports.all().reports.length, reports.last()]).toMatchObject([2, { startedAt: 2 }]);
  await stream(reports, 5);
  expect(open().all().reports).toHaveLength(3);
});

test('a damaged list is set aside, not written over', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  mkdirSync(join(folder, 'relay'));
  writeFileSync(join(folder, 'relay', 'reports.json'), '[{"startedAt":1');
  await stream(open(), 5);
  // The cut-off text has to survive under the new name, while `reports.json` starts afresh with
  // the one new report.
  const aside = readdirSync(join(folder, 'relay')).find(name => name.startsWith('reports.json.corrupt-'))!;
  expect(readFileSync(join(folder, 'relay', aside), 'utf8')).toBe('[{"startedAt":1');
  expect(JSON.parse(readFileSync(join(folder, 'relay', 'reports.json'), 'utf8'))).toHaveLength(1);
});

test('one stream has one report, told once it is over, whatever broke off or was closed meanwhile', async () => {
  const at = (minute: number) => 1_000_000 + minute * 60_000;
  const main = { since: 5, online: true, kbps: 1, holdingSince: 0 };
  const sends = { feeds: { main }, destinations };
  running = { id: 7, startedAt: 1_000_000, isOver: false };
  const before = open();
  // Twenty minutes before the start, a private test sends the same feed. It is taken as nothing at
  // all, so the report begins at minute 0.
  isPrivate = true;
  before.follow(sends, at(-20));
  isPrivate = false;
  before.follow(sends, at(0));
  before.follow({ feeds: {}, destinations }, at(10));
  // The picture ended, but stream 7 isn't over, so its report is held back here and nobody is
  // told.
  expect(before.complete()).toEqual([]);
  before.follow(sends, at(11));
  before.follow({ feeds: {}, destinations }, at(20));
  await before.end();
  expect(told).toEqual([]);

  const after = open();
  await after.saved();
  after.follow(sends, at(22));
  expect(after.all().reports).toEqual([]);
  after.follow({ feeds: {}, destinations }, at(30));
  running.isOver = true;
  after.follow({ feeds: {}, destinations }, at(33));
  // `notify` runs only after the promise of the write has settled, hence the polling.
  await expect.poll(() => told).toEqual(['info: Stream report: OBS dropped.']);
  const [report, ...others] = after.complete();
  expect(others).toEqual([]);
  // The minute from 10 to 11 is OBS's one drop. The gap from 20 to 22 spans the restart and isn't
  // counted against OBS.
  expect(report).toMatchObject({ startedAt: at(0), endedAt: at(30), obsDrops: 1, goneMs: 60_000 });
  // 10 minutes up to the drop, 9 up to the restart and 8 after it make 27.
  expect(report!.platforms).toMatchObject([{ liveMs: 27 * 60_000, cut: 'sender', drops: 0 }]);
  expect(report!.findings[0]!.text).toMatch(
    /^OBS stopped sending once, and viewers had no picture for 1 minute/,
  );

  // The next one has nothing to do with it.
  running = null;
  await stream(after, at(60));
  expect(after.complete()).toHaveLength(2);
});

test('a stream keeps one report though the PC’s clock is put right after it broke off', async () => {
  const at = (minute: number) => 1_000_000 + minute * 60_000;
  const sends = { feeds: { main: { since: 5, online: true, kbps: 1, holdingSince: 0 } }, destinations };
  running = { id: 7, startedAt: 1_000_000, isOver: false };
  const reports = open();
  const steps = [
    [sends, 5],
    [{ feeds: {}, destinations }, 10],
    [sends, 11],
    // Three minutes are taken back.
    [sends, 8],
  ] as const;
  for (const [status, minute] of steps) reports.follow(status, at(minute));
  // The start moves back by the same three minutes, from 5 to 2. The part filed at minute 10 has
  // to move along, or it would show up as a second report beside the current one.
  expect(reports.all()).toMatchObject({ reports: [], current: { startedAt: at(2) } });
  reports.follow({ feeds: {}, destinations }, at(12));
  expect(reports.all().reports).toMatchObject([{ startedAt: at(2), endedAt: at(12) }]);
  await reports.end();
  running = null;
});

test.each([true, false])('a crash leaves the report of the stream (which goes on: %s)', async goesOn => {
  const at = (minute: number) => 1_000_000 + minute * 60_000;
  const sends = { feeds: { main: { since: 5, online: true, kbps: 1, holdingSince: 0 } }, destinations };
  running = { id: 7, startedAt: 1_000_000, isOver: false };
  const before = open();
  for (let minute = 0; minute <= 10; minute++) before.follow(sends, at(minute));
  // Nobody calls `end`, as in a crash. The next start finds what was noted last, at minute 10 and
  // still without an end.
  await saveAll();

  const after = open();
  if (goesOn) {
    after.follow(sends, at(12));
    after.follow({ feeds: {}, destinations }, at(20));
  }
  expect(told).toEqual([]);
  running.isOver = true;
  after.follow({ feeds: {}, destinations }, at(23));
  await expect.poll(() => told).toEqual(['info: Stream report: it broke off on this PC.']);
  const [report] = after.complete();
  // Going on adds minutes 12 to 20 to the first ten, which makes 18. Otherwise the report ends
  // where the last note was made.
  expect(report).toMatchObject({
    startedAt: at(0),
    endedAt: at(goesOn ? 20 : 10),
    obsDrops: 0,
    platforms: [{ liveMs: (goesOn ? 18 : 10) * 60_000 }],
  });
  const gap = [
    { type: 'relay_dropped', at: at(10) },
    { type: 'relay_back', at: at(12), ms: 120_000 },
  ];
  expect(report!.health.events).toEqual(goesOn ? gap : []);
  await saveAll();
  // Once the report is told, nothing is left to go on with, and a later start must not pick it up
  // again.
  expect(readFileSync(join(folder, 'relay', 'open-report.json'), 'utf8')).toBe('null');
});

test('the report that an older version finished in mid-stream goes on', async () => {
  const at = (minute: number) => 1_000_000 + minute * 60_000;
  running = null;
  // Filed as finished at minute 2 while no stream was known, so the open file holds nothing for
  // the next start.
  await stream(open(), at(0));
  await saveAll();

  // This stream began before the filed report ended and isn't over. That is what makes the newest
  // report count as its beginning.
  running = { id: 7, startedAt: at(0), isOver: false };
  const after = open();
  const main = { since: 5, online: true, kbps: 1, holdingSince: 0 };
  after.follow({ feeds: { main }, destinations }, at(3));
  expect(after.all()).toMatchObject({ reports: [], current: { startedAt: at(0) } });
  after.follow({ feeds: {}, destinations }, at(10));
  await after.end();
  running = null;
  // Minutes 0 to 2 and 3 to 10 make nine. The minute between them isn't a drop of OBS.
  expect(after.all().reports).toMatchObject([
    { startedAt: at(0), endedAt: at(10), obsDrops: 0, platforms: [{ liveMs: 9 * 60_000, cut: 'sender' }] },
  ]);
});
