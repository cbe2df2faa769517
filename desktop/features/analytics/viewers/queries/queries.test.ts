/*
 * Writes small event logs into a fresh temporary folder and checks what the viewer queries count
 * in them. Each test lays down JSON lines under a month's file name, builds a filter for the same
 * folder, and compares the answers with totals worked out by hand. The folder is made before each
 * test and deleted after it, so no rows pass from one test to the next. Times are given as hours
 * after one fixed start, which lets a row's day and log month be read off its number.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { paidIn } from '../rowEvent.ts';
import { userHistory } from './history.ts';
import { overview, platformBreakdown, type RowFilter, streamHeatmap, timeseries } from './index.ts';

const DAY = 86_400_000;
/**
 * The last day of January and a Saturday, so rows from hour 24 on belong into the February log and
 * a window of three days needs both files.
 */
const START = Date.UTC(2026, 0, 31);
const HOUR = 3_600_000;

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'queries-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * The type comes last, behind whatever `more` adds, so a text that holds `"t":"join"` stands in
 * the line before the real type. `more` may replace the key, but not the type.
 */
const row = (hours: number, user: string, t: string, more: Partial<MetricsEventRow> = {}) => {
  const p = more.p ?? 'twitch';
  return JSON.stringify({
    at: START + hours * HOUR,
    k: `${p}:${user.toLowerCase()}`,
    p,
    u: user,
    ...more,
    t,
  });
};
const write = (month: string, ...lines: string[]) =>
  writeFileSync(join(folder, `events-${month}.jsonl`), `${lines.join('\n')}\n`);

/**
 * Both ends belong to the window: it runs from hour 0 up to and including hour 72.
 */
const all = (more: Partial<RowFilter> = {}): RowFilter => ({
  folder,
  from: START,
  to: START + 3 * DAY,
  exclude: [],
  channel: '',
  names: { own: ['streamer'], samples: [] },
  ...more,
});

// Early lies an hour before the window, tester is taken for a test, and broken lines or those
// without a type count for nothing. That leaves seven Twitch events. The Kick line has its key
// before its time, and must be counted all the same.
it('tells the overview in one pass, whatever the lines look like', async () => {
  write(
    '2026-01',
    row(-1, 'Early', 'chat'),
    row(1, 'Ann', 'chat', { len: 8, text: '"t":"join"' }),
    row(1, 'Ann', 'chat'),
    row(2, 'Streamer', 'cheer', { v: '100', bits: 100 }),
    row(2, 'Ann', 'gift_sub', { v: '5x' }),
    row(2, 'Quo"te\\', 'chat'),
    row(2, 'Quo"te\\', 'chat'),
    row(3, 'Anonymous', 'cheer', { v: '500', bits: 500 }),
    row(3, 'tester', 'chat'),
    '{"at":17',
    'null',
    `{"at":${START},"k":"twitch:nameless"}`,
    `{"k":"kick:old","at":${START + 4 * HOUR},"p":"kick","u":"Old","t":"tip","v":"$12.50"}`,
  );
  write('2026-02', row(25, 'ねこ', 'like', { p: 'tiktok', v: 15 }), row(25, 'ねこ', 'join', { p: 'tiktok' }));

  const { platforms, daily, heatmap, people } = await overview(all(), 5, 'UTC');
  // The Twitch profit is 6 for 600 bits and 12.5 for five gifted subscriptions at 2.5 each.
  expect(platforms).toMatchObject([
    {
      platform: 'twitch',
      events: 7,
      chats: 4,
      bits: 600,
      giftSubs: 5,
      profit: 18.5,
      uniqueUsers: 3,
      chatters: 2,
    },
    { platform: 'kick', tips: 1, profit: 12.5 },
    { platform: 'tiktok', likes: 1, joins: 1, uniqueUsers: 1, chatters: 0 },
  ]);
  // Four days for a window of three, since its last moment is already the start of the fourth.
  expect(daily.map(({ ts, chats }) => [(ts - START) / DAY, chats])).toEqual([
    [0, 4],
    [1, 0],
    [2, 0],
    [3, 0],
  ]);
  // A Saturday; only what was written warms it.
  expect(heatmap[6]!.slice(0, 4)).toEqual([0, 2, 2, 0]);
  // The TikTok like and join fall on this Sunday at one o'clock, but neither is a chat.
  expect(heatmap[0]!.every(events => events === 0)).toBe(true);
  // These are keys, not names; the quote and the backslash must come out of the JSON as they went
  // in.
  expect(people.chatters).toEqual(['twitch:ann', 'twitch:quo"te\\']);
  // The bits of Streamer and Anonymous are in the platform's sum, yet neither is listed as a
  // supporter.
  expect(people.supporters.map(({ user, value, subs }) => [user, value, subs])).toEqual([
    ['Ann', 12.5, 5],
    ['Old', 12.5, 0],
  ]);
});

