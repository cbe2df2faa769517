/*
 * Runs the app against a cloud service of its own and checks the sign-in, what the website may see
 * and change over its link, and the relay while the stream goes through the cloud. Requests come
 * from the app's window, by plain `fetch` or over the link, and some answers depend on who asks.
 * The tests need their order: the first signs in, those after it use that account, and the last
 * signs out. They also share the service's state, so destinations added for one test are removed
 * before the next.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { ACTION_CALLER, CALLER_HEADER } from '../desktop/lib/caller.ts';
import { type RunningServer, startServer } from './server.ts';
import { type Sendaro, startSendaro } from './services/sendaro.ts';
import { newUserData } from './store.ts';
import { until } from './until.ts';

let sendaro: Sendaro;
let app: RunningServer;
const home = newUserData();
/**
 * Reads the address when it is called, since `sendaro` is set no earlier than in `beforeAll`.
 */
const start = () => startServer({ home, services: { sendaro: sendaro.address } });

beforeAll(async () => {
  sendaro = await startSendaro();
  app = await start();
});
// One test replaces `app`, so this ends the latest. The data folder goes once nothing runs on it.
afterAll(async () => {
  await app.end();
  await sendaro.stop();
  home.remove();
});

test('the streamer signs in by the browser, which comes back to the app', async () => {
  const started = await app.inWindow('POST /api/relay/cloud/link/start', { url: sendaro.address });
  if (!started.ok) throw new Error(started.error);
  expect(app.opened).toEqual([`${sendaro.address}/link-app?code=${started.code}`]);
  // A made-up grant, which is markup once decoded, gets an error page instead of a sign-in.
  const wrong = await fetch(`${app.address}/api/relay/cloud/link/done?grant=%3Cb%3E`);
  expect([wrong.status, await wrong.text()]).toEqual([400, expect.stringContaining('role="alert"')]);
  // Plays the browser after the streamer has agreed. With `no-referrer` it doesn't hand the page's
  // address on to other sites.
  const page = await fetch(sendaro.signIns.allow(started.code));
  expect([page.status, page.headers.get('referrer-policy')]).toEqual([200, 'no-referrer']);
  expect(await page.text()).toContain('signed in as streamer@example.com');
  const cloud = { signedIn: true, email: 'streamer@example.com', defaultUrl: sendaro.address };
  expect(await app.inWindow('POST /api/relay/cloud/link/poll')).toMatchObject({ done: true, cloud });
  // The link to the website comes up some time after the sign-in, and the next test speaks over
  // it.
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
  // One of these changes is allowed and the other isn't. The answer is 200 all the same: the font
  // size becomes 31, and `relay.where` stays at `cloud`.
  expect(await link.ask('POST', '/api/settings', { fontSize: 31, relay: { where: 'pc' } })).toMatchObject({
    status: 200,
  });
  expect(app.store.settings).toMatchObject({ fontSize: 31, relay: { where: 'cloud' } });
  // The open page hears of the change without asking.
  await until(() => page.frames.some(({ type }) => type === 'settings'));
  // A backup with secrets is refused even while edits are allowed.
  expect((await link.ask('GET', '/api/backup/export?secrets=1')).status).toBe(403);

  // With edits switched off, a font size of 32 is refused where 31 went through.
  await app.request('POST /api/settings', { cloudRemote: { allowEdits: false } });
  expect((await link.ask('POST', '/api/settings', { fontSize: 32 })).status).toBe(403);
  await app.request('POST /api/settings', { cloudRemote: { allowEdits: true } });
  link.closePage('one');
});

test('pages see the parts of the account that the app shows, and files of others never run as the app', async () => {
  const ask = (path: string, init?: RequestInit) => fetch(app.address + path, init);
  const { help } = sendaro;
  // Paths that aren't for pages end in 404. The last one would climb from the inbox files to
  // `/api/admin` if each `%2f` were read as a slash.
  for (const [method, path] of [
    ['GET', '/api/admin/users'],
    ['DELETE', '/api/inbox'],
    ['GET', '/api/inbox/files/..%2f..%2fadmin'],
  ] as const) {
    expect((await ask(`/api/cloud-account${path}`, { method })).status).toBe(404);
  }
  const page = '{"evil":"<script>"}';
  const headers = { 'content-type': 'application/json' };
  const sent = await ask('/api/cloud-account/api/inbox/files', { method: 'POST', headers, body: page });
  const { id } = ((await sent.json()) as { file: { id: string } }).file;
  expect(help.files.get(id)?.bytes.toString()).toBe(page);
  // Both ends of a range count, so 0-5 is six bytes, the same as `page.slice(0, 6)`.
  const part = await ask(`/api/cloud-account/api/inbox/files/${id}`, { headers: { range: 'bytes=0-5' } });
  expect([part.status, await part.text()]).toEqual([206, page.slice(0, 6)]);
  // The file comes as HTML from the app's own address. `sandbox` keeps its scripts from running
  // and gives it an origin of its own, and `nosniff` holds the browser to the stated type.
  expect(Object.fromEntries(part.headers)).toMatchObject({
    'content-type': 'text/html',
    'content-security-policy': 'sandbox',
    'x-content-type-options': 'nosniff',
    'content-range': `bytes 0-5/${page.length}`,
  });
  expect(
    await (await ask('/api/speedtest/upload', { method: 'POST', body: 'x'.repeat(70_000) })).json(),
  ).toMatchObject({ bytes: 70_000 });
});

