import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { sanitizeSchedule } from '#shared/relay/videoStartTimes.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type RunningServer, startServer } from '../server.ts';
import { type Sendaro, startSendaro } from '../services/sendaro.ts';
import { openTab } from './openTab.ts';

// The simulcast that is sent from the streamer's account.

let sendaro: Sendaro;
let app: RunningServer;
let browser: TestBrowser;
let page: Page;

beforeAll(async () => {
  [sendaro, browser] = await Promise.all([startSendaro(), startBrowser()]);
  app = await startServer({ withPages: true, services: { sendaro: sendaro.address } });
  page = await browser.open(app.address, { inWindow: true });
});
afterAll(async () => {
  await browser?.stop();
  await app?.end();
  await sendaro?.stop();
});

const dialog = () => page.getByRole('dialog').last();
const button = (name: string | RegExp) => dialog().getByRole('button', { name });
const says = (text: string | RegExp) => dialog().getByText(text).first().waitFor();

test('a new streamer signs in beside what was refused', async () => {
  await page.getByRole('button', { name: 'Platforms', exact: true }).click();
  await button('Sign in').click();
  await button('Use email and password instead').click();
  await dialog().getByRole('textbox', { name: 'Email' }).fill('streamer@example.com');
  const password = dialog().getByRole('textbox', { name: 'Password' });
  await password.fill('wrong');
  await password.press('Enter');
  await says(/password don’t match/);
  await password.fill('pass word');
  await password.press('Enter');
  await says(/^Signed in as/);
  await says('No platforms turned on.');
});

test('a switch here turns nothing back that was changed on the website', async () => {
  const { settings } = sendaro.relay.status;
  Object.assign(settings!, { youtubePrivacy: 'private', protectionHoldMin: 9 });
  await dialog().getByRole('switch', { name: 'Turn Sendaro off' }).click();
  await dialog().getByRole('switch', { name: 'Turn Sendaro on' }).waitFor();
  expect(settings).toMatchObject({ enabled: false, youtubePrivacy: 'private', protectionHoldMin: 9 });
  await dialog().getByRole('switch', { name: 'Turn Sendaro on' }).click();
});

test('whoever turns Sendaro off on air reads who still sees the stream', async () => {
  const { status, stream } = sendaro.relay;
  // An older service names no source.
  Object.assign(status, { direct: ['twitch'], ingestSource: undefined });
  stream(true);
  await says(/^OBS → cloud/);
  await dialog().getByRole('switch', { name: 'Turn Sendaro off' }).click();
  const question = page.getByRole('alertdialog');
  await question.getByText(/^Twitch viewers see your stream: .+ Your other platforms stop/).waitFor();
  await question.getByRole('button', { name: 'Cancel' }).click();

  // OBS is set up as before, and sends nothing.
  Object.assign(status, { ingestSource: 'video' });
  await says(/^Playing a video/);
  await dialog().getByRole('switch', { name: 'Turn Sendaro off' }).click();
  await question.getByText('End your stream everywhere?').waitFor();
  await question.getByRole('button', { name: 'Cancel' }).click();
  Object.assign(status, { direct: undefined, ingestSource: 'obs' });
  stream(false);
});

test('Home calls off at once a test that hasn’t begun, and no stream live that comes in while Sendaro is off', async () => {
  const { status, stream } = sendaro.relay;
  const kick = { id: 'k', platform: 'kick', enabled: true, state: 'idle' } as never;
  Object.assign(status, { destinations: [kick], testHold: true });
  const other = await browser.open(app.address);
  await other.getByRole('button', { name: 'Skip and look around' }).click();
  const card = other.getByRole('region', { name: 'Stream status' });
  await card.getByRole('button', { name: 'Cancel the test' }).click();
  await expect.poll(() => status.testHold).toBe(false);

  status.enabled = false;
  stream(true);
  await card.getByText('Sendaro is off, so no platform gets your stream').waitFor();
  await card.getByRole('button', { name: 'Turn Sendaro on' }).waitFor();
  stream(false);
  Object.assign(status, { enabled: true, destinations: [] });
  await other.close();
});

test('a video that is still scheduled on this PC can be cancelled while the cloud sends', async () => {
  const startAt = Date.now() + 86_400_000;
  const left = sanitizeSchedule({ id: 'left', ids: ['video'], days: [0, 1, 2, 3, 4, 5, 6], startAt });
  app.store.setRelayVideoSchedules([left!]);
  const other = await browser.open(app.address);
  await openTab(other, 'sendaroVideo');
  await other.getByText('Scheduled on this PC').waitFor();
  // It asks once more.
  const cancel = other.getByRole('listitem').filter({ hasText: 'Every day' }).getByRole('button');
  await cancel.click();
  await cancel.click();
  await other.getByText('Scheduled on this PC').waitFor({ state: 'detached' });
  expect(app.store.relay.videoSchedules).toEqual([]);
  await other.close();
});

