import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { t, tp } from '../../../../src/i18n/node.ts';
import { event, line } from '../../../../test/hub.ts';
import { newUserData } from '../../../../test/store.ts';
import { normalize } from '../../../platforms/index.ts';
import type { Ask } from '../ask.ts';
import * as logs from '../logs.thread.ts';
import { createViewerMetrics } from '../viewers/index.ts';
import { createStreamAnalytics } from './index.ts';

const MINUTE = 60_000;
const EVENING = Date.UTC(2026, 0, 31, 20);

let home: ReturnType<typeof newUserData>;
let live: Record<string, boolean>;
let bell: string[];
let channel: string;
let running: { stop(): Promise<void> }[];

beforeEach(() => {
  home = newUserData();
  live = { twitch: true, tiktok: true };
  bell = [];
  channel = '';
  running = [];
  // Files and sockets keep their own time.
  vi.useFakeTimers({ toFake: ['Date'], now: EVENING });
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterEach(async () => {
  for (const { stop } of running) await stop();
  home.remove();
});

const questions: Record<string, (...asked: never[]) => unknown> = { ...logs };
const ask = (async (name: string, ...asked: never[]) => questions[name]!(...asked)) as Ask;
const pass = (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE);

async function start() {
  const metrics = createViewerMetrics({
    userDataDir: home.userData,
    names: () => ({ own: ['streamer'], samples: [] }),
    channel: () => channel,
    onJoined: () => {},
  });
  await metrics.ready;
  const streams = createStreamAnalytics({
    onFiled: () => {},
    store: { settings: { analytics: {} } } as never,
    viewers: metrics,
    ask,
    liveStates: () => live,
    twitchStream: () => ({ title: 'Hello', gameName: 'Chess' }),
    askTwitch: async () => ({ status: 401, body: null }),
    twitchUserId: () => '',
    notifications: { add: ({ title, body }) => void bell.push(`${title}: ${body}`) as never },
    createMessage: () => Promise.reject(new Error('no model')),
    packaged: false,
    t,
    tp,
  });
  await streams.start();
  const send = (message: ShownMessage) => {
    const row = metrics.toRow(normalize(message));
    metrics.record(row);
    vi.setSystemTime(Date.now() + 1);
    streams.record(row, message);
  };
  const stop = async () => {
    await streams.stop();
    await metrics.stop();
  };
  const app = { ...streams, send, stop, written: metrics.written };
  running.push(app);
  return app;
}
const online = event('stream_online', { user: 'ねこ' });

it('opens with the first sign of life, and lets nobody who lingers open the next one', async () => {
  const { send, getCurrent, endSession, listSessions, spanOf, summarizeWindow, written } = await start();
  live = { twitch: false, tiktok: false };
  send(line());
  // Nobody is live anywhere, so a tip is no stream either.
  send(event('kofi_tip', { platform: 'kofi', value: '5.00 USD' }));
  expect(getCurrent()).toBeNull();

  live.twitch = true;
  send(line());
  expect(getCurrent()).toMatchObject({ id: 1, platform: 'twitch', chats: 1, isLive: true });
  // Whoever asks the logs finds that line on the stream too.
  await written();
  const { from, to } = spanOf(1)!;
  expect(await summarizeWindow(from, to)).toMatchObject({ chats: 1 });
  pass(5);
  endSession();
  for (let minute = 0; minute < 4; minute++) {
    pass(1);
    send(line());
  }
  expect(getCurrent()).toBeNull();
  pass(2);
  send(line());
  expect(listSessions(9).map(({ id, chats }) => [id, chats])).toEqual([
    [2, 1],
    [1, 1],
  ]);
});

it('goes on as Twitch’s when TikTok’s first line came a moment earlier', async () => {
  const { send, getCurrent, listSessions } = await start();
  send(line({ platform: 'tiktok' }));
  pass(1);
  send(online);
  expect(getCurrent()).toMatchObject({ id: 1, chats: 1, platform: 'twitch', channel: 'ねこ' });
  expect(bell).toEqual([]);
  // Twitch says it again only for another stream.
  pass(1);
  send(online);
  expect(listSessions(9)).toMatchObject([
    { id: 2, isLive: true },
    { id: 1, endedReason: 'replaced', title: 'Hello', game: 'Chess' },
  ]);
});

it('ends half an hour after the last platform went off, whoever still looks in', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: EVENING });
  const { send, getCurrent, listSessions } = await start();
  send(line({ platform: 'tiktok' }));
  // The PC sleeps, which is no stream.
  pass(8 * 60);
  vi.advanceTimersByTime(MINUTE);
  const [slept] = listSessions(1);
  expect([slept!.endedReason, Math.floor((slept!.endedAt - EVENING) / MINUTE)]).toEqual(['idle', 30]);

  send(line({ platform: 'tiktok' }));
  for (let minute = 0; minute < 40; minute++) {
    vi.advanceTimersByTime(MINUTE);
    live.tiktok = live.twitch = minute < 5;
    if (minute % 10 === 0) send(line());
  }
  expect(getCurrent()).toBeNull();
  expect(listSessions(9)).toMatchObject([{ chats: 5, endedReason: 'idle' }, { chats: 1 }]);
});

