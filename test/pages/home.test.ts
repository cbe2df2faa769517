import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Settings } from '#shared/settings/index.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { buttonNames, heard } from '../heard.ts';
import { type RunningServer, startServer } from '../server.ts';
import { type ObsStandIn, startObs } from '../services/obs.ts';
import { startTwitch, type Twitch } from '../services/twitch.ts';
import { openTab } from './openTab.ts';

// Somebody new opens the app for the first time, and streams the same evening.

let [app, browser, obs, twitch] = [] as unknown as [RunningServer, TestBrowser, ObsStandIn, Twitch];
let page: Page;

beforeAll(async () => {
  [browser, obs, twitch] = await Promise.all([startBrowser(), startObs(), startTwitch()]);
  const { port, state } = obs;
  const link = { enabled: true, host: '127.0.0.1', port, password: state.password };
  app = await startServer({
    withPages: true,
    services: twitch.services,
    prepare(store) {
      store.updateTwitchAuth({ clientId: 'client' });
      store.updateSettings({ actions: { obs: link } } as unknown as Settings);
    },
  });
  page = await browser.open(app.address);
});
afterAll(async () => {
  await browser?.stop();
  await app?.end();
  await Promise.all([obs, twitch].map(one => one?.stop()));
});

const button = (name: string | RegExp) => page.getByRole('main').getByRole('button', { name, exact: true });
const step = (name: string) => page.getByRole('listitem').filter({ hasText: name });
const title = (name: string) =>
  page.getByRole('region', { name: 'Stream status' }).getByRole('heading', { name, exact: true });

const network = (isThere: boolean) =>
  page.evaluate(onLine => {
    Object.defineProperty(navigator, 'onLine', { configurable: true, value: onLine });
    window.dispatchEvent(new Event(onLine ? 'online' : 'offline'));
  }, isThere);

/** The streamer agrees in their browser. */
async function authorize() {
  await expect.poll(() => app.opened.length).toBe(1);
  const link = new URL(app.opened[0]!);
  const back = new URL(link.searchParams.get('redirect_uri')!);
  back.port = String(app.port);
  link.searchParams.set('redirect_uri', back.href);
  await browser.open(link.href);
}

const focused = () => page.evaluate(() => document.activeElement?.textContent);

test('three steps bring a newcomer’s chat on stream, and tick themselves', async () => {
  await button('Continue').press('Enter');
  // Whoever listens goes on with the step whose turn it is.
  await expect.poll(focused).toBe('Connect where you stream');
  await button(/^Twitch/).click();
  await page.getByText('Finish signing in to Twitch in your browser').waitFor();
  await authorize();

  await step('Connect where you stream').getByRole('img', { name: 'Done' }).waitFor();
  await expect.poll(() => heard(page)).toContain('Connect where you stream: Done');
  await expect.poll(focused).toMatch(/^Add the chat overlay/);
  const overlay = await browser.open(`${app.address}/?obs=1`);
  await step('Add the chat overlay').getByRole('img', { name: 'Done' }).waitFor();

  await button('Unlock tests and send one').click();
  await button("It's there, finish").waitFor();
  await expect.poll(() => overlay.locator('.overlay-page').innerText()).not.toBe('');
  // Also for whoever presses it with a pointer, as some screen readers do.
  await button("It's there, finish").click();
  await expect.poll(focused).toBe('Ready to go live');
  await expect.poll(() => heard(page)).toContain('Ready to go live');
  // Nothing made up stays on stream, and nothing more gets there.
  await title('Ready to go live').waitFor();
  await expect.poll(() => overlay.locator('.overlay-page').innerText()).toBe('');
  await expect.poll(() => app.request('GET /api/simulate/status')).toMatchObject({ productionMode: true });
  await overlay.close();
});

