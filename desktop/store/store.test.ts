/*
 * Tries the store on real files in a folder made anew for each test: what a start reads, what a
 * save writes, and what becomes of copies and pictures. `start` opens a store on the same folder
 * as the one before, so a second call stands for a restart of the app. What was saved is then read
 * from the new store, or from the disk itself through `onDisk` and `copies`.
 */
import {
  copyFileSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { newUserData, storeIn } from '../../test/store.ts';
import { createKeeper } from '../lib/keeper.ts';
import { listRollingBackups } from './rollingCopies.ts';
import type { Store } from './types.ts';

let userData: string;
let remove: () => void;
let opened: Store[];
beforeEach(() => {
  ({ userData, remove } = newUserData());
  mkdirSync(userData);
  opened = [];
});
afterEach(() => {
  // Stores that `start` has closed already are still in the list, so `close` must bear a second
  // call. It comes before the folder is removed.
  for (const store of opened) store.close();
  remove();
});

const config = () => join(userData, 'config.json');
const onDisk = () => JSON.parse(readFileSync(config(), 'utf8'));
/**
 * The paths come newest first, which the tests that list sizes count on.
 */
const copies = () => listRollingBackups(join(userData, 'backups'));

/** Starts the store as the app does; a store that was open before ends first. */
function start(options?: Parameters<typeof storeIn>[1]): Store {
  opened.at(-1)?.close();
  const store = storeIn(userData, options);
  store.init();
  opened.push(store);
  return store;
}

/** Puts a sound copy in the backups folder, newer ones with a later day. */
function backup(day: string, content: string) {
  mkdirSync(join(userData, 'backups'), { recursive: true });
  // The hour is fixed, so the day alone decides the order: '02' gives config-20260102-120000.json.
  writeFileSync(join(userData, 'backups', `config-202601${day}-120000.json`), content);
}
/**
 * `more` lands beside `settings`, at the top of the file.
 */
const saved = (settings: object, more = {}) =>
  JSON.stringify({ meta: { schemaVersion: 6 }, settings, ...more });

test('a fresh install is on disk at once, knows its birthday, and makes no copy of itself', () => {
  const store = start();
  expect(onDisk().meta).toMatchObject({ schemaVersion: 6, firstVersion: '1.2.3' });
  // A null would count as 0 here and fail the test, as the difference would be all the time since
  // 1970.
  expect(Date.now() - store.joinedAt!).toBeLessThan(10_000);
  expect(copies()).toEqual([]);
});

test.each([
  ['half a file', '{"settings": {'],
  ['a list', '[]'],
  ['null', 'null'],
  ['an empty file', ''],
])('a damaged config (%s) gives way to the newest sound copy, and is kept', (_, damaged) => {
  backup('01', saved({ fontSize: 11 }));
  backup('02', saved({ fontSize: 22 }));
  // The newest copy by name is damaged itself, so the search has to go on to the 22 of day 02.
  backup('03', '{"settings":');
  writeFileSync(config(), damaged);

  expect(start().settings.fontSize).toBe(22);
  expect(onDisk().settings.fontSize).toBe(22);
  const aside = readdirSync(userData).find(name => name.includes('.corrupt.'));
  expect(readFileSync(join(userData, aside!), 'utf8')).toBe(damaged);
});

test('a config that was cut in half opens as it was before its last save', () => {
  const before = start();
  // Each flush is a write of its own: the file ends with 23, and the state before it is 22.
  for (const fontSize of [21, 22, 23]) {
    before.updateSettings({ fontSize });
    before.flushNow();
  }
  // The file has to be longer than 5000 characters, or the cut would leave it whole.
  writeFileSync(config(), readFileSync(config(), 'utf8').slice(0, 5000));
  expect(start().settings.fontSize).toBe(22);
});

test('a damaged config that was moved aside, but never got a successor, is no fresh install', () => {
  backup('01', saved({ fontSize: 11 }));
  // There is no config.json at all here, just this file and the copy from which the 11 comes.
  writeFileSync(`${config()}.corrupt.1700000000000.bak`, '{"half":');
  expect(start().settings.fontSize).toBe(11);
});

test('a config that was taken away begins anew, and tells where its last version is safe', () => {
  const before = start();
  for (const fontSize of [21, 22]) {
    before.updateSettings({ fontSize });
    before.flushNow();
  }
  before.close();
  rmSync(config());
  const keeper = createKeeper({ folder: () => userData });
  const after = start({ keeper });
  expect(after.settings.fontSize).not.toBe(22);
  // Without a report `leftAt` is empty, and copying from it further down throws.
  const [{ leftAt = '' } = {}] = keeper.damages();
  // Three more saves, so that `leftAt` has to lie where later versions don't overwrite it.
  for (const fontSize of [31, 32, 33]) {
    after.updateSettings({ fontSize });
    after.flushNow();
  }
  after.close();
  copyFileSync(leftAt, config());
  // The version kept is the one before the last save, hence 21; the 22 went with the removed file.
  expect(start().settings.fontSize).toBe(21);
});

test('the first start takes over the config that the app had under its earlier name', () => {
  // The earlier folder lies beside `userData`, which exists by now but holds no config.
  mkdirSync(join(userData, '..', 'Ostrell'));
  writeFileSync(join(userData, '..', 'Ostrell', 'config.json'), saved({ fontSize: 33 }));
  expect(start().settings.fontSize).toBe(33);
});

test('without any sound copy an existing install keeps the defaults it grew up with', () => {
  writeFileSync(config(), 'nothing of use');
  const store = start();
  // Null means that nobody knows the day of the first start; a fresh install has a number here.
  expect(store.joinedAt).toBeNull();
  expect(store.settings.keywords).toContain('good boy');
  expect(store.settings.relay.where).not.toBe('pc');
});

test('a changed default reaches old installs only where nothing was saved and no pin holds it back', () => {
  const destinations = [{ id: 'a', platform: 'twitch' }];
  // `relay` stands beside `settings` in this older shape. Its one destination is what keeps
  // `where` at 'pc'; without it the second start below gets 'cloud'.
  const older = { meta: { schemaVersion: 4 }, relay: { destinations }, settings: { keywords: [] } };
  writeFileSync(config(), JSON.stringify(older));
  expect(start().settings).toMatchObject({ keywords: [], newsFresh: false, relay: { where: 'pc' } });

  // The store from above is still open, and closing it writes what is waiting. It must have
  // nothing to write by now, or `start` would lose this file.
  writeFileSync(config(), JSON.stringify({ ...older, relay: {} }));
  expect(start().settings.relay.where).toBe('cloud');
});

test('a change that a full disk refused is written as soon as there is room', async () => {
  const complaint = vi.spyOn(console, 'warn');
  const keeper = createKeeper({ folder: () => userData });
  const store = start({ keeper });
  const stuck = () => keeper.stuck().map(({ subject }) => subject);
  // A folder with the name of the temporary file makes each write fail, much as a full disk would.
  const blocker = `${config()}.tmp`;
  mkdirSync(blocker);
  store.updateSettings({ fontSize: 31 });
  await expect.poll(stuck, { timeout: 5000 }).toEqual(['settings']);
  expect(complaint).toHaveBeenCalledTimes(1);
  // Nothing is saved after this, so the 31 can only reach the disk by the store's own retry.
  rmdirSync(blocker);
  await expect.poll(() => onDisk().settings.fontSize).toBe(31);
  expect(stuck()).toEqual([]);
});

test('records of an older install get the fields that were added since', () => {
  const items = [null, { id: 'g-1', current: 5, note: 'of a newer version' }];
  const timer = { id: 'tm-1', state: 'running', addTime: { enabled: true, sub: 60 } };
  const post = { id: 'p', message: 'Drink water', intervalMin: 30 };
  const sendaroBot = { timers: [post], customCommands: [{ id: 'c', name: '!hi' }] };
  // `polls` is null on purpose: the whole section has to come from the defaults.
  writeFileSync(config(), saved({ goals: { items }, timers: { items: [timer] }, polls: null, sendaroBot }));
  const { goals, timers, polls, sendaroBot: bot } = start().settings;
  expect(goals.enabled && polls.allowVoteChange).toBe(true);
  // Lists must match in length too, so the null item has to be gone, while the unknown `note` has
  // to stay.
  expect(goals.items).toMatchObject([{ ...items[1], target: 1, onReached: 'keep', completedAt: null }]);
  expect(timers.items).toMatchObject([{ ...timer, maxSec: 0, addTime: { ...timer.addTime, raid: 0 } }]);
  // Without them one of these would keep the bot from all that follow it.
  expect(bot.timers).toMatchObject([{ ...post, messages: [post.message], enabled: true, games: [] }]);
  expect(bot.customCommands).toMatchObject([{ name: '!hi', aliases: [], permission: 'everyone' }]);
});

/** Every switch the other way, every number and text another one. */
function changed(value: unknown): unknown {
  if (typeof value === 'boolean') return !value;
  if (typeof value === 'number') return value + 1;
  if (typeof value === 'string') return `${value}x`;
  if (Array.isArray(value)) return value.map(changed);
  // Only null and undefined get this far without being an object, and both stay as they are.
  if (!value) return value;
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, changed(member)]));
}