it('adds up what was given in dollars, and tells one currency as it came, whatever the age of the rows', async () => {
  const yen = { value: 3000, unit: 'currency', currency: 'JPY', usd: 20 } as const;
  write(
    '2026-01',
    row(1, 'Chie', 'tip', { p: 'kofi', v: '3000.00 JPY', money: yen }),
    row(1, 'Max', 'kofi_tip', { p: 'kofi', v: '10.00 EUR' }),
    row(1, 'Max', 'tip', { p: 'kofi', v: '$1,020.00' }),
    row(1, 'Tom', 'gift', { v: '5x' }),
    row(1, 'Tom', 'gift_sub', { v: '2' }),
    row(1, 'Wanda', 'gift', { p: 'kick', v: '10x' }),
    row(1, 'Sue', 'superchat', { p: 'youtube', v: '€50.00' }),
    row(1, 'Mia', 'member', { p: 'youtube' }),
    row(1, 'Eve', 'tip', { p: 'kofi', v: '$99', simulated: true }),
    // A test of old versions, and somebody who is called so.
    row(1, 'Tester', 'tip', { p: 'kofi', v: '$99' }),
    row(2, 'Tester', 'tip', { p: 'kofi', v: '$5', real: true }),
  );
  const { people, platforms } = await overview(all(), 6, 'UTC');
  // The Ko-fi tips are 20 for Chie, 10.8 for the 10 euros, 1020, and the 5 of the real Tester.
  // Eve's and the first Tester's 99 are left out. On Twitch and Kick a "gift" of "5x" or "10x"
  // means subscriptions, so Tom has 5 + 2 = 7.
  expect(platforms).toMatchObject([
    { platform: 'kofi', tips: 4, tipsValue: 1055.8 },
    { platform: 'youtube', profit: 54 },
    { platform: 'kick', giftSubs: 10, profit: 47.5 },
    { platform: 'twitch', gifts: 0, giftSubs: 7 },
  ]);
  // Max tipped in euros and in dollars, so there is no single currency to tell and `tipped` is
  // null. Sue used one, and keeps her 50 euros beside the 54 dollars.
  expect(people.supporters).toMatchObject([
    { user: 'Max', value: 1030.8, tips: 1030.8, tipped: null },
    { user: 'Sue', value: 54, superchats: 54, superchatted: { value: 50, currency: 'EUR' } },
    { user: 'Wanda', value: 47.5, subs: 10 },
    { user: 'Chie', value: 20, tipped: yen },
    { user: 'Tom', subs: 7 },
    { user: 'Tester', value: 5 },
  ]);
  // The sign before the amount is more than a dollar sign: it must not be read as US dollars, and
  // the comma only parts the thousands.
  const paid = row(1, 'Ann', 'superchat', { p: 'youtube', v: 'NT$1,500.00' });
  expect(paidIn(JSON.parse(paid))).toMatchObject({ value: 1500, currency: 'TWD' });
});

it('tells the week by the clocks of a time zone, also after they have changed', async () => {
  // In New York they change on March 8th.
  const sunday = (date: number) => (Date.UTC(2026, 2, date, 21, 20) - START) / HOUR;
  // Both are Sundays at 21:20 UTC, one before the change and one after it.
  write('2026-03', row(sunday(1), 'Ann', 'chat'), row(sunday(15), 'Ann', 'chat'));
  const told = async (timeZone: string) => {
    const { heatmap } = await overview(all({ to: START + 60 * DAY }), 5, timeZone);
    return heatmap.flatMap((hours, day) =>
      hours.flatMap((chats, hour) => (chats ? [[day, hour, chats]] : [])),
    );
  };
  // 21:20 UTC is 16:20 in New York on the 1st and 17:20 on the 15th, so one offset for the whole
  // window would put both into the same hour.
  expect(await told('America/New_York')).toEqual([
    [0, 16, 1],
    [0, 17, 1],
  ]);
  // Five and a half hours ahead it is 02:50 on Monday, both times.
  expect(await told('Asia/Kolkata')).toEqual([[1, 2, 2]]);
});

