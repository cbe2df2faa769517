/*
 * Checks the running app through its window, its OBS overlay and its API at once. The tests share
 * one browser, one app and one folder, so what one test saves is still there for the next. The
 * second test stops the app and puts a new one in `app`, on the same folder and port; the test
 * after it and the clean-up then use that one.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningApp, startApp } from '../app.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { openTab } from './openTab.ts';

const folder = mkdtempSync(join(tmpdir(), 'sendaro-window-'));
let browser: TestBrowser;
let app: RunningApp;

beforeAll(async () => {
  [browser, app] = await Promise.all([startBrowser(), startApp({ folder })]);
});
afterAll(async () => {
  await Promise.all([browser.stop(), app.stop()]);
  // Removed after the app has stopped, as it works in this folder until then.
  rmSync(folder, { recursive: true, force: true });
});

/** Drawn once it is connected: what is said before that it never hears. */
async function openOverlay() {
  const overlay = await browser.open(`${app.address}/?obs=1`);
  await overlay.locator('.overlay-page').waitFor();
  return overlay;
}

const say = (text: string) => ({ platform: 'twitch', user: 'Ann', text, timestamp: Date.now() }) as const;

test('chat shows in the window and in OBS, and an edit here undoes nothing that another page saved', async () => {
  const page = await browser.open(app.address);
  const overlay = await openOverlay();
  await page.getByRole('main').waitFor();
  await openTab(page, 'type');
  await page.getByText('first time here').waitFor();
  await app.request('POST /api/chat/inject', { message: say('hello from chat') });
  for (const place of [page, overlay]) await place.getByText('hello from chat').waitFor();

  await page.getByRole('button', { name: 'Tests locked' }).click();
  await expect.poll(() => app.request('GET /api/simulate/status')).toMatchObject({ productionMode: false });
  // Saved past the window, as another page would do it. The window has to show the lock again
  // before the next edit is made there.
  await app.request('POST /api/settings', { productionMode: true });
  await page.getByRole('button', { name: 'Tests locked' }).waitFor();
  await openTab(page, 'streamerMode');
  await page.getByRole('radio', { name: 'Always' }).click();
  await page.getByText('Your private info is hidden').waitFor();
  // An edit here sends nothing that it didn't touch.
  await expect
    .poll(() => app.request('GET /api/config'))
    .toMatchObject({
      settings: { streamerMode: 'always', productionMode: true },
    });
});

test('pages come back by themselves when the app was away, with the lines that they missed', async () => {
  const overlay = await openOverlay();
  const page = await browser.open(app.address);
  await page.getByRole('main').waitFor();
  await openTab(page, 'streamerMode');
  await page.getByRole('radio', { name: 'Off' }).waitFor();
  // Kept to tell later that the page has loaded itself anew, which changes its address.
  const address = page.url();
  await app.request('POST /api/chat/inject', { message: say('before') });
  await overlay.getByText('before').waitFor();

  await app.stop();
  const recent = join(folder, 'Sendaro', 'recent-chat.json');
  // Written while no app runs, so the next start finds these lines, which no open page has been
  // told.
  writeFileSync(recent, JSON.stringify([say('missed one'), say('missed two')]));
  // The same port is needed, since the open pages look for the app at the address they have.
  app = await startApp({ folder, port: app.port });

  await overlay.getByText('missed two').waitFor();
  await overlay.getByText('missed one').waitFor();
  // A press before this could land on the page that is about to be replaced.
  await page.waitForURL(url => url.href !== address);
  await page.getByRole('radio', { name: 'Off' }).click();
  await expect
    .poll(() => app.request('GET /api/config'))
    .toMatchObject({ settings: { streamerMode: 'off' } });
});

test('a start asks for everything once', async () => {
  const page = await browser.open('about:blank');
  const asked: string[] = [];
  // Listening starts on the blank page, so the very first request is counted too.
  page.on('request', request => asked.push(request.url()));
  await page.goto(app.address);
  await expect.poll(() => asked.join()).toContain('/api/updates');
  await page.waitForLoadState('networkidle');
  // The language is looked up anew with all that is saved, and an overlay until a newcomer has one.
  const again = ['/api/language', '/api/preflight/overlays'];
  const questions = asked.filter(
    address => address.includes('/api/') && !again.some(path => address.endsWith(path)),
  );
  // A set drops repeats, so the two lists are equal only if no address was asked twice.
  expect(questions).toEqual([...new Set(questions)]);
});