test('a BRB screen is made and used whatever page is open meanwhile', async () => {
  const { status } = sendaro.relay;
  const obsOutput = { width: 64, height: 36, fps: 10, sampleRate: 48_000, channelCount: 2 };
  Object.assign(status.brb, { obsOutput });
  Object.assign(status.settings!, { protection: true });
  const other = await browser.open(app.address);
  await other.evaluate(() => {
    const asked = VideoEncoder.isConfigSupported;
    const word = new Promise(go => window.addEventListener('test:go', go));
    VideoEncoder.isConfigSupported = config => word.then(() => asked(config));
  });
  await other.route('**/api/relay/brb', route => route.fulfill({ json: { ok: true, status } }));
  await openTab(other, 'sendaroProtection');
  await other.getByRole('button', { name: 'Use this BRB screen' }).click();
  const making = other.getByText('Making your clip… 0%');
  await making.waitFor();
  await openTab(other, 'home');
  await making.waitFor({ state: 'detached' });
  await openTab(other, 'sendaroProtection');
  await making.waitFor();
  await openTab(other, 'home');
  await making.waitFor({ state: 'detached' });
  const sent = other.waitForRequest('**/api/relay/brb');
  await other.evaluate(() => void window.dispatchEvent(new Event('test:go')));
  expect((await sent).headers()['x-filename']).toBe('Calm%20Waves%20BRB.webm');

  // A reload begins it anew.
  await other.evaluate(() => {
    VideoEncoder.isConfigSupported = () => new Promise(() => {});
  });
  await openTab(other, 'sendaroProtection');
  await other.getByLabel('Title', { exact: true }).fill('BACK SOON');
  await other.getByRole('button', { name: 'Use this BRB screen' }).click();
  await making.waitFor();
  const sentAnew = other.waitForRequest('**/api/relay/brb');
  await other.reload();
  await sentAnew;
  expect(await other.getByLabel('Title', { exact: true }).inputValue()).toBe('BACK SOON');

  // What was refused since hides nothing of the clip that viewers get.
  const made = { ...obsOutput, fps: 30 };
  Object.assign(status.brb, { ready: true, name: 'Old.mp4', made, stale: true, sourceKept: false });
  await other.unroute('**/api/relay/brb');
  await other.route('**/api/relay/brb', route =>
    route.fulfill({ status: 400, json: { error: 'No video.' } }),
  );
  await openTab(other, 'sendaroProtection');
  await other.getByText(/^Made for other settings than/).waitFor();
  const file = { name: 'song.txt', mimeType: 'text/plain', buffer: Buffer.from('la') };
  await other.locator('input[type=file]').setInputFiles(file);
  await other.getByText('No video.').waitFor();
  expect(await other.getByText(/^Made for other settings than/).count()).toBe(1);
  await other.close();
});

test('nothing is called fine while a platform has given up, and each button leads to what it names', async () => {
  const { status } = sendaro.relay;
  const error = { kind: 'key_rejected', message: 'Kick rejected the stream key.' };
  const kick = { id: 'k', platform: 'kick', label: 'Kick', enabled: true, state: 'failed', error };
  const report = { startedAt: Date.now() - 7_200_000, endedAt: Date.now() - 3_600_000 };
  const noon = Date.UTC(2026, 0, 1, 12);
  const reports = [report, { startedAt: noon, endedAt: noon + 3_600_000 }];
  sendaro.signIns.answer('GET /relay/reports', () => ({ body: { ok: true, reports } }));
  Object.assign(status, { destinations: [kick], lastReport: report, ingestSource: 'video' });
  await says('Kick: Stopped trying · Kick rejected the stream key.');
  expect(await dialog().getByText('Nothing to fix.').count()).toBe(0);

  await button('All your streams').click();
  await says('Thursday, January 1');
  await page.keyboard.press('Escape');
  await button('Fix Kick').click();
  await dialog().getByRole('heading', { name: 'Kick', exact: true }).waitFor();
  await button('Platforms').click();
  await button(/Sending from Sendaro Cloud/).click();
  await button('Open Stream a video').click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await page.getByRole('heading', { name: 'Stream a video' }).first().waitFor();

  Object.assign(status, { destinations: [], lastReport: null, ingestSource: 'obs' });
  await page.getByRole('button', { name: 'Platforms', exact: true }).click();
  await button(/Sending from Sendaro Cloud/).click();
});

test('a phone that the cloud had before is there again after a while with this PC', async () => {
  const sources = () => [sendaro.relay.status.ingestSource, app.store.settings.relay.ingestSource];
  Object.assign(sendaro.relay.status, { ingestSource: 'phone' });
  await app.request('POST /api/settings', { relay: { ingestSource: 'phone' } });
  // With platforms left, the switch would ask first.
  await says(/your stream goes to no platform yet/);
  const choose = (name: string) => dialog().getByRole('radio', { name, exact: true }).click();
  await choose('This PC');
  await expect.poll(sources).toEqual(['phone', 'obs']);
  await choose('Sendaro Cloud');
  await expect.poll(sources).toEqual(['phone', 'phone']);
  Object.assign(sendaro.relay.status, { ingestSource: 'obs' });
  await app.request('POST /api/settings', { relay: { ingestSource: 'obs' } });
});

test('a stream that was turned away says why, and a cloud that is away is never called off', async () => {
  sendaro.relay.status.refused = { why: 'session-limit', until: Date.now() + 600_000 };
  await says(/your stream hit the 24-hour limit/);
  sendaro.relay.status.refused = null;
  await says(/^Waiting for OBS|^On, but/);
  sendaro.relay.status.feeds.main.online = true;
  await says("You're live on Sendaro Cloud. End the stream to switch.");
  await sendaro.stop();
  await says("Status unknown: can't reach Sendaro Cloud");
  await says(/your stream keeps going to your platforms/);
  // Who needs to stream right now can.
  await dialog().getByRole('radio', { name: 'This PC' }).click();
  await says('This PC sends a copy to every platform');
});
