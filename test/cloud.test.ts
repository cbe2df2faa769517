import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from './server.ts';
import { type Sendaro, startSendaro } from './services/sendaro.ts';
import { until } from './until.ts';

let sendaro: Sendaro;
let app: RunningServer;

beforeAll(async () => {
  sendaro = await startSendaro();
  app = await startServer({ services: { sendaro: sendaro.address } });
});
afterAll(async () => {
  await app.end();
  await sendaro.stop();
});

test('the streamer signs in by the browser, which comes back to the app', async () => {
  const started = await app.request('POST /api/relay/cloud/link/start', { url: sendaro.address });
  if (!started.ok) throw new Error(started.error);
  expect(app.opened).toEqual([`${sendaro.address}/link-app?code=${started.code}`]);
  const wrong = await fetch(`${app.address}/api/relay/cloud/link/done?grant=%3Cb%3E`);
  expect([wrong.status, await wrong.text()]).toEqual([400, expect.stringContaining('role="alert"')]);
  const page = await fetch(sendaro.signIns.allow(started.code));
  expect([page.status, page.headers.get('referrer-policy')]).toEqual([200, 'no-referrer']);
  expect(await page.text()).toContain('signed in as streamer@example.com');
  const cloud = { signedIn: true, email: 'streamer@example.com', defaultUrl: sendaro.address };
  expect(await app.request('POST /api/relay/cloud/link/poll')).toMatchObject({ done: true, cloud });
  await until(() => sendaro.link.links.size === 1 && sendaro.link.statuses.length > 0);
  expect((await app.request('GET /api/notifications/prefs')).sitePush).toBe(true);
});

test('the website shows the running app, and changes what it may', async () => {
  const { link } = sendaro;
  const page = link.openPage('one');
  await until(() => page.frames.some(({ type }) => type === 'hello'));

  const config = await link.ask('GET', '/api/config?fresh=1');
  expect([config.status, config.type]).toEqual([200, expect.stringContaining('json')]);
  expect(JSON.parse(config.body)).toMatchObject({
    settings: { fontSize: 14 },
    kickAuth: { connected: false },
  });
  expect(await link.ask('POST', '/api/settings', { fontSize: 31, relay: { where: 'pc' } })).toMatchObject({
    status: 200,
  });
  expect(app.store.settings).toMatchObject({ fontSize: 31, relay: { where: 'cloud' } });
  await until(() => page.frames.some(({ type }) => type === 'settings'));
  expect((await link.ask('GET', '/api/backup/export?secrets=1')).status).toBe(403);

  await app.request('POST /api/settings', { cloudRemote: { allowEdits: false } });
  expect((await link.ask('POST', '/api/settings', { fontSize: 32 })).status).toBe(403);
  await app.request('POST /api/settings', { cloudRemote: { allowEdits: true } });
  link.closePage('one');
});
