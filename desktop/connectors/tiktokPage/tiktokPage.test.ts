/*
 * Runs the page feed against a fake shell and partition, on a fake clock. `start` signs in, names
 * a channel, reports the normal feed as connected and waits until the live page is loaded;
 * `receive` then plays a chat request into the newest window. The tests follow reloads, the end of
 * a stream, late answers and a failed sign-out, and check which requests count as video.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { chat, encode, type Sent } from '../../../test/services/tiktok.ts';
import { fakePartition, fakeShell } from '../../../test/shell.ts';
import { createTiktokPage } from './index.ts';
import { isVideoRequest } from './video.ts';

let stop = () => {};
beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000_000_000 });
});
afterEach(() => {
  // While the clock is still fake: the run's interval was set on it and has to be cleared there.
  stop();
  vi.useRealTimers();
});

async function start() {
  const web = fakePartition();
  const { shell, made } = fakeShell({
    partition: () => web.partition,
    app: { versions: () => ({ engine: '146' }) },
  });
  const chats: unknown[] = [];
  const page = createTiktokPage({
    shell,
    addresses: { tiktokSite: 'https://www.tiktok.test' },
    breadcrumb() {},
    t: text => text,
    onChat: data => chats.push(data),
    onStateChange() {},
  });
  stop = page.shutdown;
  web.set('sessionid', '1', '.tiktok.test');
  await page.init();
  page.configure({ username: '@Ann', enabled: true });
  page.notePrimary({ state: 'connected' });
  await expect.poll(() => made.at(-1)?.now.address).toBe('https://www.tiktok.test/@ann/live');
  /** Chat that comes by a request: its body is asked for once it is there. */
  function receive(messages: Sent[], body = Promise.resolve()) {
    const window = made.at(-1)!.asks;
    window.command = () =>
      body.then(() => ({ body: Buffer.from(encode(messages)).toString('base64'), base64Encoded: true }));
    const url = 'https://www.tiktok.test/webcast/im/fetch/?a';
    // This marks the request as chat; `loadingFinished` takes the mark away and asks for the body,
    // so the order matters.
    window.message('Network.responseReceived', { requestId: '1', response: { url } }, '');
    window.message('Network.loadingFinished', { requestId: '1' }, '');
  }
  return { page, web, made, chats, receive };
}

test('a page that brings nothing is loaded again ever less often, and left when the stream is over', async () => {
  const { page, made } = await start();
  const [window] = made;
  const loads = () => window!.told.filter(step => step.startsWith('load')).length;
  const began = Date.now();
  const times: number[] = [];
  while (times.length < 4) {
    const before = loads();
    await vi.advanceTimersByTimeAsync(20_000);
    if (loads() > before) times.push((Date.now() - began) / 1000);
  }
  // The page is checked every 20 s, and a limit must be passed, not just reached. Silence passes
  // 90 s at 100. The gap is then 120 s, which 220 only reaches, so 240 follows; 240 s more leads
  // to 500, and the longest gap, 300 s, to 820.
  expect(times).toEqual([100, 240, 500, 820]);

  page.notePrimary({ state: 'error' });
  // Exactly five minutes is not yet more than five; the next check ends the run.
  await vi.advanceTimersByTimeAsync(5 * 60_000);
  expect(page.getStatus().running).toBe(true);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(page.getStatus()).toMatchObject({ state: 'waiting', stoppedReason: 'stream over' });
  expect(window?.now.destroyed).toBe(true);

  // EulerStream lets nobody in, and TikTok says that the live is on.
  page.notePrimary({ state: 'connecting', live: true });
  // `connecting` doesn't count as live, whatever `live` says; `error` does when `live` is true.
  expect(page.getStatus().running).toBe(false);
  page.notePrimary({ state: 'error', live: true });
  await expect.poll(() => page.getStatus().running).toBe(true);
});

test('what arrives late from one channel is not taken for the chat of the next', async () => {
  const { page, chats, receive } = await start();
  receive([chat('Bea', 'in time')]);
  await expect.poll(() => chats.length).toBe(1);

  let arrive = () => {};
  receive([chat('Bea', 'too late')], new Promise(resolve => (arrive = resolve)));
  // With the live off, `configure` ends Ann's run without starting Bob's; `connected` does that.
  page.notePrimary({ state: 'connecting' });
  page.configure({ username: 'bob', enabled: true });
  page.notePrimary({ state: 'connected' });
  // The body now reaches Ann's run, which has ended and drops it.
  arrive();
  await expect.poll(() => page.getStatus()).toMatchObject({ running: true, username: 'bob' });
  expect(chats).toHaveLength(1);

  const end = (createTime: number): Sent => ({
    type: 'WebcastControlMessage',
    fields: { action: 3, common: { createTime: String(createTime) } },
  });
  // From before the page was opened: the live was only interrupted.
  receive([end(Date.now() - 3_600_000), chat('Bea', 'it goes on')]);
  await expect.poll(() => chats.length).toBe(2);
  // One millisecond later than now, since an end sent at the very moment of loading would pass for
  // old.
  receive([end(Date.now() + 1), chat('Bea', 'after the end')]);
  await expect.poll(() => page.getStatus()).toMatchObject({ running: false, stoppedReason: 'stream ended' });
  expect(chats).toHaveLength(2);
});

test('a sign-out that fails is told, and doesn’t pass for one that worked', async () => {
  const { page, web } = await start();
  web.now.failsToClear = true;
  await expect(page.signOut()).rejects.toThrow('the disk is full');
  // The run is stopped before the cookie is cleared, so it stays stopped although the sign-in is
  // still there.
  expect(page.getStatus()).toMatchObject({ signedIn: true, running: false });
  web.now.failsToClear = false;
  await page.signOut();
  expect(page.getStatus().state).toBe('signed_out');
});

// In order: a host that starts with `pull-`, an ending in capitals before a query, the type
// `media` alone, `pull-` in the path only, and an address that can't be parsed.
test.each([
  ['https://pull-f5.tiktokcdn.com/stage/1', 'xhr', true],
  ['https://x.test/a/stream.FLV?x=1', 'fetch', true],
  ['https://x.test/sound', 'media', true],
  ['https://x.test/pull-request.js', 'script', false],
  ['no address', 'fetch', false],
])('%s (%s) is the stream’s picture: %s', (address, type, video) => {
  expect(isVideoRequest({ address, type })).toBe(video);
});
