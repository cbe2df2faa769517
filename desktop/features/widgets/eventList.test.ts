/*
 * Runs the event list on a real file in a fresh user data folder. Events are recorded, read back
 * with several limits and saved, then a second list loads the same file and goes through a new
 * stream. The steps build on each other: the raid and the gift recorded first are what the second
 * list must find. Both lists read one settings object, so a flag changed midway takes effect at
 * once.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { event, line } from '../../../test/hub.ts';
import { keeperIn, saveAll } from '../../../test/keeper.ts';
import { newUserData } from '../../../test/store.ts';
import { createEventList } from './eventList.ts';

let home: ReturnType<typeof newUserData>;
const frames: string[] = [];
const settings = structuredClone(DEFAULTS.settings);
beforeEach(() => {
  home = newUserData();
});
afterEach(() => home.remove());

const path = () => join(home.userData, 'recent-events.json');
const saved = () => JSON.parse(readFileSync(path(), 'utf8'));
function start() {
  const list = createEventList({
    keeper: keeperIn(home.userData),
    store: { settings },
    broadcast: type => void frames.push(type),
  });
  list.load();
  return list;
}

it('keeps the last supporters, and tests only while it runs', async () => {
  const { record, list } = start();
  record(event('raid', { value: 128, user: 'R'.repeat(70), timestamp: 5 }));
  record(event('gift', { platform: 'tiktok', giftName: 'Rose', repeatCount: 5, coins: 5 }));
  record(event('cheer', { bits: 500, simulated: true }));
  for (const unlisted of [event('like'), event('follow', { user: ' ' }), line()]) record(unlisted);
  const [cheer, rose, raid] = list();
  expect(cheer).toMatchObject({ eventClass: 'cheer', money: { value: 500, unit: 'bits' }, test: true });
  expect(rose).toMatchObject({ eventClass: 'virtual_gift', quantity: 5, detail: 'Rose' });
  expect(raid).toMatchObject({ at: 5, detail: '128', user: 'R'.repeat(64), money: null });
  expect(list(0, { includeTests: false })).toEqual([rose, raid]);
  // -5 is raised to 1, while "many" is no number and falls back to the default of 30, which covers
  // all three.
  expect([list(-5).length, list('many').length]).toEqual([1, 3]);
  await saveAll();
  // The file holds the oldest first and leaves the simulated cheer out.
  expect(saved()).toEqual([raid, rose]);

  const after = start();
  expect(after.list()).toEqual([rose, raid]);
  // A new stream begins with an empty one where the streamer wants it.
  after.beginStream(raid!.at + 1);
  expect([after.list().length, frames]).toEqual([2, []]);
  settings.eventList.clearOnStreamStart = true;
  // The raid is stamped 5, so a stream that begins at 6 drops it and keeps the later gift.
  after.beginStream(raid!.at + 1);
  expect([after.list(), frames]).toEqual([[rose], ['eventListClear']]);
  after.clear();
  await saveAll();

  // A valid array whose entries all fail: null, a number, and an event without a user.
  writeFileSync(path(), '[null, 5, {"eventClass":"follow"}]');
  expect(start().list()).toEqual([]);
});
