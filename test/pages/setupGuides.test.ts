import { createRequire } from 'node:module';
import type readQrCode from 'jsqr';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { ObsCheckItem } from '#shared/contract/obsCheck.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type RunningServer, startServer } from '../server.ts';
import { startObs } from '../services/obs.ts';
import { startPlatform } from '../services/platform.ts';
import { type Sendaro, startSendaro } from '../services/sendaro.ts';
import { canStream, type Streaming, startStreaming } from '../services/streamer.ts';
import { until } from '../until.ts';
import { openTab } from './openTab.ts';

// Somebody who has never streamed, with nothing but the guide to go by.

let browser: TestBrowser;
let sendaro: Sendaro;
let app: RunningServer;
let page: Page;
const ends: (() => unknown)[] = [];

beforeAll(async () => {
  [browser, sendaro] = await Promise.all([startBrowser(), startSendaro()]);
});
afterEach(async () => {
  await page.context().close();
  for (const end of ends.splice(0).reverse()) await end();
  await app.end();
});
afterAll(async () => {
  await browser.stop();
  await sendaro.stop();
});

async function openSetup() {
  await openTab(page, 'sendaroObs');
  await page.getByRole('region', { name: 'Your setup' }).first().waitFor();
}
/** The setup stands on Home, whose own first steps are another matter. */
async function openGuide() {
  const skip = page.getByRole('button', { name: 'Skip and look around' });
  await skip.click();
  await skip.waitFor({ state: 'detached' });
  await openSetup();
}
const see = (text: string | RegExp) => page.getByText(text).first().waitFor();
const pick = (text: string) => page.getByText(text, { exact: true }).first().click();
const button = (name: string | RegExp) =>
  page.getByRole('main').getByRole('button', { name, exact: true }).first();
const press = (name: string | RegExp) => button(name).click();
/**
 * A second press that comes too early is taken for a double one, so it is made again until the next screen is there. A
 * click would wait for its button, and might find the next screen's: the page itself presses what it shows.
 */
const nextTo = (name: string, heading: string | RegExp) =>
  until(async () => {
    if (await page.getByRole('heading', { level: 3, name: heading }).isVisible()) return true;
    await button(name).evaluateAll(([found]) => (found as HTMLElement | undefined)?.click());
    return false;
  }, 50);
const linkTo = ({ port, state: { password } }: Awaited<ReturnType<typeof startObs>>) => ({
  actions: { obs: { enabled: true, host: '127.0.0.1', port, password } },
});
const relayStatus = async () => (await app.request('GET /api/relay/status')).status;

