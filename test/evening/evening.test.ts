/*
 * Takes one app through a long evening on many services, with viewers who write and give while
 * connections die and the app is killed. The tests build on each other: `viewers` adds up
 * everything sent since the beginning, and `shown` everything the pages got, also across the
 * restart. After each disturbance `goesOn` waits for the connections, sends more and compares both
 * sums, so one lost or doubled line fails it. The last test holds the app's own statistics against
 * the same totals.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Goal } from '#shared/settings/goals.ts';
import { type RunningApp, startApp } from '../app.ts';
import { connectPage, type TestPage } from '../livePage.ts';
import { type Streamer, startStreamer } from './streamer.ts';
import { createViewers, type Viewers } from './viewers.ts';

let streamer: Streamer;
let viewers: Viewers;
let app: RunningApp;
let page: TestPage;
/** What pages were shown as new, over all starts of the app. */
const shown: string[] = [];

beforeAll(async () => {
  streamer = await startStreamer();
  viewers = createViewers(streamer);
  await start();
});
afterAll(async () => {
  page?.socket.terminate();
  await app?.stop();
  await streamer?.stop();
});

/**
 * Called again after the kill, on the same folder and services, so the new app continues from what
 * the old one saved. The page is new as well, but writes into the same `shown`.
 */
async function start() {
  app = await startApp({ folder: streamer.folder, services: streamer.addresses });
  page = await connectPage(app.port);
  page.socket.on('message', data => {
    const { type, message } = JSON.parse(String(data));
    if (type === 'chat' && message.kind !== 'event') shown.push(message.text);
  });
}

/**
 * Keyed by type, which works because the streamer has one goal of each type.
 */
const sumsOf = (goals: Goal[]) => Object.fromEntries(goals.map(({ type, current }) => [type, current]));

/** Every line came once, and the money adds up. */
async function isWhole() {
  const numbers = (lines: string[]) => lines.map(line => Number(line.slice(5))).sort((a, b) => a - b);
  await expect.poll(() => numbers(shown)).toEqual(numbers(viewers.said));
  await expect.poll(async () => sumsOf((await app.request('GET /api/goals')).items)).toEqual(viewers.given());
}
async function goesOn(lines = 50) {
  // Some services never repeat what was sent while the app was away, so nothing may be sent before
  // all connections stand.
  await expect.poll(() => streamer.isFollowedBy(app)).toBe(true);
  viewers.write(lines);
  // 50 lines bring 10 gifts, which is each of the five kinds of support twice.
  viewers.give(lines / 5);
  await isWhole();
}

test('a raid on seven services at once', () => goesOn(500));

test('the carousel counts the viewers of all platforms, as Home does', async () => {
  const counts = async () => {
    // Connects anew each time, because the counts are read from the config a page gets at its
    // connection.
    const { config, socket } = await connectPage(app.port);
    socket.terminate();
    return { carousel: config.appState?.vars.viewerCount, home: config.liveState?.viewers.total };
  };
  const onYoutube = streamer.youtube.onAir()[0]!.viewers;
  await expect.poll(async () => (await counts()).home).toBeGreaterThanOrEqual(onYoutube);
  // Two equal counts leave one entry in the set.
  await expect.poll(async () => new Set(Object.values(await counts())).size).toBe(1);
});

test.skipIf(process.platform === 'win32')(
  'the PC wakes up among connections that only look alive',
  async () => {
    // Remembered before the pause, since the check is about these very connections and not those
    // that replace them. Windows is left out because it has no such signals.
    const before = streamer.sockets();
    process.kill(app.pid, 'SIGSTOP');
    process.kill(app.pid, 'SIGCONT');
    // The app lets go of them all, a moment later.
    await expect.poll(() => before.every(({ readyState, CLOSED }) => readyState === CLOSED)).toBe(true);
    await goesOn();
  },
);

test('the app is killed in the middle of it', async () => {
  // The last second's support may be lost with it, and the chat of that time comes again where it is repeated.
  const saved = (file: string) => JSON.parse(readFileSync(join(streamer.folder, 'Sendaro', file), 'utf8'));
  // The kill leaves no time to save, so every file must have caught up before it. Otherwise the
  // sums compared after the restart could not match.
  await expect.poll(() => sumsOf(saved('config.json').settings.goals.items)).toEqual(viewers.given());
  await expect
    .poll(() => saved('tiktok-heard.json'))
    .toEqual(expect.arrayContaining(streamer.tiktok.latestIds()));
  const { youtube, rumble } = streamer;
  // How many messages YouTube and Rumble hold so far; the app must have noted as many as heard, or
  // it would show them again when they are repeated.
  const sent = [youtube.state.broadcasts.at(-1)!.messages, rumble.state.messages].map(all => all.length);
  await expect
    .poll(() => [saved('youtube-heard.json').messages.length, saved('rumble-heard.json').keys.length])
    .toEqual(sent);
  // Twitch and Kick repeat nothing.
  const logs = join(streamer.folder, 'Sendaro', 'metrics');
  const noted = () =>
    readdirSync(logs)
      .filter(name => name.startsWith('events-'))
      .flatMap(name => readFileSync(join(logs, name), 'utf8').match(/"line \d+"/g) ?? []);
  // Counts different lines, so one that was logged twice doesn't hide one that is still missing.
  await expect.poll(() => new Set(noted()).size).toBe(viewers.said.length);
  page.socket.terminate();
  await app.stop('SIGKILL');
  await start();
  await goesOn();
});

test('the app remembers the whole evening', async () => {
  const overview = () => app.request('GET /api/metrics/overview');
  const { bits, subs: giftSubs, follows, tiktok_coins: coins } = viewers.given();
  await expect
    .poll(async () => {
      const sums = { chats: 0, bits: 0, giftSubs: 0, follows: 0, coins: 0 };
      for (const platform of (await overview()).platforms) {
        for (const name of Object.keys(sums) as (keyof typeof sums)[]) sums[name] += platform[name];
      }
      return sums;
    })
    .toEqual({ chats: viewers.said.length, bits, giftSubs, follows, coins });
  // The first 500 lines come from 500 different names, and later lines only from names already
  // used, so nobody is added after the raid.
  expect((await overview()).people).toMatchObject({ newcomers: 500, regulars: 0 });
  const { sessions } = await app.request('GET /api/stream-analytics/sessions');
  // One session, still live: neither the pause nor the kill has split the evening.
  expect(sessions.map(({ isLive, endedReason }) => isLive ?? endedReason)).toEqual([true]);
});