it('leaves out other channels and whoever isn’t wanted', async () => {
  // Cleo appears under both channels, so the channel has to be looked at row by row and not once
  // for each person.
  const tagged = (user: string, s: string) => row(1, user, 'like', { p: 'tiktok', s });
  write(
    '2026-01',
    ...[row(1, 'Ann', 'chat'), row(1, 'Ann', 'chat'), row(1, 'Bob', 'chat', { id: '7' })],
    ...[tagged('Cleo', 'me'), tagged('Cleo', 'me'), tagged('Dan', 'friend'), tagged('Dan', 'friend')],
    ...[tagged('Cleo', 'friend'), row(1, 'Ann', 'chat')],
  );
  // All these rows are from hour 1, so the first day holds everything.
  const counts = async (more: Partial<RowFilter>) =>
    (await timeseries(all(more), 'day', null)).map(({ chats, likes, activeUsers }) => [
      chats,
      likes,
      activeUsers,
    ])[0];
  expect(await counts({})).toEqual([4, 5, 4]);
  // Chats name no channel and stay in. Of the five likes only Cleo's two for "me" remain, and Dan
  // is gone.
  expect(await counts({ channel: 'me' })).toEqual([4, 2, 3]);
  // Ann goes by her name and Bob by his id, which takes all four chats along.
  expect(await counts({ exclude: ['ann', '7'] })).toEqual([0, 5, 2]);
  // The stream was deleted.
  const deleted = [1, 30].map(hours => ({
    startedAt: START + (hours - 0.5) * HOUR,
    endedAt: START + (hours + 0.5) * HOUR,
  }));
  // Hour 25 lies between the deleted spans, 0.5 to 1.5 and 29.5 to 30.5, while all January rows
  // lie in the first. Only this chat is left.
  write('2026-02', row(25, 'Ann', 'chat'));
  expect(await platformBreakdown(all({ without: deleted }))).toMatchObject([{ chats: 1 }]);
});

it('counts once who was known by name alone, and then by an id', async () => {
  // The key changes from `tiktok:bo` to `tiktok:7`; the shared name is what ties the two together.
  const id = { p: 'tiktok', k: 'tiktok:7', id: '7' };
  write(
    '2026-01',
    ...[row(1, 'Bo', 'chat', { p: 'tiktok' }), row(2, 'Bo', 'chat', id), row(3, 'Bo', 'chat', id)],
    row(4, 'Eve', 'chat', { p: 'tiktok', k: 'tiktok:8', id: '8' }),
  );
  expect(await platformBreakdown(all())).toMatchObject([{ chats: 4, uniqueUsers: 2, chatters: 2 }]);
});

it('answers a window of any length', async () => {
  write('2026-01', row(1, 'Ann', 'chat'), row(1, 'Ann', 'chat'));
  const rows = async (from: number, to: number, bucket: 'hour' | 'week') =>
    (await timeseries(all({ from, to }), bucket, null)).map(({ ts }) => ts);
  // The buckets begin at the first row, not in 1970 where the window does, and run on to its end
  // though the later hours are empty.
  expect(await rows(0, START + 3 * HOUR, 'hour')).toEqual([1, 2, 3].map(hour => START + hour * HOUR));
  expect(await rows(1, 1e300, 'hour')).toEqual([START + HOUR]);
  // Thursday
  expect(await rows(START, START + HOUR, 'week')).toEqual([Date.UTC(2026, 0, 29)]);
  // Two chats at the same moment are one session.
  expect((await streamHeatmap(all(), 2)).sessions[6]![1]).toBe(1);
});

it('finds all that one viewer did under any of their names', async () => {
  write(
    '2026-01',
    ...[row(1, 'Old Ann', 'chat', { id: '7' }), row(1, 'Bob', 'chat', { text: 'ann' })],
    // She is another one.
    row(2, 'Ann', 'chat', { id: '8' }),
  );
  // Rows without an id are found by name, in whatever case.
  write('2026-02', row(25, 'Ann', 'chat'), row(26, 'ANN', 'follow', { s: 'friend' }));
  const question = { folder, platform: '', from: 0, to: START + 9 * DAY, channel: '', limit: 2, offset: 0 };
  const names = { own: [], samples: [] };
  const found = await userHistory({ ...question, viewerNames: ['ann'], ids: ['7'], names });
  // The id finds Old Ann and the name finds the two rows of February. Bob only wrote the name, and
  // the Ann with id 8 is somebody else. `total` counts all three though `limit` returns two, the
  // newest first.
  expect(found).toMatchObject({ total: 3, scanned: 5, messages: [{ t: 'follow' }, { t: 'chat' }] });
});