test('Home goes live, writes in the chat, mutes a viewer, switches a scene and ends the stream', async () => {
  await openTab(page, 'sendaroObs');
  await button('Finish later').waitFor();
  // Home brings back what the setup stands in front of.
  await openTab(page, 'home');
  await button('Go live').click();
  await button(/^Go live (?:anyway|now)$/).click();
  await expect.poll(() => obs.state.stream.active).toBe(true);
  // Viewers may see this window before Twitch tells of the stream.
  await page.getByText('Your private info is hidden.').waitFor();
  twitch.goLive();
  await title('Live').waitFor();

  // Neither a lost network nor another page ends it.
  await network(false);
  await title("You're offline").waitFor();
  await openTab(page, 'about');
  await openTab(page, 'home');
  await network(true);
  await title('Live').waitFor();

  twitch.chat({ user: 'Ann', text: 'hi' });
  twitch.chat({ user: 'Troll', text: 'first' });
  // Whoever hears the line hears first who wrote it.
  await button(/^Twitch\s*Troll/).click();
  await button('Mute 5m').click();
  await page.getByText('Muted 5m: Troll').waitFor();
  // Twitch takes their lines off. One reads on with the others.
  await button(/^Twitch\s*Troll/).waitFor({ state: 'detached' });
  await button('Close moderation actions').press('Enter');
  expect(await focused()).toContain('Ann');
  await page.getByRole('textbox', { name: 'Message' }).fill('be nice');
  await page.keyboard.press('Enter');
  await page.getByText('Sent to Twitch.').waitFor();
  // The list stood still only for as long as a line was chosen.
  await button(/be nice/).waitFor();

  await button('Starting soon').click();
  await expect.poll(() => obs.state.scene).toBe('Starting soon');
  await expect.poll(() => heard(page)).toContain('On screen');
  // The second key becomes the first one.
  const deck = () => app.store.settings.homeDashboard.keys.slice(0, 2);
  await button('Edit').click();
  const [first, second] = await Promise.all(
    ['Starting soon', 'Live'].map(name => button(name).boundingBox()),
  );
  await page.mouse.move(second!.x + 20, second!.y + 20);
  await page.mouse.down();
  await page.mouse.move(first!.x + 20, first!.y + 20, { steps: 6 });
  await page.mouse.up();
  await expect.poll(deck).toEqual(['scene?scene=Live', 'scene?scene=Starting+soon']);
  await button('Take Live off your deck').press('Enter');
  await expect.poll(deck).toEqual(['scene?scene=Starting+soon', 'mic']);
  await button('Done').click();

  // Many double-click whatever they press.
  await button('End stream').dblclick();
  await button('Click again to end the stream').click();
  await expect.poll(() => obs.state.stream.active).toBe(false);
  // Twitch takes some minutes to notice.
  await title('Stream ended').waitFor();
  // Whoever can't see it hears it, reads the chat with the arrow keys, and answers.
  await expect.poll(() => heard(page)).toContain('Stream ended');
  twitch.chat({ user: 'Ann', text: 'good night' });
  await page
    .getByRole('log')
    .getByRole('button', { name: /Twitch Ann good night/ })
    .waitFor();
  expect(await buttonNames(page)).toContainEqual(expect.stringMatching(/^Twitch Ann good night/));
  await expect.poll(() => heard(page)).toContain('Twitch, Ann: good night');
  const message = page.getByRole('textbox', { name: 'Message' });
  await message.focus();
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('ArrowUp');
  expect(await focused()).toContain('be nice');
  await page.keyboard.press('Tab');
  await page.keyboard.type('bye');
  await page.keyboard.press('Enter');
  await button(/bye/).waitFor();
  // Chat stands still for whoever reads a line, until that line is gone.
  await page.keyboard.press('Shift+Tab');
  await button(/^Resume/).waitFor();
  await app.request('POST /api/chat/clear');
  twitch.chat({ user: 'Ann', text: 'sleep well' });
  await button(/sleep well/).waitFor();
  await button('Done').click();
  await title('Ready to go live').waitFor();
});

test('the streamer reads back, marks a text and answers, and the chat goes on', async () => {
  for (let line = 1; line <= 40; line++) twitch.chat({ user: 'Ann', text: `my code is ${line}` });
  const line = (text: string) => page.locator('.home-said', { hasText: text });
  await line('my code is 40').hover();
  await page.mouse.wheel(0, -10_000);
  const isPaused = button(/^Resume/);
  await isPaused.waitFor();
  twitch.chat({ user: 'Ben', text: 'still there?' });
  await button('Resume, 1 new').waitFor();
  await page.getByText('Earlier lines are in Data, Chat logs.').waitFor();

  const { x, y, width, height } = (await line('my code is 20').boundingBox())!;
  await page.mouse.move(x + width - 1, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + width / 2, y + height / 2, { steps: 4 });
  await page.mouse.up();
  expect(await page.evaluate(() => String(getSelection()))).toMatch(/20$/);
  const bar = page.getByRole('group', { name: 'Moderate Ann' });
  expect(await bar.count()).toBe(0);

  await line('my code is 21').click();
  await bar.getByRole('button', { name: 'Mute 5m' }).press('Escape');
  await bar.waitFor({ state: 'detached' });
  expect(await focused()).toContain('my code is 21');
  await line('my code is 21').click();
  await bar.waitFor();
  const message = page.getByRole('textbox', { name: 'Message' });
  await message.fill('/raid Ben');
  await page.getByText(/does nothing from here/).waitFor();
  await message.fill('thank you');
  await page.keyboard.press('Enter');
  await button(/thank you/).waitFor();
  expect([await bar.count(), await isPaused.count()]).toEqual([0, 0]);

  // Beside the words, a double click marks none.
  const { width: whole } = (await button(/thank you/).boundingBox())!;
  await button(/thank you/).dblclick({ position: { x: whole - 8, y: 8 } });
  twitch.chat({ user: 'Ben', text: 'see you' });
  await button(/see you/).waitFor();

  // Whoever goes on with a text still marked can read back again.
  await line('see you').evaluate(said => getSelection()!.selectAllChildren(said));
  await isPaused.click();
  await isPaused.waitFor({ state: 'detached' });
  await line('see you').hover();
  await page.mouse.wheel(0, -10_000);
  await isPaused.waitFor();
  await isPaused.click();
});

test('a stream that begins in the middle of the first steps can be ended, and a viewer’s line ends the steps', async () => {
  // A busy page may be late to read the lines of before, and would take them for new ones.
  await app.request('POST /api/chat/clear');
  // The open window writes its own word of it at any moment.
  await page.goto(`${app.address}/api/language`);
  await page.evaluate(() => {
    const record = { v: 1, existing: false, at: Date.now(), touched: true, sourceChosen: true };
    localStorage.setItem('sendaro.onboarding', JSON.stringify(record));
  });
  await page.goto(app.address);
  await button('Do this later').click();
  await app.request('POST /api/obs/stream/start');
  await button('End stream').waitFor();
  await step('See it work').getByText('You are live right now').waitFor();
  twitch.chat({ user: 'Ann', text: 'hello' });
  await button(/hello/).waitFor();
  await page.getByRole('textbox', { name: 'Message' }).waitFor();
  await button('End stream').waitFor();
});