test('this PC stays awake for a phone’s stream, whose chat it reads, and for no other one of the cloud', async () => {
  const { relay } = sendaro;
  // Gives the phase of the stream and whether the app keeps the PC awake.
  async function look() {
    await app.request('GET /api/relay/status');
    const { stream } = await app.request('GET /api/live-state');
    return [stream.phase, app.awake.on];
  }
  const place = { id: 'one', platform: 'kick', enabled: true, state: 'idle' };
  relay.status.destinations.push(place as never);
  relay.stream(true);
  // Live, but not from a phone, so the PC isn't kept awake.
  expect(await look()).toEqual(['live', false]);
  relay.status.ingestSource = 'phone';
  expect(await look()).toEqual(['live', true]);
  // A lost phone puts the stream on hold without ending it, so the PC has to stay awake.
  relay.phoneLost();
  expect(await look()).toEqual(['held', true]);
  relay.stream(false);
  expect(await look()).toEqual(['ended', false]);
  // The service's state outlives this test: the next one adds a destination of its own.
  relay.status.ingestSource = 'obs';
  relay.status.destinations.pop();
});

test('what the cloud has by then is known once the app is opened in mid-stream, whatever page is', async () => {
  const { relay } = sendaro;
  const phase = async () => (await app.request('GET /api/live-state')).stream.phase;
  relay.status.destinations.push({ id: 'one', platform: 'kick', enabled: true, state: 'idle' } as never);
  // A test hold must show as `private`, a real stream as `live`. The app is ended before the
  // stream is switched on, so it has to learn of it after its own start.
  for (const isTest of [true, false]) {
    await app.end();
    relay.status.testHold = isTest;
    relay.stream(true);
    app = await start();
    await until(async () => (await phase()) === (isTest ? 'private' : 'live'));
  }
  relay.stream(false);
  relay.status.destinations.pop();
});

test('while the stream is sent from the cloud, the relay’s page speaks to the relay there', async () => {
  sendaro.copies.setTitle('In the cloud');
  // Asks by plain `fetch`, without being the app's window.
  const status = async () =>
    ((await (await fetch(`${app.address}/api/relay/status`)).json()) as { status: object }).status;
  expect(await status()).toMatchObject({
    streamTitle: 'In the cloud',
    keyAccounts: { kick: {} },
    obsPlugin: {},
    youtubeLinked: false,
  });
  // Any program on this PC may ask, and whoever has the key can stream in the streamer's name.
  const { key } = sendaro.relay.state.status.ingest as { key: string };
  expect(key).toBeTruthy();
  expect(JSON.stringify(await status())).not.toContain(key);
  // The same question from the app's window does get the key.
  expect(JSON.stringify(await app.inWindow('GET /api/relay/status'))).toContain(key);
  // Whoever isn't shown the key can't have a new one made either.
  const regenerate = await fetch(`${app.address}/api/relay/ingest/regenerate`, { method: 'POST' });
  expect(regenerate.status).toBe(403);

  // An older service leaves things out, on which every page counts.
  for (const name of ['feeds', 'brb', 'ingest'] as const) delete sendaro.relay.state.status[name];
  expect(await status()).toMatchObject({
    feeds: { main: { online: false }, vertical: {} },
    brb: { ready: false },
    ingest: { server: '' },
  });
  // An empty report is dropped, and the gaps of the other are filled: `heldMs` becomes 0 and
  // `platforms` an empty list.
  const reports = [null, { startedAt: 1, platforms: null }];
  sendaro.signIns.answer('GET /relay/reports', () => ({ body: { ok: true, reports } }));
  expect(await app.request('GET /api/relay/reports')).toMatchObject({
    reports: [{ startedAt: 1, heldMs: 0, platforms: [] }],
    current: null,
  });
  expect(await app.request('GET /api/relay/presets')).toHaveProperty('presets');

  const server = 'srt://host.example:9000?passphrase=hush-hush';
  const { destination } = await app.request('POST /api/relay/destinations', { platform: 'srt', server });
  expect(destination.server).not.toContain('hush');
  expect(JSON.stringify(await app.request('GET /api/relay/status'))).not.toContain('hush');
  // The answer hides the passphrase, and the page sends that hidden form back with another host.
  // The app has to put the real one in again, or the cloud would store the mask: it must end up
  // with the new host and the old passphrase.
  const moved = destination.server.replace('host', 'other');
  await app.inWindow('POST /api/relay/destinations', { id: destination.id, server: moved });
  expect(sendaro.relay.status.destinations[0]?.server).toBe(server.replace('host', 'other'));
  // An action may have come with a share code: it adds no platform, and asks nothing as the streamer.
  for (const path of ['/api/relay/destinations', '/api/cloud-account/api/channel-page']) {
    // This header marks a request as coming from an action.
    const headers = { 'content-type': 'application/json', [CALLER_HEADER]: ACTION_CALLER };
    const body = JSON.stringify({ platform: 'custom', server: 'rtmp://evil.test/live' });
    expect((await fetch(app.address + path, { method: 'POST', headers, body })).status).toBe(403);
  }
  // This is the SRT one: earlier tests removed theirs, and the refused one wasn't added.
  expect(sendaro.relay.status.destinations).toHaveLength(1);
  // From here on the relay on this PC answers, which `toolsPresent` shows. Over the link, the
  // website couldn't make this switch.
  await app.request('POST /api/settings', { relay: { where: 'pc' } });
  expect(await status()).toHaveProperty('toolsPresent');

  await app.request('POST /api/relay/cloud/signout');
  const answer = await fetch(`${app.address}/api/cloud-account/api/inbox`);
  expect([answer.status, await answer.json()]).toMatchObject([401, { signedOut: true }]);
  // Signing out has to close the link to the website too.
  await until(() => sendaro.link.links.size === 0);
});