test('whatever a save keeps, a restart brings back', () => {
  const store = start();
  // Some of these values may be refused, such as a choice with an x at its end. That does no harm,
  // as the comparison below is with what the save kept, not with what it was sent.
  store.updateSettings(changed(DEFAULTS.settings) as typeof DEFAULTS.settings);
  // Lists that every start completes, and switches that follow others.
  store.updateSettings({
    setupTestUnlock: false,
    censor: { presets: DEFAULTS.settings.censor.presets },
    carrouselOverlay: { tipRules: [{ op: 'or', terms: [{ type: 'tts-on', arg: '' }], enabled: false }] },
    music: { redeemPlayEnabled: false },
  });
  const saved = structuredClone(store.settings);
  expect(start().settings).toEqual(saved);
});

test('a burst of changes is one write, and nothing to write is none', async () => {
  const store = start();
  const before = store._writeCount();
  // Only timeouts are faked, and only once the store has started.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  store.updateSettings({ fontSize: 30 });
  vi.advanceTimersByTime(150);
  store.updateSettings({ fontSize: 31 });
  // 150 and 50 make 200 ms from the first change. If the second change began the wait anew, it
  // would end at 350 and never fire once the real timers are back.
  vi.advanceTimersByTime(50);
  vi.useRealTimers();
  await expect.poll(store._writeCount).toBe(before + 1);
  expect(onDisk().settings.fontSize).toBe(31);
  // Nothing has changed since the write, so this flush must not count as another.
  store.flushNow();
  expect(store._writeCount()).toBe(before + 1);
});

