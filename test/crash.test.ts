/*
 * Kills the app and blocks its log folder, and checks that gifts and chat lines are still counted
 * and saved once each. A TikTok service of its own sends the messages; the results are read from
 * the app's API and straight from its files. Each start uses the same data folder, so a new run
 * goes on from what the last one left on disk. The second test needs the app that the first leaves
 * running.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type RunningApp, startApp } from './app.ts';
import { chat, part, startTiktok, type TiktokStandIn, viewer } from './services/tiktok.ts';

const folder = mkdtempSync(join(tmpdir(), 'sendaro-crash-'));
const data = join(folder, 'Sendaro');
let tiktok: TiktokStandIn;
let app: RunningApp;
const start = async () => {
  app = await startApp({ folder, services: tiktok.services });
};

beforeAll(async () => {
  tiktok = await startTiktok();
  mkdirSync(data);
  // The target is far above the 620 coins that come in. The timer has 600 seconds left and stays
  // paused until the test starts it; 100 coins add 60 seconds.
  const settings = {
    goals: { items: [{ id: 'g-1', type: 'tiktok_coins', target: 9999 }] },
    timers: {
      items: [
        {
          id: 'tm-1',
          durationSec: 9000,
          state: 'paused',
          remainingMs: 600_000,
          addTime: { enabled: true, per100Coins: 60 },
        },
      ],
    },
  };
  const connections = { tiktok: { enabled: true, username: '@Ann' } };
  writeFileSync(join(data, 'config.json'), JSON.stringify({ connections, settings }));
  await start();
});
afterAll(async () => {
  await app.stop();
  await tiktok.stop();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

/**
 * The id is made of the coins: a gift sent again keeps its id, and gifts of different size have
 * different ones.
 */
const gift = (user: string, coins: number) => ({
  type: 'WebcastGiftMessage',
  msgId: `${coins}`,
  fields: {
    giftId: coins,
    repeatCount: 1,
    repeatEnd: 1,
    user: viewer(user),
    giftDetails: part('Gift', { giftName: 'Star', diamondCount: coins }),
  },
});
/** How many lines of a folder's logs tell of something. */
function linesOf(name: string, what: string) {
  const files = readdirSync(join(data, name)).filter(file => file.endsWith('.jsonl'));
  const lines = files.flatMap(file => readFileSync(join(data, name, file), 'utf8').split('\n'));
  return lines.filter(line => line.includes(what)).length;
}
/** The chat is there, and its lines belong to the stream. */
async function follows(text: string) {
  // Sends the line again at each look, since an early one may come before the app is listening.
  // The log may therefore hold it more than once.
  const isLogged = () => {
    tiktok.send(chat('Eve', text));
    return existsSync(join(data, 'chat-logs')) && linesOf('chat-logs', text) > 0;
  };
  await expect.poll(isLogged, { timeout: 20_000, interval: 200 }).toBe(true);
}
const coins = async () => (await app.request('GET /api/goals')).items[0]!.current;
async function secondsLeft() {
  const { items } = await app.request('GET /api/timers');
  return Math.round(items[0]!.remainingMs / 1000);
}

test('killed while gifts come in, it has each of them once, although TikTok repeats them', async () => {
  await app.request('POST /api/timers/:id/control', { action: 'start' }, '/api/timers/tm-1/control');
  await follows('first');
  const gifts = [gift('Bea', 500), gift('Cid', 100), gift('Dan', 20)];
  let sum = 0;
  for (const [index, one] of gifts.entries()) {
    tiktok.send(one);
    sum += [500, 100, 20][index]!;
    await expect.poll(coins).toBe(sum);
    // As soon as the goal is on disk, and a moment later.
    const onDisk = () =>
      JSON.parse(readFileSync(join(data, 'config.json'), 'utf8')).settings.goals.items[0].current;
    await expect.poll(onDisk, { interval: 5 }).toBe(sum);
    // SIGKILL leaves the app no chance to save anything more, so what is on disk now has to be
    // enough.
    await app.stop('SIGKILL');
    // All gifts so far are repeated to the new run. If they counted again, the sum after the first
    // restart would be 1000 instead of 500.
    tiktok.state.first = gifts.slice(0, index + 1);
    await start();
    await follows(`after ${index}`);
    expect(await coins()).toBe(sum);
  }
  const left = await secondsLeft();
  // The gifts add 300 + 60 + 12 seconds, so at most 972 are left. The lower bound allows 72
  // seconds for the time that runs down meanwhile.
  expect(left).toBeGreaterThan(600 + 300);
  expect(left).toBeLessThanOrEqual(600 + 300 + 60 + 12);
  // An ordinary stop this time, before the log lines are counted: one for each of the three gifts
  // in both folders.
  await app.stop();
  expect(['metrics', 'chat-logs'].map(name => linesOf(name, 'Star'))).toEqual([3, 3]);
  await start();
});

test('while there is no room for chat, it says so, and nothing is missing afterwards', async () => {
  const drive = join(data, 'chat-logs');
  await follows('there is room');

  // Something else stands in its place, even if the app is writing there at this moment.
  await vi.waitFor(() => {
    // With a file where the folder was, no log can be written inside it. If the app gets in
    // between and one of these steps throws, `waitFor` tries both again.
    rmSync(drive, { recursive: true, force: true });
    writeFileSync(drive, '');
  });
  for (let line = 0; line < 50; line++) tiktok.send(chat('Eve', `line ${line}.`));
  const told = async () => {
    const { notifications } = await app.request('GET /api/notifications');
    return notifications.map(({ body }) => body).find(body => body.startsWith('Not saved yet'));
  };
  await expect.poll(told, { timeout: 20_000 }).toContain(`chat log. The drive may be full`);
  rmSync(drive);
  // A line counts as missing unless it is there exactly once, so one saved twice fails too. Until
  // the folder is back, all 50 are missing.
  const missing = () => {
    const lines = Array.from({ length: 50 }, (_, line) => `line ${line}.`);
    return existsSync(drive) ? lines.filter(line => linesOf('chat-logs', line) !== 1) : lines;
  };
  await expect.poll(missing, { timeout: 20_000 }).toEqual([]);
  // Once everything is saved, the notice has to go away by itself.
  await expect.poll(told).toBeUndefined();
});
