/*
 * Runs the real notice centre against a temporary folder, a fake clock and a stub shell, and
 * checks which rows, frames and pop-ups come out. `open` builds a centre on the folder, so a
 * second call within a test acts as a restart that reads what `saveAll` wrote. The last two tests
 * feed the centre through `ingestSiteNotice` and `tellOfKeptFiles`. Times are moved by hand, which
 * lets a test stand exactly on the edge of a cooldown.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fill } from '#shared/fill.ts';
import { keeperIn, saveAll } from '../../test/keeper.ts';
import type { Stuck } from '../lib/keeper.ts';
import type { Damage } from '../lib/keptFile.ts';
import { createNotifications, ingestSiteNotice, type Notifications, tellOfKeptFiles } from './index.ts';

const HOUR = 3_600_000;
let userDataDir: string;
let centre: Notifications;
/**
 * The streamer's saved choices. The centre asks for them at every notice, so a test may change
 * them without a restart.
 */
let saved: unknown;
const frames: string[] = [];
const popups: { title: string; silent?: boolean }[] = [];

function open() {
  centre = createNotifications({
    keeper: keeperIn(userDataDir),
    // `push` returns the new length, which is above zero, so the stub shell below reports each
    // pop-up as shown.
    broadcast: type => frames.push(type),
    shell: { notify: popup => popups.push(popup) > 0, windows: () => [] },
    choices: () => saved,
  });
}

beforeEach(() => {
  // A moment in January 2027, which the test of damaged files looks for in its text.
  vi.useFakeTimers({ now: 1_800_000_000_000 });
  userDataDir = mkdtempSync(join(tmpdir(), 'notices-'));
  saved = undefined;
  // Emptied in place, since the stubs push into these same arrays.
  frames.length = popups.length = 0;
  open();
});
afterEach(async () => {
  vi.useRealTimers();
  rmSync(userDataDir, { recursive: true, force: true, maxRetries: 5 });
});

/**
 * With the default of 0 no age is below the cooldown, so a repeat is never silent and brings an
 * active row back.
 */
const drop = (body: string, cooldownMs = 0) =>
  centre.add({ kind: 'drop', title: 'Kick dropped', body, dedupKey: 'local:drop:kick', cooldownMs });

test('within its cooldown a repeat only counts, unless the problem was over in between', () => {
  const row = drop('one')!;
  centre.resolveByKey('local:drop:kick');
  // 15 minutes are within the hour, but the row was solved, so it returns unread instead of just
  // counting.
  vi.advanceTimersByTime(HOUR / 4);
  expect(drop('again', HOUR)).toMatchObject({ id: row.id, dismissedAt: 0, readAt: 0, body: 'again' });
  expect(centre.unreadCount()).toBe(1);
  // What the streamer has seen off stays away, as long as it is the same trouble.
  centre.dismiss(row.id);
  frames.length = 0;
  // Age runs from `createdAt`, which the return set anew: 30 minutes, still within the hour. The
  // silent repeat sends no frame.
  vi.advanceTimersByTime(HOUR / 2);
  expect(drop('two', HOUR)).toMatchObject({
    id: row.id,
    repeatCount: 3,
    body: 'two',
    createdAt: row.createdAt,
    lastAt: Date.now(),
  });
  expect([frames, popups.length]).toEqual([[], 1]);
  centre.resolveByKey('local:drop:kick');
  expect(drop('lost once more', HOUR)).toMatchObject({ id: row.id, repeatCount: 4, dismissedAt: 0 });
  expect(centre.unreadCount()).toBe(1);
  centre.dismiss(row.id);

  // An age of exactly one hour is no longer below the cooldown, and a dismissed row isn't active,
  // so a new row is made.
  vi.advanceTimersByTime(HOUR);
  expect(drop('three', HOUR)).toMatchObject({ id: row.id + 1, repeatCount: 1 });
});

test('past its cooldown an active row comes back unread, without a second pop-up', () => {
  const row = drop('one')!;
  centre.markRead(row.id);
  vi.advanceTimersByTime(HOUR);
  expect(drop('two')).toMatchObject({ id: row.id, repeatCount: 2, readAt: 0, createdAt: Date.now() });
  expect(centre.unreadCount('system')).toBe(1);
  expect(frames).toEqual(['notification', 'notification:update', 'notification']);
  expect(popups).toHaveLength(1);
});