test.skipIf(!canStream)(
  'on this PC: OBS is switched over, tried in private, and live on a word',
  async () => {
    const [obs, platform] = await Promise.all([startObs(), startPlatform()]);
    ends.push(obs.stop, platform.stop);
    app = await startServer({
      withPages: true,
      withTools: true,
      // Its usual port may be taken here.
      prepare: store => void store.updateSettings({ actions: { obs: { port: obs.port } } } as never),
    });
    page = await browser.open(app.address);
    await openGuide();
    await page.getByRole('radio', { name: 'This PC' }).click();
    await press('Add a platform');
    await see('Where do your viewers watch you?');
    const { server, state } = platform;
    await app.request('POST /api/relay/destinations', {
      platform: 'custom',
      name: 'Den',
      server,
      key: state.key,
    });
    await see('1 platform added');

    await nextTo('Next', 'What do you stream with?');
    await nextTo('Next', 'How should OBS send to this PC?');
    expect(await button('Next').isDisabled()).toBe(true);
    await pick("OBS's own stream");
    await nextTo('Next', 'Send OBS to this app');
    // The app switches OBS over by itself as soon as it is on.
    await press('Turn on');
    await page.getByLabel("OBS's password").fill(obs.state.password);
    await page.keyboard.press('Enter');
    await see('OBS is sending to the relay.');
    // It went there by itself until now.
    await see("Twitch isn't in your platforms.");
    const target = obs.state.service.streamServiceSettings;
    expect(target).toMatchObject({ service: 'Twitch', server: expect.stringContaining('127.0.0.1') });

    // A test that is skipped holds nothing back.
    await toTest();
    await see('Press Start Streaming in OBS');
    await see(/^Waiting 0:/);
    await see('Only you see this test.');
    expect((await relayStatus()).testHold).toBe(true);
    await nextTo('Skip the test for now', /^Go live: press/);
    await see('You skipped the test in');
    await expect.poll(async () => (await relayStatus()).testHold).toBe(false);

    await toTest('step 2');
    await see(/^Waiting 0:/);
    const streaming: Streaming = startStreaming(`${target.server}/key-of-a-signed-in-account`);
    ends.push(streaming.stop);
    await see(/^It works/);
    await page.getByAltText('What your stream shows right now').waitFor();
    expect(platform.seen.started).toBe(0);
    await press('Next: go live');
    await press('Go live on Den');
    await vi.waitFor(() => expect(platform.isLive()).toBe(true), { timeout: 60_000 });
    // Home takes over, from its top.
    await button('Go live on Den').waitFor({ state: 'detached' });
    await expect.poll(() => page.getByRole('main').evaluate(main => main.scrollTop)).toBe(0);
    await expect.poll(async () => (await relayStatus()).destinations).toMatchObject([{ state: 'live' }]);
    // And keeps it: the guide has done its work.
    await streaming.stop();
    await page.getByRole('heading', { name: 'Stream ended' }).waitFor();
    // Not everything is set while the next stream lacks a platform.
    await openSetup();
    await see("Twitch isn't in your platforms.");
    // On Linux nobody looks whether it is open.
    await seeing({ obsOpen: false });
    obs.quit();
    await see('Not open yet');
    // What OBS told before says nothing of one that lets nobody in.
    obs.state.password = 'a new one';
    obs.open();
    await see('Not connected');
    await expect
      .poll(async () => (await app.request('GET /api/notifications')).notifications.map(({ title }) => title))
      .toContain("OBS didn't let Sendaro in");
    // After a restart nobody knows where it sends: it may stream here before it is linked.
    await seeing({ obsPointed: false });
    await press(/^Test (it|again)$/);
    await see('Open OBS: the test begins');
    await expect.poll(async () => (await relayStatus()).testHold).toBe(true);
  },
);

/** The test's screen, which asks for a stream once no platform would get it. */
const toTest = (by = 'Next: test it') =>
  nextTo(by, /^Try it before you go live|^Nothing arrived|^(Press )?Start /i);

const WINDOWS = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome/140.0.0.0';
const item = (level: ObsCheckItem['level'], title: string): ObsCheckItem => ({
  level,
  id: 'keyint',
  title,
  detail: 'Set it to 2 s in Settings → Output.',
});

/** What this PC would see, in place of what it does. */
const seeing = (seen: object) =>
  page.route('**/api/relay/status', async route => {
    const response = await route.fetch();
    const json = await response.json();
    await route.fulfill({ response, json: { ...json, status: { ...json.status, ...seen } } });
  });

async function openCloud(status: object = {}, settings: object = {}) {
  Object.assign(sendaro.relay.status, status);
  app = await startServer({
    withPages: true,
    services: { sendaro: sendaro.address },
    prepare(store) {
      store.setRelayCloud(sendaro.signIns.state.signIn);
      store.updateSettings(settings as never);
    },
  });
  page = await browser.open(app.address, { inWindow: true, userAgent: WINDOWS });
  /** What this PC would see of the plugin and of OBS. */
  const seen = { obsPlugin: { installed: false } as object, obsFix: { can: [] as string[] } };
  await seeing(seen);
  await openGuide();
  return seen;
}

