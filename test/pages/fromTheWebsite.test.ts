import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { NAV_ITEMS, tabsOf } from '../../src/components/nav/pages.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { drawn } from '../clock.ts';
import { type RunningServer, startServer } from '../server.ts';
import { startWebsite } from '../services/sendaro/website.ts';
import { type Sendaro, startSendaro } from '../services/sendaro.ts';
import type { StandIn } from '../services/standIn.ts';
import { startTwitch, type Twitch } from '../services/twitch.ts';
import { signIn } from '../signIn.ts';
import { until } from '../until.ts';
import { openTab } from './openTab.ts';

// The app's own window, shown by the service's website: it is sent less than the window on the PC.

let sendaro: Sendaro;
let twitch: Twitch;
let app: RunningServer;
let browser: TestBrowser;
let site: StandIn;
let page: Page;
/**
 * Filled by the console listener for as long as the page lives; the first test checks after each
 * tab that it is still empty.
 */
const crashes: string[] = [];

beforeAll(async () => {
  [sendaro, twitch, browser] = await Promise.all([startSendaro(), startTwitch(), startBrowser()]);
  app = await startServer({
    withPages: true,
    services: { sendaro: sendaro.address, ...twitch.services },
    prepare(store) {
      store.setRelayCloud(sendaro.signIns.newSignIn());
      signIn(store, twitch);
      store.updateSettings({ actions: { items: [{ id: 'a', name: 'Lamp', triggers: [], events: [] }] } });
    },
  });
  // The site is built on this link, so it has to wait until the app has connected.
  await until(() => sendaro.link.links.size === 1);
  site = await startWebsite(sendaro.link, app.address);
  page = await browser.open('about:blank');
  // Attached before the first navigation, so that a crash during loading is caught too. Other
  // console lines are ignored.
  page.on('console', line => {
    if (line.text().startsWith('[safe-area]')) crashes.push(line.text().slice(0, 200));
  });
  await page.goto(site.address);
  await page.getByRole('main').waitFor();
});
afterAll(async () => {
  await browser.stop();
  await app.end();
  await Promise.all([site.stop(), sendaro.stop(), twitch.stop()]);
});

test('every page opens, with what the website isn’t sent', async () => {
  // Entries with an `action` are left out, and the rest are spread into their tabs. Taking the
  // list from the navigation means a page added there is tested without a change here.
  for (const { key: tab } of NAV_ITEMS.filter(({ action }) => !action).flatMap(tabsOf)) {
    await openTab(page, tab);
    // An empty `main` or one with the loading sign keeps the wait going, so no page passes before
    // it has content.
    await page.waitForFunction(() => {
      const main = document.querySelector('main');
      return main?.textContent && !main.querySelector('.app-loading');
    });
    await drawn(page);
    // The tab is given as the message, so a failure names the page that crashed.
    expect(crashes, tab).toEqual([]);
  }
});

test('nothing is offered that only the PC can do', async () => {
  await openTab(page, 'home');
  // `count()` doesn't wait, so a zero on a page still loading would mean nothing; the chat must be
  // there first.
  await page.locator('.home-chat').waitFor();
  expect(await page.getByRole('region', { name: 'Stream deck' }).count()).toBe(0);
  expect(await page.getByRole('button', { name: 'Run pre-stream check' }).count()).toBe(0);
  expect(await page.getByRole('button', { name: 'Change' }).count()).toBe(0);
  await openTab(page, 'sendaroSpeed');
  // Unlike the buttons above, this one is shown but can't be pressed.
  await page.getByRole('button', { name: 'Run test', disabled: true }).waitFor();
  await openTab(page, 'dataManager');
  await page.getByText('Saved streams').waitFor();
  expect(
    await page
      .getByRole('main')
      .getByRole('button', { name: /Restore|Import/ })
      .count(),
  ).toBe(0);
});

test('a phone shows the page in its whole width, and ends the stream with two taps', async () => {
  const { relay } = sendaro;
  Object.assign(relay.status, { ingestSource: 'phone' });
  relay.phone(5400);
  await page.setViewportSize({ width: 390, height: 844 });
  await openTab(page, 'sendaroPhone');
  const end = page.getByRole('button', { name: 'End the stream on every platform now' });
  // On a screen 390 wide, more than 300 means that the button fills most of the width.
  expect((await end.boundingBox())!.width).toBeGreaterThan(300);
  await end.click();
  await page.getByRole('button', { name: 'Tap again: end on every platform' }).click();
  await expect.poll(() => relay.status.refused?.why).toBe('ended');
  await page.getByRole('button', { name: 'Let it go live again' }).click();
  await expect.poll(() => relay.status.refused).toBeNull();

  // Home ends it as well.
  relay.phone(5400);
  await openTab(page, 'home');
  await page.getByRole('button', { name: 'End stream' }).click();
  await page.getByRole('button', { name: 'Click again to end the stream' }).click();
  await page.getByText('Ended on every platform. Stop the stream in your streaming app too').waitFor();
  expect(relay.status.refused?.why).toBe('ended');

  // The pages of a section open on a tap.
  await page.getByRole('navigation').getByRole('button', { name: 'App' }).click();
  await page.getByRole('dialog', { name: 'App pages' }).getByRole('button', { name: 'About' }).click();
  await page.getByRole('heading', { level: 1, name: 'About' }).waitFor();
  // The page is shared, so the following tests need the wide window back.
  await page.setViewportSize({ width: 1280, height: 800 });
});