test('a problem pops up again after 6 hours, or an hour after the last time once it was solved', () => {
  drop('one');
  // One millisecond short of 6 hours. The refused pop-up mustn't restart the wait, or the next
  // millisecond wouldn't bring one.
  vi.advanceTimersByTime(6 * HOUR - 1);
  drop('still');
  expect(popups).toHaveLength(1);
  vi.advanceTimersByTime(1);
  drop('again');
  expect(popups).toHaveLength(2);

  centre.resolveByKey('local:drop:kick');
  expect(centre.list()).toEqual([]);
  vi.advanceTimersByTime(HOUR - 1);
  drop('too soon');
  expect(popups).toHaveLength(2);
  // The memory outlives a restart.
  saveAll();
  open();
  // Completes the hour that began before the restart.
  vi.advanceTimersByTime(1);
  drop('now');
  expect(popups).toHaveLength(3);
});

test('a clock that is put back silences nothing', () => {
  drop('one', HOUR);
  // The row now lies 5 hours in the future. Its negative age doesn't count as recent, so the
  // repeat is announced.
  vi.setSystemTime(Date.now() - 5 * HOUR);
  expect(drop('two', HOUR)).toMatchObject({ body: 'two', createdAt: Date.now() });
  expect(popups).toHaveLength(2);
});

test("the streamer's switches decide where a notice shows", () => {
  saved = { sound: false, bell: { stats: false }, popup: { overlayTooBig: true, unstable: false } };
  const add = (kind: string, more = {}) => centre.add({ kind: kind as 'stats', title: kind, ...more });
  // The bell is off for this kind, so there is no row, yet the pop-up is decided apart from it and
  // still shows.
  expect(add('stats')).toBeNull();
  add('overlayTooBig');
  add('unstable');
  add('bugFixed', { popup: false });
  // An unknown kind is treated like none: it gets a row, but pops up only with `desktopNotify`, as
  // the next one does.
  add('a kind of the future');
  add('another', { desktopNotify: true });
  expect(popups.map(popup => [popup.title, popup.silent])).toEqual([
    ['stats', true],
    ['another', true],
  ]);
  expect(centre.list()).toHaveLength(5);

  saved = { popups: false };
  add('drop');
  expect(popups).toHaveLength(2);
  // Goes past the main switch that has just held back the drop.
  expect(centre.testPopup('Test', '')).toBe(true);
});

test('the list is bounded, and no id is ever used twice', async () => {
  // One more than the list holds, so the first row falls out. Limits are clamped too: 0 still
  // gives one row.
  for (let n = 1; n <= 101; n++) centre.add({ title: String(n) });
  expect(centre.list({ limit: 1000 })).toHaveLength(100);
  expect(centre.list({ limit: 0 })).toHaveLength(1);
  expect(centre.markAllRead('alert')).toEqual({ touched: 0 });
  expect(centre.markAllRead()).toEqual({ touched: 100 });
  centre.clearAll();
  await saveAll();
  open();
  // No rows are left to derive an id from, so 102 must come from the saved `nextId`.
  expect(centre.add({ title: 'next' })?.id).toBe(102);
});

test('a burst of repeats writes one file, and the count is not lost', async () => {
  drop('one');
  await saveAll();
  const path = join(userDataDir, 'notifications.json');
  const before = readFileSync(path, 'utf8');
  for (let n = 0; n < 50; n++) drop(`repeat ${n}`, HOUR);
  // Silent repeats don't write at once; `saveAll` then puts down 1 + 50 = 51.
  expect(readFileSync(path, 'utf8')).toBe(before);
  await saveAll();
  expect(JSON.parse(readFileSync(path, 'utf8')).notifications[0].repeatCount).toBe(51);
});