test('a write under way never replaces the newer one that a quit made', async () => {
  const store = start();
  for (let size = 10; size < 40; size++) {
    store.updateSettings({ maxChars: size });
    // The timed write starts at 200 ms; the flush comes right into its middle.
    await new Promise(resolve => setTimeout(resolve, size === 10 ? 201 : size % 7));
    store.updateSettings({ maxChars: size + 100 });
    store.flushNow();
    // Leaves an older write time to finish. Were it to win in the first round, the file would hold
    // 10 instead of 110.
    await new Promise(resolve => setTimeout(resolve, 5));
    expect(onDisk().settings.maxChars).toBe(size + 100);
  }
});

test('ten copies stand for ten states, not for ten starts', () => {
  start();
  for (let state = 1; state <= 13; state++) {
    // A second start without a change in between; if it made a copy too, sizes would turn up twice
    // below.
    start();
    start().updateSettings({ maxChars: state });
  }
  expect(copies()).toHaveLength(10);
  const sizes = copies().map(path => JSON.parse(readFileSync(path, 'utf8')).settings.maxChars);
  // A copy is made at a start, and none follows state 13. Of the earlier ones the ten newest stay.
  expect(sizes).toEqual([12, 11, 10, 9, 8, 7, 6, 5, 4, 3]);
});

test('whoever never closes the app has a copy of each day', () => {
  // Set before `start`, so that the store's interval is a fake one. Timeouts stay real, which is
  // why each round flushes by hand before its day passes.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const store = start();
  for (let day = 1; day <= 3; day++) {
    store.updateSettings({ maxChars: day });
    store.flushNow();
    vi.advanceTimersByTime(24 * 3_600_000);
  }
  store.close();
  vi.useRealTimers();
  const sizes = copies().map(path => JSON.parse(readFileSync(path, 'utf8')).settings.maxChars);
  expect(sizes).toEqual([3, 2, 1]);
});

test('pictures move into files, come back for a backup, and stay while anything names them', () => {
  // Latin-1 keeps \x89 a single byte, where UTF-8 would make two of it and spoil the PNG
  // signature.
  const bytes = Buffer.concat([Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'), Buffer.alloc(5000, 7)]);
  const picture = `data:image/png;base64,${bytes.toString('base64')}`;
  const store = start();
  store.updateSettings({ carrouselOverlay: { tipImages: [picture, 'small'] } });
  const [address, small] = store.settings.carrouselOverlay.tipImages as [string, string];
  expect(address).toMatch(/^\/api\/overlay-images\/[0-9a-f]{16}\.png$/);
  expect(small).toBe('small');
  expect(store.settingsWithPictures().carrouselOverlay.tipImages[0]).toBe(picture);

  // Sets the files back to 1970, so that being new can't be what keeps them.
  const age = () => {
    for (const { name } of store.pictures!.list()) {
      utimesSync(join(store.pictures!.dir, name), new Date(0), new Date(0));
    }
  };
  // This start makes the copy that still names the picture; the next one drops it from the
  // settings.
  start();
  start().updateSettings({ carrouselOverlay: { tipImages: [] } });
  age();
  // The settings forgot it, but a copy that the streamer may go back to still shows it.
  expect(start().pictures!.list()).toHaveLength(1);
  // Now no copy names the picture either, and the next start removes its file.
  for (const path of copies()) writeFileSync(path, saved({}));
  expect(start().pictures!.list()).toHaveLength(0);
});
