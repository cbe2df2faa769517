/*
 * Checks the chimes of the chat in a real browser: how loud the presets are, which files can be
 * chosen, and which of several open pages rings. The first two tests work on a small page of their
 * own, served once for the whole run and opened anew for each test. The last one starts a full
 * server and opens five pages on it, because there the pages have to be compared with each other.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { silence } from '../silence.ts';
import { type ServedPages, serveGround, servePages } from './serve.ts';

let ground: ServedPages;
let browser: TestBrowser;
let page: Page;

beforeAll(async () => {
  [ground, browser] = await Promise.all([serveGround('chatSounds'), startBrowser()]);
});
// If starting up failed, either of them may still be unset.
afterAll(async () => {
  await browser?.stop();
  await ground?.stop();
});
beforeEach(async () => {
  page = await browser.open(ground.address);
  // Vitest runs a function returned from `beforeEach` after the test, as it would an `afterEach`.
  return () => page.context().close();
});

const saved = async (): Promise<Settings['chatSounds']> =>
  JSON.parse((await page.locator('output').textContent()) ?? '');

test('every preset can be heard, as loud as asked, and fades away', async () => {
  const heard = await page.evaluate(() =>
    Promise.all(window.sounds.presets.map(preset => window.sounds.loudness(preset, 0.3))),
  );
  expect(heard).toHaveLength(8);
  for (const { most, after } of heard) {
    // The peak has to be audible but stay below 1, the level at which Web Audio output starts to
    // clip.
    expect(most).toBeGreaterThan(0.1);
    expect(most).toBeLessThan(1);
    expect(after).toBeLessThan(0.001);
  }
});

test('a file of the streamer is kept only when it is a sound, and small', async () => {
  await page.getByRole('switch', { name: 'Gifts' }).click();
  const sound = page.getByRole('combobox', { name: 'Sound' });
  await sound.click();
  await page.getByRole('option', { name: 'Your file' }).click();
  const test = page.getByRole('button', { name: 'Test', exact: true });
  // "Your file" is chosen, but there is no file yet, so there is nothing to test.
  expect(await test.isDisabled()).toBe(true);

  // Each file claims to be `audio/wav`, so the page can't tell by the type that `notes.wav` is
  // none. It has to look at the content.
  const choose = (name: string, buffer: Buffer) =>
    page.locator('input[type=file]').setInputFiles({ name, mimeType: 'audio/wav', buffer });
  // 1,572,864 bytes, which the page writes as 1.5 MB.
  await choose('long.wav', Buffer.alloc(1.5 * 1024 * 1024));
  await page.getByText('That file is 1.5 MB.').waitFor();
  await choose('notes.wav', Buffer.from('no sound at all'));
  await page.getByText("That file can't be played.").waitFor();
  expect((await saved()).chimes.gift.custom).toBe('');

  await choose('ding.wav', silence(0.1));
  await page.getByText('ding.wav', { exact: true }).waitFor();
  // The file is kept in the settings themselves, as a data URL with its name beside it.
  expect((await saved()).chimes.gift).toMatchObject({
    enabled: true,
    preset: 'custom',
    customName: 'ding.wav',
    custom: expect.stringMatching(/^data:audio\/wav;base64,/),
  });
  expect(await test.isEnabled()).toBe(true);
});

test('one page alone sounds: the one whose listeners the streamer chose', async () => {
  const server = await servePages();
  // Registered at once, so the server is stopped even if an expectation below fails.
  onTestFinished(() => server.stop());
  const { chatSounds } = DEFAULTS.settings;
  const config = (viewersHear: boolean) => {
    const message = { ...chatSounds.chimes.message, enabled: true };
    const sounds = { viewersHear, chimes: { ...chatSounds.chimes, message } };
    return { settings: { ...DEFAULTS.settings, chatSounds: sounds } };
  };
  // Each page is greeted with `viewersHear` off as soon as it connects.
  server.onSocket(socket =>
    socket.send(JSON.stringify({ type: 'hello', buildId: 'a', config: config(false) })),
  );

  async function open(path: string, userAgent?: string) {
    // An init script takes effect only for pages loaded after it was added, so the tab starts
    // blank and goes to its address last.
    const opened = await browser.open('about:blank', { userAgent });
    await opened.addInitScript(() => {
      const { start } = OscillatorNode.prototype;
      let rings = 0;
      // Counts the oscillators that are started, then lets them play as usual. The count is kept
      // in an attribute of the document, where the function returned below reads it.
      OscillatorNode.prototype.start = function (when) {
        document.documentElement.dataset.rings = String(++rings);
        start.call(this, when);
      };
    });
    await opened.goto(server.address + path);
    return () => opened.evaluate(() => document.documentElement.dataset.rings ?? '0');
  }
  const inApp = 'Mozilla/5.0 Chrome/150.0.0.0 Electron/45.0.0';
  // The lists expected below follow this order.
  const pages = [
    await open('/', inApp),
    await open('/?obs=1'),
    await open('/?obs=1', inApp),
    await open('/?obs=tts'),
    await open('/?obs=nowplaying'),
  ];
  const rings = () => Promise.all(pages.map(ask => ask()));
  // A page that isn't connected yet would be silent for the wrong reason.
  await expect.poll(() => server.sockets.size).toBe(pages.length);

  const say = (id: number) =>
    server.send({ type: 'chat', message: { platform: 'twitch', user: 'Ann', text: 'hi', _serverMsgId: id } });
  say(1);
  await expect.poll(rings).toEqual(['1', '0', '0', '0', '0']);
  server.send({ type: 'settings', ...config(true) });
  say(2);
  // Now the plain overlay rings, and the app stays at its 1. The third page has the overlay's
  // address too, but runs inside the app, so it stays silent both times.
  await expect.poll(rings).toEqual(['1', '1', '0', '0', '0']);
});