test('rows from before there were kinds get theirs; a damaged file starts an empty list', () => {
  const path = join(userDataDir, 'notifications.json');
  // These rows carry nothing but an id and a key, so the kind has to come from the key's prefix.
  // The null entry is dropped.
  const rows = ['auth_fail:kick', 'session-ai:5', 'site:drop:x'].map((_dedupKey, id) => ({ id, _dedupKey }));
  writeFileSync(path, JSON.stringify({ nextId: 1, notifications: [null, ...rows] }));
  open();
  expect(centre.list().map(row => row.kind)).toEqual(['signedout', 'stats', null]);

  writeFileSync(path, '{"half":');
  open();
  expect(centre.list()).toEqual([]);
});

test('a stream alert of the service is raised once and cleared by its key', () => {
  const alert = { kind: 'drop', title: 'Kick dropped', body: 'x'.repeat(500), key: 'kick' };
  ingestSiteNotice(alert, centre);
  ingestSiteNotice(alert, centre);
  // In turn: no object, a bare string, a kind the service may not raise, and an empty title.
  for (const odd of [null, 'drop', { ...alert, kind: 'stats' }, { ...alert, title: '', key: 'other' }]) {
    expect(ingestSiteNotice(odd, centre)).toBeNull();
  }
  const [row, ...others] = centre.list();
  expect(others).toEqual([]);
  expect(row).toMatchObject({ repeatCount: 2, _dedupKey: 'site:drop:kick', category: 'alert' });
  expect(row?.body).toHaveLength(400);
  // Needs no title, because `resolved` is looked at first.
  ingestSiteNotice({ kind: 'drop', key: 'kick', resolved: true }, centre);
  expect(centre.list()).toEqual([]);
});

test('what waits for a full disk is told until it is over, and what was damaged at once', async () => {
  const home = '/home/ann/Sendaro';
  const keeper = {
    stuck: () => stuck,
    damages: () => damages,
    onTrouble(listener: () => void) {
      tell = listener;
    },
  };
  // Declared after the stub that uses them, which works because its methods aren't called before
  // `open` below.
  let tell = () => {};
  let stuck: Stuck[] = [{ subject: 'chat', path: '/media/big/chat.jsonl', why: 'ENOSPC' }];
  const damages: Damage[] = [{ subject: 'points', path: `${home}/bot-data.json`, copyFrom: Date.now() }];
  // Hides the outer `open`: this one starts the watch anew, while the centre and its rows stay.
  const open = () => tellOfKeptFiles(keeper, centre, (text, values) => fill(text, values));
  const bodies = () => centre.list().map(({ body }) => body);
  open();
  expect(bodies()).toEqual([expect.stringMatching(/copies: viewers' points \(.*2027/)]);
  tell();
  expect(bodies()).toContainEqual(
    expect.stringMatching(/^Not saved yet: chat log\. There is no room .* \/media\/big\./),
  );
  damages.push({ subject: 'streams', path: `${home}/sessions.json`, copyFrom: null });
  // An empty list resolves the unsaved notice, which leaves the damage row alone in the list.
  stuck = [];
  tell();
  expect(bodies()).toEqual([expect.stringContaining('begin anew: stream statistics.')]);

  const place = `${home}/config.json`;
  damages.push({ subject: 'settings', path: place, copyFrom: null, leftAt: `${home}/last.json` });
  tell();
  expect(bodies()[0]).toMatch(`copy ${home}/last.json to ${place}. Sendaro opened`);
  // The settings have no copy either, but mustn't be listed among what begins anew, as their old
  // file can still be fetched.
  expect(bodies()[0]).toMatch(/begin anew: stream statistics\.$/);

  stuck = [{ subject: 'settings', path: place, why: 'EPERM' }];
  tell();
  // A locked file is named by its full path, where a full drive is named by folder.
  expect(bodies()).toContainEqual(expect.stringContaining(`program: ${home}/config.json.`));
  expect(centre.unreadCount()).toBe(2);
  // The run ends before it is over, and the next one finds something else.
  vi.advanceTimersByTime(HOUR);
  // The hour that passed gives the second watch another key, so the unread damage notice of the
  // first stays beside the new one.
  damages.splice(0, 3, { subject: 'notes', path: `${home}/viewer-notes.json`, copyFrom: null });
  open();
  expect(bodies()).toEqual([
    expect.stringContaining('begin anew: notes on viewers.'),
    expect.stringContaining('begin anew: stream statistics.'),
  ]);
  expect(centre.unreadCount()).toBe(2);
});
