import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBotData } from './index.ts';

let folder: string;
let warned: string[];
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'bot-data-'));
  warned = [];
  vi.spyOn(console, 'warn').mockImplementation((...words) => void warned.push(words.join(' ')));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const file = (name = 'bot-data.json') => join(folder, name);
const onDisk = () => JSON.parse(readFileSync(file(), 'utf8'));

it('keeps balances under one login, whatever it is called, and never below nothing', () => {
  const data = createBotData(folder);
  data.setPoints(' @Alice', 30);
  expect(data.getPoints('ALICE')).toBe(30);
  expect(data.addPoints('alice', -50)).toBe(0);
  expect(data.setPoints('alice', -5)).toBe(0);
  expect([data.getPoints('constructor'), data.setPoints(' @ ', 5)]).toEqual([0, 0]);
  data.addPointsBulk(['__proto__', 'Bob', ''], 7.9);
  data.addWatch('bob', 300);
  data.incCounter('Deaths');
  expect(data.topPoints(0)).toEqual([{ login: '__proto__', amount: 7 }]);
  expect(data.takePointChanges()).toEqual([
    { login: '__proto__', points: 7, watch: 0 },
    { login: 'bob', points: 7, watch: 300 },
  ]);
  expect(data.hasPointChanges()).toBe(false);
  data.persistNow();

  const restarted = createBotData(folder);
  expect([
    restarted.getPoints('__proto__'),
    restarted.getWatch('bob'),
    restarted.getCounter('Deaths'),
  ]).toEqual([7, 300, 1]);
  const rows = [{ login: 'Bob', points: -500 }, { login: 'new', watch: '60' }, { login: 'none' }, null];
  expect(restarted.applyRemotePoints(rows)).toBe(2);
  expect([restarted.getPoints('bob'), restarted.hasPointChanges()]).toEqual([0, false]);
  expect(restarted.takePointTotals()).toEqual([
    { login: '__proto__', points: 7, watch: 0 },
    { login: 'bob', points: 0, watch: 300 },
    { login: 'new', points: 0, watch: 60 },
  ]);
});

it('writes a burst once, and what is written at once is never replaced by an older write', async () => {
  const data = createBotData(folder);
  for (let gift = 0; gift < 10; gift++) data.addPoints('ann', 1);
  expect(readdirSync(folder)).toEqual([]);
  await expect.poll(() => readdirSync(folder)).toEqual(['bot-data.json']);
  expect(onDisk().points).toEqual({ ann: 10 });
  data.addPoints('ann', 1);
  data.persistNow();
  expect(onDisk().points).toEqual({ ann: 11 });
});

it('takes over the older file, and destroys none that it can’t read', () => {
  writeFileSync(
    file('ostrellbot-data.json'),
    '{"points":{"a":12,"b":"7","c":"abc"},"quotes":[{"id":4,"text":"q"}]}',
  );
  const older = createBotData(folder);
  expect(older.topPoints()).toEqual([
    { login: 'a', amount: 12 },
    { login: 'b', amount: 7 },
  ]);
  expect(older.addQuote('next').id).toBe(5);
  older.persistNow();

  for (const damaged of ['{"points":', '42']) {
    writeFileSync(file(), damaged);
    const fresh = createBotData(folder);
    expect(fresh.topPoints()).toEqual([]);
    const aside = readdirSync(folder).find(name => /^bot-data\.json\.corrupt-\d+$/.test(name))!;
    expect(readFileSync(file(aside), 'utf8')).toBe(damaged);
    expect(warned.pop()).toContain(aside);
    rmSync(file(aside));
  }
});

it('remembers which viewers are one person', () => {
  const data = createBotData(folder);
  data.link('kick:7', 'twitch:1');
  data.link('youtube:UCa', 'youtube:UCb');
  data.link('youtube:UCa', 'kick:7');
  data.link('twitch:1', 'kick:7');
  data.persistNow();
  const { personOf, viewersOf, unlink } = createBotData(folder);
  const all = ['twitch:1', 'kick:7', 'youtube:UCb', 'youtube:UCa'];
  expect(all.map(personOf)).toEqual(all.map(() => 'twitch:1'));
  expect(viewersOf('kick:7').toSorted()).toEqual(all.toSorted());
  unlink('twitch:1');
  expect(viewersOf('youtube:UCa').toSorted()).toEqual(all.slice(1).toSorted());
  expect(personOf('twitch:1')).toBe('twitch:1');
});

it('shares quotes with the account, and keeps them here while it can’t be reached', async () => {
  const data = createBotData(folder);
  expect(await data.addQuoteShared('x'.repeat(600), { addedBy: 'Ann' })).toMatchObject({
    id: 1,
    addedBy: 'Ann',
  });
  expect(data.getQuote('1')?.text).toHaveLength(500);
  expect(await data.removeQuoteShared('1')).toBe(true);
  expect(await data.removeQuoteShared('')).toBe(false);

  const account = [
    { num: 3, text: 'three' },
    { num: 9, text: 'nine' },
    { num: 0, text: 'x' },
    { num: 5 },
    null,
  ];
  const remove = vi.fn(async () => false as boolean | null);
  data.setQuoteRemote({
    async add(text) {
      data.replaceQuotes([...account, { num: 10, text }]);
      return { num: 10 };
    },
    remove,
  });
  expect(await data.addQuoteShared('ten')).toMatchObject({ id: 10, text: 'ten' });
  expect(data.listQuotes().map(({ id }) => id)).toEqual([3, 9, 10]);
  expect(await data.removeQuoteShared(3)).toBe(false);
  expect(data.quoteCount()).toBe(3);
  remove.mockRejectedValue(new Error('offline'));
  expect(await data.removeQuoteShared(3)).toBe(true);
  expect(data.addQuote('local').id).toBe(11);
  data.persistNow();
});
