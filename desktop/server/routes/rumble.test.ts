import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { RUMBLE_LINK, type RumbleStandIn, startRumble } from '../../../test/services/rumble.ts';

let rumble: RumbleStandIn;
let app: RunningServer;

beforeAll(async () => {
  rumble = await startRumble();
  app = await startServer({ services: rumble.services });
});
afterAll(async () => {
  await app.end();
  await rumble.stop();
});

const status = () => app.request('GET /api/rumble/status');
const liveState = async () => (await app.request('GET /api/live-state')).platforms.rumble;

test('a saved link starts the chat, and nobody ever sees it again', async () => {
  const refused = await app.request('POST /api/rumble/link', { url: 'http://rumble.com' });
  expect(refused).toMatchObject({ error: 'The link must start with https.' });
  expect(await status()).toMatchObject({ linkSaved: false, enabled: false, state: 'idle' });

  const page = await app.openPage('view=chat');
  const saved = await app.request('POST /api/rumble/link', { url: ` ${RUMBLE_LINK} ` });
  expect(saved).toMatchObject({
    ok: true,
    status: { linkSaved: true, enabled: true },
    connections: { rumble: { enabled: true } },
  });
  await expect.poll(liveState).toMatchObject({ live: true, viewerCount: 12 });
  const answers = [saved, await status(), await app.request('GET /api/debug/rumble'), page.frames];
  expect(JSON.stringify(answers)).not.toContain('SECRET');

  const removed = await app.request('POST /api/rumble/link/remove');
  expect(removed).toMatchObject({ status: { linkSaved: false, enabled: false, state: 'idle' } });
  expect(await liveState()).toBeUndefined();
});

test('a test shows one line and one rant, or the sender’s own, but nothing in Live mode', async () => {
  await app.request('POST /api/settings', { productionMode: false });
  expect(await app.request('POST /api/simulate/rumble')).toEqual({ ok: true, chats: 1, events: 1 });
  const own = { livestreams: [{ chat: { recent_messages: [{ username: 'Ann', text: 'mine' }] } }] };
  expect(await app.request('POST /api/simulate/rumble', own)).toEqual({ ok: true, chats: 1, events: 0 });
  expect(app.store.rumble.apiUrl).toBe('');

  await app.request('POST /api/settings', { productionMode: true });
  expect(await app.request('POST /api/simulate/rumble')).toMatchObject({ error: 'production mode enabled' });
});
