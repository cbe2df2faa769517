import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { Frame, FrameType } from '#shared/contract/index.ts';
import { type RunningApp, startApp } from '../../../test/app.ts';

let app: RunningApp;
let pages: { frames: Frame[]; close(): void }[];

async function openPage(query: string) {
  const frames: Frame[] = [];
  const socket = new WebSocket(`${app.address.replace('http', 'ws')}/?client=${encodeURIComponent(query)}`);
  socket.onmessage = ({ data }) => void frames.push(JSON.parse(data));
  await new Promise((resolve, reject) => {
    socket.onopen = resolve;
    socket.onerror = reject;
  });
  return { frames, close: () => socket.close() };
}

beforeAll(async () => {
  app = await startApp();
  pages = await Promise.all(['', 'obs=true&view=chat', 'view=docks'].map(openPage));
});
afterAll(async () => {
  for (const page of pages) page.close();
  await app.stop();
});
beforeEach(() => app.request('POST /api/settings', { productionMode: false }));

/** Answers once every page has shown as many new frames of the type as were expected. */
async function shown(type: FrameType, count: number, since: number[]) {
  const fresh = () =>
    pages.map(({ frames }, index) => frames.slice(since[index]).filter(frame => frame.type === type));
  await expect.poll(() => fresh().map(frames => frames.length)).toEqual(pages.map(() => count));
  return fresh()[0] as Extract<Frame, { type: 'chat' }>[];
}
const now = () => pages.map(({ frames }) => frames.length);

async function ask(path: string, method = 'POST', body?: object) {
  const headers = { 'content-type': 'application/json' };
  const response = await fetch(app.address + path, { method, headers, body: body && JSON.stringify(body) });
  return { status: response.status, body: (await response.json()) as Record<string, unknown> };
}

const TESTS: [path: string, frames: number, message: object][] = [
  ['chat?platform=kick', 1, { platform: 'kick', text: expect.any(String) }],
  ['first-time', 1, { firstTimeChatter: true }],
  ['translation?lang=ar', 1, { translation: { translated: expect.any(String), sourceLang: 'ar' } }],
  ['alert', 1, { kind: 'event', id: expect.any(Number), eventClass: expect.any(String) }],
  ['like?count=0', 1, { type: 'like', platform: 'tiktok', eventClass: 'like', value: 6 }],
  ['like?count=500', 1, { value: 50 }],
  ['like?count=-3', 1, { value: 1 }],
  ['gift?repeatCount=12', 1, { value: '12x Rose', coins: 12, userId: '0', eventClass: 'virtual_gift' }],
  [
    'event?type=raid&viewers=2.9&user=Ada',
    1,
    { fromUserLogin: 'ada', userName: 'ada', value: 2, eventClass: 'raid' },
  ],
  ['event?platform=kick&type=gift', 1, { value: '5x', user: 'KickTester' }],
  ['youtube/superchat?amountUsd=2.5', 1, { value: '$2.50', amountMicros: 2_500_000 }],
  ['youtube/member?milestone=false', 1, { type: 'member_milestone', months: 1 }],
  ['youtube/gift?repeatCount=3', 1, { repeatCount: 3, value: '3x Membership' }],
  ['join', 1, { type: 'join', badges: [], platform: 'tiktok' }],
  ['join?platform=twitch', 1, { platform: 'twitch' }],
];

test('every test event reaches every open page, and none in Live mode', async () => {
  for (const [path, count, message] of TESTS) {
    const since = now();
    // A Stream Deck key sends GET.
    const { status } = await ask(`/api/simulate/${path}`, 'GET');
    expect([path, status]).toEqual([path, 200]);
    const [frame] = await shown('chat', count, since);
    expect(frame?.message, path).toMatchObject({
      ...message,
      simulated: true,
      _serverMsgId: expect.any(Number),
    });
  }

  const beforeLock = now();
  await app.request('POST /api/settings', { productionMode: true });
  await shown('clearTests', 1, beforeLock);
  const since = now();
  for (const [path] of [...TESTS, ['bot-echo']]) {
    const answer = await ask(`/api/simulate/${path}`);
    expect([path, answer]).toEqual([path, { status: 403, body: { error: 'production mode enabled' } }]);
  }
  expect((await ask('/api/simulate/preview/like?count=2')).body).toEqual({
    ok: true,
    count: 2,
    previewOnly: true,
  });
  await shown('previewChat', 2, since);

  // The test buttons of the pages send records of their own.
  const message = { kind: 'event', type: 'kofi_tip', platform: 'kofi', user: 'Ada', amount: 5 };
  const send = async () => (await ask('/api/chat/inject?asTest=1', 'POST', { message })).body.previewOnly;
  expect(await send()).toBe(true);
  const [, , drawn] = await shown('previewChat', 3, since);
  expect(drawn?.message).toMatchObject({ previewOnly: true, eventClass: 'tip' });
  await shown('chat', 0, since);
  await app.request('POST /api/settings', { productionMode: false });
  expect(await send()).toBeUndefined();
  await shown('chat', 1, since);
});

test('a body goes over the address, and what a platform lacks is refused', async () => {
  const since = now();
  const sent = await ask('/api/simulate/event?type=follow&user=Ada', 'POST', { type: 'cheer', bits: 7 });
  expect(sent.body.event).toMatchObject({ type: 'cheer', user: 'Ada', value: '7' });
  await shown('chat', 1, since);

  const refusals: [string, number, string][] = [
    ['event?platform=kick&type=cheer', 400, 'kick has no "cheer" event'],
    ['event?platform=tiktok', 400, 'platform must be twitch or kick'],
    ['event?type=constructor', 400, 'twitch has no "constructor" event'],
    ['preview/supporter?type=toString', 404, 'no preview test for a "tostring" event'],
    ['preview/party', 404, 'no preview test for "party"'],
  ];
  for (const [path, status, error] of refusals) {
    expect(await ask(`/api/simulate/${path}`)).toEqual({ status, body: { error } });
  }
});

test("the bot's line from three platforms is one echo, and a cleared chat stays clear for late pages", async () => {
  const since = now();
  await ask('/api/simulate/bot-echo');
  const echoes = await shown('chat', 3, since);
  expect(new Set(echoes.map(({ message }) => message.echoGroup)).size).toBe(1);
  expect(echoes.at(-1)?.message.echoPlatforms).toEqual(['twitch', 'kick', 'youtube']);

  await ask('/api/chat/clear');
  await shown('clear', 1, since);
  const late = await openPage('');
  await expect.poll(() => late.frames[0]).toMatchObject({ type: 'hello', config: { recentChat: [] } });
  late.close();
});