test('what may be changed from there reaches the PC, and the rest says where it can be', async () => {
  await openTab(page, 'streamInfo');
  const main = page.getByRole('main');
  await main.getByRole('switch', { name: 'Sub-only chat' }).click();
  await until(() => app.store.settings.shieldMode.subOnly);
  // The click is refused: the button must end up pressed, and the PC's setting must still be true.
  await main.getByRole('button', { name: 'Rumble' }).click();
  await page.getByText('Change this in the Sendaro app on your PC').waitFor();
  await main.getByRole('button', { name: 'Rumble', pressed: true }).waitFor();
  expect(app.store.settings.sendaro.viewerTotal.rumble).toBe(true);
});

test('a command that is added there answers on the PC, and one that is deleted there is gone', async () => {
  // A function, so that each poll reads the store's current list.
  const commands = () => app.store.settings.sendaroBot.customCommands;
  await openTab(page, 'sendaroBotCommands');
  const main = page.getByRole('main');
  await main.getByRole('button', { name: '+ Add command' }).click();
  // Nothing is clicked first: the typing relies on the new command's name field having the focus.
  await page.keyboard.type('!discord');
  // The address carries a secret, 'hush', which the PC must store in full but which the website
  // must not show after a reload.
  await main.getByLabel('Reply').first().fill('Join us: $(urlfetch https://rank.test/?key=hush)');
  await expect.poll(() => commands().map(({ name }) => name)).toEqual(['!discord']);
  await expect.poll(() => commands()[0]!.response).toContain('key=hush');

  // What it shows from now on holds no key, and loses none.
  await page.reload();
  await openTab(page, 'sendaroBotCommands');
  await main.getByText('!discord', { exact: true }).click();
  const reply = main.getByLabel('Reply').first();
  // In place of `hush` the reply now ends in a placeholder such as `{key.abc})`.
  await expect.poll(() => reply.inputValue()).toMatch(/\{key\.\w+\}\)$/);
  // The caret goes to the end so that typing leaves the placeholder whole. On the PC it must turn
  // back into the key: `key=hush)!`.
  await reply.press('End');
  await reply.pressSequentially('!');
  await expect.poll(() => commands()[0]!.response).toMatch(/key=hush\)!$/);
  await main
    .getByRole('button', { name: /^(Delete|Remove)/ })
    .first()
    .click();
  await expect.poll(commands).toEqual([]);
});

test('what the PC sends by itself isn’t taken for the cloud’s, also after a change', async () => {
  await openTab(page, 'sendaroPhone');
  const main = page.getByRole('main');
  const onPc = main.getByText('Phone streaming goes through Sendaro Cloud');
  // Goes straight to the app and not through the page, so the page has to learn of the change from
  // what the PC sends.
  const send = (relay: object) => app.request('POST /api/settings', { relay });
  // Both values differ from those set later, so the text about the PC and the name Meld can't come
  // from the second change.
  await send({ where: 'pc', ingestApp: 'meld' });
  await onPc.waitFor();
  await openTab(page, 'sendaroSpeed');
  await main.getByText('Meld').first().waitFor();
  await send({ where: 'cloud', ingestApp: 'obs' });
  await openTab(page, 'sendaroPhone');
  await onPc.waitFor({ state: 'detached' });
});

test('while the PC gives no answer, Home and the chat that fills the page say from when they are', async () => {
  const { relay } = sendaro;
  await app.inWindow('POST /api/relay/destinations', { platform: 'kick', key: 'sk_1', enabled: true });
  relay.phone(5400);
  await openTab(page, 'home');
  const card = page.getByRole('region', { name: 'Stream status' });
  await card.getByRole('heading', { name: 'Live', exact: true }).waitFor();
  // Only this path fails, with a gateway timeout, while the website itself stays up. Passing
  // `null` further down ends the trouble.
  site.trouble('/pc/7/api/relay/status', { status: 504 });
  await card.getByText("Your PC isn't answering").waitFor();
  await card.getByText(/What you see is from \d/).waitFor();
  await page.getByRole('button', { name: 'Expand chat' }).click();
  const chat = page.getByRole('region', { name: 'Chat', exact: true });
  await chat.getByText(/What you see is from \d/).waitFor();
  await page.getByRole('button', { name: 'Collapse chat' }).click();
  await openTab(page, 'sendaroPhone');
  await page.getByText("Your PC isn't answering. Retrying…").first().waitFor();
  // Checked after the retry text has appeared, because `count()` doesn't wait: a silent PC must
  // not be reported as an unreachable cloud.
  expect(await page.getByText(/Can't reach Sendaro Cloud/).count()).toBe(0);
  await openTab(page, 'home');
  site.trouble('/pc/7/api/relay/status', null);
  // Once answers come again, the note about old data has to go without a reload.
  await card.getByText(/What you see is from/).waitFor({ state: 'detached' });
});