it('opens another stream for the first line after a night of sleep', async () => {
  const { send, listSessions } = await start();
  send(line());
  pass(8 * 60);
  send(line());
  expect(
    listSessions(9).map(({ chats, endedAt }) => [chats, endedAt && endedAt < EVENING + 31 * MINUTE]),
  ).toEqual([
    [1, 0],
    [1, true],
  ]);
});

it('knows after a kill in mid-stream what had happened', async () => {
  const first = await start();
  first.send(online);
  for (let index = 0; index < 20; index++) {
    first.send(line({ user: `v${index % 4}`, text: `gg ${index}`, firstTimeChatter: index < 4 }));
  }
  first.send(event('gift', { user: 'Bob', value: '5x' }));
  const note = join(home.userData, 'metrics', 'open-session.json');
  await expect.poll(() => readFileSync(note, 'utf8')).toContain('"id":1');
  await first.written();
  const before = first.getCurrent()!;

  pass(1);
  const second = await start();
  const [closed] = second.listSessions(1);
  const { chats, uniqueChatters, firstTimeChatters, sentiment, topWords, giftSubsTotal } = before;
  expect(closed).toMatchObject({ id: 1, endedReason: 'shutdown', vodFinalState: 'pending' });
  expect(closed).toMatchObject({
    chats,
    uniqueChatters,
    firstTimeChatters,
    sentiment,
    topWords,
    giftSubsTotal,
  });
  // It may well go on.
  expect(bell).toEqual([]);

  pass(1);
  second.send(line({ user: 'v0' }));
  expect(second.getCurrent()).toMatchObject({ id: 2, chats: 1 });
  await second.stop();
  expect(second.listSessions(9)).toHaveLength(2);
  const [stream] = await second.listStreams(9);
  expect(stream).toMatchObject({ id: 1, parts: [1, 2], chats: 21, uniqueChatters: 4, endedAt: Date.now() });
});

it('counts a stream that was torn apart anew for another channel', async () => {
  const { send, endSession, listStreams, written } = await start();
  for (const streamChannel of ['ann', 'friend', 'ann']) {
    if (streamChannel === 'ann') endSession();
    send(line({ platform: 'tiktok', streamChannel }));
    pass(11);
  }
  endSession();
  await written();
  expect(await listStreams(9)).toMatchObject([{ parts: [1, 2], chats: 3 }]);
  channel = 'ann';
  expect(await listStreams(9)).toMatchObject([{ parts: [1, 2], chats: 2 }]);
});

it('knows earlier streams although their file is damaged', async () => {
  const first = await start();
  first.startSession({ title: 'Tonight' });
  first.endSession();
  await first.stop();
  writeFileSync(join(home.userData, 'metrics', 'sessions.json'), '{"nextId":');
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const second = await start();
  expect(second.listSessions(9)).toMatchObject([{ id: 1, title: 'Tonight' }]);
  expect(second.startSession({})).toBe(2);
});

it('writes the open stream at the quit, and opens none for what is still reported then', async () => {
  const { send, stop } = await start();
  send(line({ platform: 'tiktok', user: 'Ann', firstTimeChatter: true }));
  pass(29);
  send(event('superchat', { platform: 'youtube', user: 'Bob', amountMicros: 2_500_000 }));
  const stopping = stop();
  const saved = () => JSON.parse(readFileSync(join(home.userData, 'metrics', 'sessions.json'), 'utf8'));
  expect(saved()).toMatchObject({
    nextId: 2,
    sessions: [{ id: 1, superchatsValue: 2.5, firstTimeChatters: 1 }],
  });
  send(event('stream_offline'));
  send(line());
  await stopping;
  expect(saved().sessions).toHaveLength(1);
  expect(bell).toEqual([
    'New broadcast analytics ready: 1 chat · 1 chatter · 1 first-timer · 29 min stream.',
  ]);
});
