import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningApp, startApp } from './app.ts';
import { connectPage } from './livePage.ts';
import { startServer } from './server.ts';
import { type Sendaro, startSendaro } from './services/sendaro.ts';
import { startTwitch } from './services/twitch.ts';
import { signIn } from './signIn.ts';

let sendaro: Sendaro;
let app: RunningApp;
beforeAll(async () => {
  sendaro = await startSendaro();
  // Set before the app starts, because a later test expects this rule to have been read at the
  // start.
  sendaro.state.rules = [{ pause: 'kick', below: '999' }];
  app = await startApp({ services: { sendaro: sendaro.address } });
});
afterAll(async () => {
  await app.stop();
  await sendaro.stop();
});

test('a bug goes from the page to its fix in the bell', async () => {
  const png = Buffer.alloc(1000, 7);
  const upload = (body: Buffer) =>
    fetch(`${app.address}/api/bug-report/files?name=a.png`, {
      method: 'POST',
      headers: { 'content-type': 'image/png' },
      body: new Uint8Array(body),
    });
  const { file } = (await (await upload(png)).json()) as { file: { id: string } };
  // Besides being refused, this upload leaves the 413 line in the log that the report is expected
  // to carry below.
  expect((await upload(Buffer.alloc(30_000_000))).status).toBe(413);
  const noPicture = await app.request('POST /api/bug-report/files', {});
  expect(noPicture).toMatchObject({ error: 'That picture is empty.' });

  const sent = await app.request('POST /api/bug-report', {
    message: 'It broke',
    files: [file.id],
    where: 'Home',
  });
  expect(sent).toEqual({ ok: true, id: 1, signedIn: false });
  const bug = sendaro.state.bugs.get(1)!;
  expect(bug.report).toMatchObject({ files: ['picture-1'], page: 'Home' });
  expect(bug.report.log).toMatch(/warn {2}\[fail\] api POST \/api\/bug-report\/files 413/);

  // Changed on the service's side alone, so the app can learn of it only by asking there.
  bug.status = 'fixed';
  const { reports } = await app.request('GET /api/bug-report');
  expect(reports[0]?.status).toBe('fixed');
  const { notifications, unreadByCategory } = await app.request('GET /api/notifications');
  expect(notifications.map(row => row.kind)).toEqual(['bugFixed']);
  expect(unreadByCategory.system).toBe(1);

  const [row] = notifications;
  await app.request('POST /api/notifications/:id/dismiss', {}, `/api/notifications/${row?.id}/dismiss`);
  expect((await app.request('GET /api/notifications')).notifications).toEqual([]);
});

test('one switch of the notices changes, the others stay, and nonsense changes nothing', async () => {
  const prefs = (body: object) => app.request('POST /api/notifications/prefs', body);
  // `constructor` is a name that plain objects inherit, so a lookup that follows the prototype
  // would take it for a known switch.
  expect((await prefs({ popup: { drop: false, constructor: true } })).prefs.popup).toMatchObject({
    drop: false,
    ended: true,
  });
  expect(await prefs({ sound: 'no', bell: { nonsense: true } })).toMatchObject({
    error: 'Nothing to change',
  });
  // `drop` is still off for the popup from the first request and on for the bell: each place keeps
  // its own switches.
  expect((await app.request('GET /api/notifications/prefs')).prefs).toMatchObject({
    sound: true,
    popup: { drop: false },
    bell: { drop: true },
  });
});

test('rules are read at the start, and what was done is told at the end', async () => {
  // Polled, because the line may come only after `startApp` has returned.
  await expect.poll(app.log).toContain('[app-rules] paused: kick');
  const page = await connectPage(app.port);
  page.socket.close();
  expect(page.config.connStatus).toMatchObject({ kick: { state: 'paused' }, tiktok: { state: 'idle' } });
  const events = [{ kind: 'click', label: 'Go live', path: 'home', at: Date.now() }];
  const answer = await fetch(`${app.address}/api/usage/events`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ events }),
  });
  expect(answer.status).toBe(204);
  await app.stop();
  // The first event is the app's own; the test sent only the second.
  expect(sendaro.state.events.map(event => event.label)).toEqual(['App opened', 'Go live']);
});

test('updates wait for the end of a stream also where OBS was never linked', async () => {
  const twitch = await startTwitch();
  twitch.goLive();
  const here = await startServer({ services: twitch.services, prepare: store => signIn(store, twitch) });
  await expect.poll(async () => (await here.request('GET /api/updates')).updates.live).toBe(true);
  await here.end();
  await twitch.stop();
});
