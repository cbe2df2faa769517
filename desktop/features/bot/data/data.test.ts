/*
 * Runs createBotData against a real temporary folder and checks balances, regulars, linked
 * viewers, quotes and the file that holds them. Several tests change one instance, call persistNow
 * and create another over the same folder, so what the second one answers has gone through the
 * disk. The order matters: a change is otherwise written only after a delay, and an instance
 * created before that would read the old state. What the account would send or take is played by
 * plain rows and a small fake remote.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ChatLine } from '#shared/records.ts';
import { line } from '../../../../test/hub.ts';
import { keeperIn } from '../../../../test/keeper.ts';
import { normalize } from '../../../platforms/index.ts';
import { createBotData } from './index.ts';

let folder: string;
let warned: string[];
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'bot-data-'));
  warned = [];
  vi.spyOn(console, 'warn').mockImplementation((...words) => void warned.push(words.join(' ')));
});
// A delayed write may still be under way when a test ends, so removing the folder is tried again
// if a file is busy.
afterEach(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));

const file = (name = 'bot-data.json') => join(folder, name);
const onTwitch = () => ['twitch'];
const onDisk = () => JSON.parse(readFileSync(file(), 'utf8'));

it('keeps balances by viewer, never below nothing, and tells the account of them by login', () => {
  const data = createBotData(keeperIn(folder), onTwitch);
  const alice = data.called('twitch', ' @Alice');
  data.setPoints(alice, 30);
  expect(data.getPoints(data.called('twitch', 'ALICE'))).toBe(30);
  expect(data.addPoints(alice, -50)).toBe(0);
  expect(data.setPoints(alice, -5)).toBe(0);
  // Amounts are held within the safe integers: 1e99 ends at the largest one, and taking as much
  // again leaves exactly 0.
  expect([data.addPoints(alice, 1e99), data.addPoints(alice, -1e99)]).toEqual([Number.MAX_SAFE_INTEGER, 0]);
  // A viewer named like a member of Object.prototype has 0 points and not a function, and an empty
  // viewer is given nothing.
  expect([data.getPoints('constructor'), data.setPoints('', 5)]).toEqual([0, 0]);
  // The fraction is dropped, so 7.9 adds 7. "__proto__" has to work as a login like any other,
  // also after the file was written and read.
  for (const login of ['__proto__', 'bob']) data.addPoints(data.called('twitch', login), 7.9);
  data.addWatch('twitch:@bob', 300);
  // The account knows one Bob alone.
  data.addPoints('kick:@bob', 1000);
  data.incCounter('Deaths');
  // A count of 0 still yields one viewer, the richest: 1000 on Kick against 7 on Twitch.
  expect(data.topPoints(0)).toEqual([{ viewer: 'kick:@bob', login: 'bob', amount: 1000 }]);
  // Alice has no row, because her changes add up to nothing.
  expect(data.takePointChanges().rows).toEqual([
    { login: '__proto__', points: 7, watch: 0 },
    { login: 'bob', points: 7, watch: 300 },
  ]);
  expect(data.hasPointChanges()).toBe(false);
  data.persistNow();

  const restarted = createBotData(keeperIn(folder), onTwitch);
  expect([
    restarted.getPoints('twitch:@__proto__'),
    restarted.getWatch('twitch:@bob'),
    restarted.getCounter('Deaths'),
  ]).toEqual([7, 300, 1]);
  const rows = [{ login: 'Bob', points: -500 }, { login: 'new', watch: '60' }, { login: 'none' }, null];
  // Two rows count: "Bob" is found as "bob", and "new" has watch time. A row with neither figure
  // and a null are passed over.
  expect(restarted.applyRemotePoints(rows)).toBe(2);
  // The -500 ends at 0, and what came from the account isn't reported back to it as a change.
  expect([restarted.getPoints('twitch:@bob'), restarted.hasPointChanges()]).toEqual([0, false]);
  expect([restarted.getPoints('kick:@bob'), restarted.getWatch('twitch:@new')]).toEqual([1000, 60]);
  expect(restarted.takePointTotals()).toEqual([
    { login: '__proto__', points: 7, watch: 0 },
    { login: 'bob', points: 0, watch: 300 },
    { login: 'new', points: 0, watch: 60 },
  ]);
});

it('knows whoever earned something on another PC, whose account tells names alone', () => {
  const data = createBotData(keeperIn(folder), onTwitch);
  data.applyRemotePoints([{ login: 'regularfox', points: 220 }]);
  const isRegular = (fields: Partial<ChatLine>) => data.isRegular(normalize(line(fields)));
  const ofTwitch = { user: 'RegularFox', userName: 'regularfox', userId: '5' };
  const ofKick = { user: 'RegularFox', platform: 'kick', userId: '6' } as const;
  expect([isRegular(ofTwitch), isRegular(ofKick), isRegular({ user: 'Somebody' })]).toEqual([
    true,
    true,
    false,
  ]);
  data.meet(normalize(line(ofTwitch)));
  // Once the Twitch viewer has written, the name belongs to "twitch:5", and the one on Kick is a
  // stranger again.
  expect([isRegular(ofTwitch), isRegular(ofKick)]).toEqual([true, false]);
});

it('forgets no change that an account has yet to hear of, and grows no longer with each start', () => {
  const starts = 50;
  for (let start = 0; start < starts; start++) {
    const data = createBotData(keeperIn(folder), onTwitch);
    data.addPoints('twitch:@bob', 2);
    data.persistNow();
  }
  // Each start leaves one more unsent batch of 2 points. They have to be merged along the way, or
  // the list would have about as many entries as there were starts.
  expect(onDisk().earlier.length).toBeLessThan(starts / 2);
  const data = createBotData(keeperIn(folder), onTwitch);
  let told = 0;
  // One call hands out only a part of what is unsent, hence the loop; in the end 50 starts of 2
  // points make 100.
  while (data.hasPointChanges()) for (const { points } of data.takePointChanges().rows) told += points;
  expect(told).toBe(2 * starts);
});

it('takes what somebody has along to their new name', () => {
  const data = createBotData(keeperIn(folder), onTwitch);
  const write = (userName: string) => data.meet(normalize(line({ userName, user: userName, userId: '5' })));
  write('ann');
  data.addPoints('twitch:5', 40);
  data.addWatch('twitch:5', 300);
  // Takes the first 40 points out of the way, so that the rows below come from the new name alone.
  data.takePointChanges();
  write('anna');
  expect(data.getWatch('twitch:5')).toBe(300);
  expect([data.topPoints(), data.meant('ANNA')]).toEqual([
    [{ viewer: 'twitch:5', login: 'anna', amount: 40 }],
    'twitch:5',
  ]);
  // The account keeps points by login, so the move is told as 40 less for the old name and 40 more
  // for the new one.
  expect(data.takePointChanges().rows).toEqual([
    { login: 'ann', points: -40, watch: 0 },
    { login: 'anna', points: 40, watch: 0 },
  ]);
});

it('writes a burst once, and what is written at once is never replaced by an older write', async () => {
  const data = createBotData(keeperIn(folder), onTwitch);
  for (let gift = 0; gift < 10; gift++) data.addPoints('twitch:5', 1);
  // Ten changes in a row have written nothing yet; the file appears later, with all ten in it.
  expect(readdirSync(folder)).toEqual([]);
  await expect.poll(() => readdirSync(folder)).toEqual(['bot-data.json']);
  expect(onDisk().viewers).toMatchObject({ 'twitch:5': { points: 10 } });
  data.addPoints('twitch:5', 1);
  data.persistNow();
  expect(onDisk().viewers).toMatchObject({ 'twitch:5': { points: 11 } });
});

it('takes over the older file, and destroys none that it can’t read', () => {
  writeFileSync(
    file('ostrellbot-data.json'),
    '{"points":{"a":12,"b":"7","c":"abc"},"quotes":[{"id":4,"text":"q"}]}',
  );
  const older = createBotData(keeperIn(folder), onTwitch);
  expect(older.topPoints()).toEqual([
    { viewer: 'twitch:@a', login: 'a', amount: 12 },
    { viewer: 'twitch:@b', login: 'b', amount: 7 },
  ]);
  // This file has no quoteSeq, so counting goes on from the highest id: after 4 comes 5.
  expect(older.addQuote('next').id).toBe(5);
  older.persistNow();

  // The first text breaks off and is no JSON; the second is valid JSON but no object. Both must be
  // put aside unchanged, with a warning that names the new file, and the balances must come back
  // all the same.
  for (const damaged of ['{"points":', '42']) {
    writeFileSync(file(), damaged);
    const fresh = createBotData(keeperIn(folder), onTwitch);
    expect(fresh.topPoints()).toEqual(older.topPoints());
    const aside = readdirSync(folder).find(name => /^bot-data\.json\.corrupt-\d+$/.test(name))!;
    expect(readFileSync(file(aside), 'utf8')).toBe(damaged);
    expect(warned.join()).toContain(aside);
    // Otherwise the next round could find this file instead of its own.
    rmSync(file(aside));
  }
});

it('remembers which viewers are one person', () => {
  const data = createBotData(keeperIn(folder), onTwitch);
  data.setSame('kick:7', 'twitch:1', true);
  data.setSame('youtube:UCa', 'youtube:UCb', true);
  // Linking one of a pair takes the other along: both YouTube viewers now stand under "twitch:1",
  // as "kick:7" does.
  data.setSame('youtube:UCa', 'kick:7', true);
  // Linking two who are already one person changes nothing, and must not make "twitch:1" point to
  // itself.
  data.setSame('twitch:1', 'kick:7', true);
  data.persistNow();
  const { personOf, setSame } = createBotData(keeperIn(folder), onTwitch);
  const all = ['twitch:1', 'kick:7', 'youtube:UCb', 'youtube:UCa'];
  expect(all.map(personOf)).toEqual(all.map(() => 'twitch:1'));
  // Parts the one who stood for all four. The other three stay one person, and one of them takes
  // over; which one doesn't matter here.
  setSame('twitch:1', 'kick:7', false);
  const [left, ...others] = all.map(personOf);
  expect([left, new Set(others).size, others.includes(left!)]).toEqual(['twitch:1', 1, false]);
});

it('shares quotes with the account, and keeps them here while it can’t be reached', async () => {
  const data = createBotData(keeperIn(folder), onTwitch);
  expect(await data.addQuoteShared('x'.repeat(600), { addedBy: 'Ann' })).toMatchObject({
    id: 1,
    addedBy: 'Ann',
  });
  expect(data.getQuote('1')?.text).toHaveLength(500);
  expect(await data.removeQuoteShared('1')).toBe(true);
  // An empty id finds no quote, so the answer is false.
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
  // Of the account's list, number 0, the record without a text and the null are dropped. The new
  // quote came with the list, so it isn't added a second time.
  expect(data.listQuotes().map(({ id }) => id)).toEqual([3, 9, 10]);
  // False is an answer from the account and is passed on, so the quote stays here. Only a missing
  // answer, as after the rejection below, leads to removing it from the local list.
  expect(await data.removeQuoteShared(3)).toBe(false);
  expect(data.quoteCount()).toBe(3);
  remove.mockRejectedValue(new Error('offline'));
  expect(await data.removeQuoteShared(3)).toBe(true);
  // Numbers go on after the highest one the account has given, which was 10.
  expect(data.addQuote('local').id).toBe(11);
  data.persistNow();
});