test('from the cloud: the plugin is found by itself, and a test names what to change and changes it', async () => {
  sendaro.state.plugin = { file: 'Setup.exe', version: '2.0.0', bytes: 1, source: '' };
  const obs = await startObs();
  ends.push(obs.stop);
  /** Home hears from OBS first that a stream runs, and has to know that nobody sees it. */
  async function stream(active: boolean) {
    Object.assign(obs.state.stream, { active, since: active ? Date.now() : 0 });
    await page.waitForResponse(
      async answer =>
        answer.url().endsWith('/api/obs/stream/status') && (await answer.json()).status.active === active,
    );
    sendaro.relay.stream(active);
  }
  const seen = await openCloud({}, linkTo(obs));
  await press('Connect');
  await nextTo('Next', 'Add Sendaro to OBS');
  await see('Looking for it on this PC');
  seen.obsPlugin = { installed: true, version: '2.0.0', signedIn: false };
  await see('Open OBS and sign in');
  seen.obsPlugin = { installed: true, version: '2.0.0', signedIn: true, account: 'me@x.test' };
  await see('OBS is ready to stream');
  // Nobody is told to start while no test keeps that stream from the platforms.
  const start = '**/api/relay/obs-check/start';
  await page.route(start, route => route.fulfill({ status: 409, json: { error: 'Busy.' } }), { times: 1 });
  await toTest();
  await see('Nothing arrived yet');
  await see('Your next stream is public');
  expect(await page.getByText('Press Start Streaming').count()).toBe(0);
  await press('Wait again');
  await see('Press Start Streaming in OBS');
  await see(/^Waiting 0:/);

  await stream(true);
  await see('Got it. Checking your settings');
  sendaro.relay.found([item('fix', 'Keyframes every 8 s')]);
  seen.obsFix = { can: ['keyint'] };
  await see('It works. One setting needs a fix');
  const changed = 'Keyframes set to every 2 seconds.';
  await page.route('**/api/relay/obs-fix', route => route.fulfill({ json: { ok: true, changed } }));
  await press('Fix in OBS');
  await see(changed);
  // The next test waits before the streamer can start again.
  await stream(false);
  await see(/^Waiting 0:/);
  expect(sendaro.relay.status.testHold).toBe(true);
  await stream(true);
  sendaro.relay.found([item('ok', 'Keyframes every 2 s')]);
  await see('It works, and your settings look right');

  // Whoever comes back has nothing to do twice.
  await page.reload();
  await openSetup();
  await see('Your settings look right');
  sendaro.relay.stream(false);
});

test('with a phone: the stream is added by a code that nobody sees unasked', async () => {
  await openCloud(
    { ingestSource: 'obs', obsCheck: null, lastObsCheck: null, lastReport: null },
    { relay: { ingestSource: 'phone' } },
  );
  // Chosen in the first steps, and known to the cloud without being asked again.
  await see('A phone');
  expect(sendaro.relay.status.ingestSource).toBe('phone');
  await press('Connect');
  await nextTo('Next', 'Pick your streaming app');
  expect(await button('Next').isDisabled()).toBe(true);
  await pick('Moblin');
  // Both know: the cloud which one, this PC that it is none of a platform's own.
  await expect.poll(() => sendaro.relay.status.phoneApp).toBe('moblin');
  await expect.poll(() => app.store.settings.relay.phoneApp).toBe('app');
  await nextTo('Next', 'Add your stream to the app');
  const code = page.getByRole('img', { name: 'QR code that adds the Sendaro stream to Moblin' });
  await see('never show it on stream');
  expect(await code.count()).toBe(0);
  expect(await page.content()).not.toContain('live-key');

  await press('Show the QR code');
  const pixels = await code.evaluate(async svg => {
    const image = new Image();
    const text = new XMLSerializer().serializeToString(svg);
    image.src = `data:image/svg+xml,${encodeURIComponent(text)}`;
    await image.decode();
    const canvas = new OffscreenCanvas(520, 520).getContext('2d')!;
    canvas.fillStyle = '#fff';
    canvas.fillRect(0, 0, 520, 520);
    canvas.drawImage(image, 0, 0, 520, 520);
    return [...canvas.getImageData(0, 0, 520, 520).data];
  });
  const { default: readCode }: { default: typeof readQrCode } = createRequire(import.meta.url)('jsqr');
  const read = readCode(new Uint8ClampedArray(pixels), 520, 520)?.data ?? '';
  const [scheme, added = ''] = read.split('?');
  expect([scheme, JSON.parse(decodeURIComponent(added))]).toMatchObject([
    'moblin://',
    { streams: [{ name: 'Sendaro', url: sendaro.relay.status.ingest.srtla!.url }] },
  ]);

  await toTest();
  await see('Start streaming on your phone');
  await see(/^Waiting 0:/);
  sendaro.relay.check({ wrongKey: true });
  await see(/reached us with the wrong key/);
  await press('Add the stream again');
  await button('Show the QR code').waitFor();

  // While Sendaro is off, no other reason is named, and nothing is waited for.
  const { status } = sendaro.relay;
  Object.assign(status, { obsCheck: null });
  status.settings!.enabled = false;
  await toTest();
  await see('Start streaming on your phone');
  await nextTo('Skip the test for now', 'Go live');
  await see("Sendaro is off, so your stream won't go to your platforms.");
  expect(await page.getByText('this moves on by itself').count()).toBe(0);
  status.settings!.enabled = true;
  await see(/this moves on by itself$/);
});
