/*
 * Follows one Instagram account through the whole app: sign-in, the comments of a live, a restart
 * and the sign-out. A WebSocket page gathers the chat messages of the first run in `shown`. Both
 * runs use the same folder, so the second reads comments without another sign-in.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { WebSocket } from 'ws';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Frame } from '#shared/contract/index.ts';
import { startApp } from './app.ts';
import { startInstagram } from './services/instagram.ts';

test("a sign-in on Instagram's own page brings the comments of the streamer's live, each of them once", async () => {
  const folder = mkdtempSync(join(tmpdir(), 'sendaro-instagram-'));
  const site = await startInstagram();
  const shown: ShownMessage[] = [];
  let app = await startApp({ folder, services: site.services });
  const page = new WebSocket(app.address.replace('http', 'ws'));
  page.on('message', data => {
    const frame: Frame = JSON.parse(String(data));
    if (frame.type === 'chat') shown.push(frame.message);
  });

  expect(await app.request('GET /api/instagram/live-status')).toEqual({ connected: false, live: false });
  await app.request('POST /api/connections', { instagram: { enabled: true } });
  // Set before the sign-in, so the status asked for right after it already names the broadcast.
  site.state.live = '42';
  const { user } = await app.request('POST /api/instagram/auth/start');
  expect(user).toMatchObject({ id: '7', username: 'Luma.Streams', fullName: 'Luma' });
  expect(await app.request('GET /api/instagram/live-status')).toMatchObject({
    live: true,
    broadcastId: '42',
  });

  // Four comments go in and three messages come out: ' hi ' loses its blanks, the empty one with a
  // 1 becomes a join, the other empty one is dropped, and 'bye' passes.
  site.comment('ann', ' hi ');
  site.comment('bo', '', 1);
  site.comment('cy', '');
  site.comment('ann', 'bye');
  await expect.poll(() => shown.length).toBe(3);
  expect(shown).toMatchObject([
    { platform: 'instagram', user: 'ann', text: 'hi', streamChannel: 'luma.streams' },
    { kind: 'event', type: 'join', user: 'bo' },
    { user: 'ann', text: 'bye' },
  ]);

  // Instagram shows the latest comments to whoever comes in.
  page.terminate();
  await app.stop();
  app = await startApp({ folder, services: site.services });
  site.comment('ann', 'again');
  const texts = async () => {
    const { messages } = (await app.request('GET /api/debug/last-chats')) as { messages: ShownMessage[] };
    return messages.map(({ text }) => text);
  };
  // The comments of the first run must not come again, so 'again' has to be the only text.
  await expect.poll(texts).toEqual(['again']);

  const { instagramAuth } = await app.request('POST /api/instagram/auth/disconnect');
  expect(instagramAuth).toEqual({ connected: false, user: null, obtainedAt: 0 });
  expect(app.log()).not.toContain('secret-session');
  expect(await app.stop()).toBe(0);
  await site.stop();
  // The folder goes last, when the app no longer uses it.
  rmSync(folder, { recursive: true });
});
