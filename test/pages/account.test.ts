/*
 * Drives the app's real pages in a browser, against a server, an account service and a chat relay
 * that run for the tests. They share one page, one store and one account, and run in order: each
 * finds the tab, the settings and the sign-in that the one before left. What a page does is
 * checked on the page itself, and where it matters also in `app.store` or in the account's copy.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { line } from '../hub.ts';
import { type RunningServer, startServer } from '../server.ts';
import { type ChatRelay, startChatRelay } from '../services/chatRelay.ts';
import { type Sendaro, startSendaro } from '../services/sendaro.ts';
import { openTab, unfold } from './openTab.ts';

let app: RunningServer;
let sendaro: Sendaro;
let relay: ChatRelay;
let browser: TestBrowser;
let page: Page;

/** A stream's chat from last week. */
function saveChat(userData: string) {
  const folder = join(userData, 'chat-logs');
  mkdirSync(folder, { recursive: true });
  const at = Date.UTC(2026, 0, 31, 20);
  // Every hundredth line, from 0 to 600, holds the phrase: 7 of 700, each with two hits. Its "İ"
  // grows longer in lower case, so positions found in lowered text would be off by one in the
  // original.
  const lines = Array.from({ length: 700 }, (_, index) =>
    JSON.stringify({
      ...line({ text: index % 100 ? `line ${index}` : `İ say Hello, HELLO` }),
      at: at + index * 1000,
    }),
  );
  writeFileSync(join(folder, 'stream-5.jsonl'), `${lines.join('\n')}\n`);
}

beforeAll(async () => {
  // These come first, as the server needs the addresses of both services.
  [sendaro, relay, browser] = await Promise.all([startSendaro(), startChatRelay(), startBrowser()]);
  app = await startServer({
    withPages: true,
    config: { CHAT_RELAY_URL: relay.address },
    services: { sendaro: sendaro.address },
    prepare(store) {
      store.setRelayCloud(sendaro.signIns.newSignIn());
      // The 7 is what the backup holds later, and what restoring must bring back.
      store.updateSettings({ streamerMode: 'off', maxMessages: 7 });
      // Chat logs lie in the folder of the store's own file, hence the step up.
      saveChat(join(store.filePath()!, '..'));
    },
  });
  page = await browser.open(app.address);
});
afterAll(async () => {
  // Whoever uses another stops before it: the browser, then the app, then the services.
  await browser.stop();
  await app.end();
  await Promise.all([sendaro.stop(), relay.stop()]);
});

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Takes the first match, as Playwright refuses to wait for a text that is there more than once.
 */
const see = (text: string) => page.getByText(text, { exact: true }).first().waitFor();

test('every saved stream can be read and searched, and a failed read is told', async () => {
  await openTab(page, 'dataManager');
  await unfold(page);
  await press('View');
  await page.getByText('line 499').waitFor();
  await press('Load more');
  await see('End of log · 700 shown');
  await page.getByRole('searchbox').fill('hello');
  await see('7 matches');
  // Seven times both words, each spelled as in the log, though the search was in lower case.
  expect(await page.locator('mark').allInnerTexts()).toEqual(Array(7).fill(['Hello', 'HELLO']).flat());
  await page.getByRole('searchbox').fill('nothing like it');
  await see('No messages match “nothing like it”.');
  // Has to be in place before the box is cleared, since clearing it is what makes the page read
  // again.
  await page.route('**/messages?*', route =>
    route.fulfill({ status: 500, json: { error: 'The disk is gone.' } }),
  );
  await page.getByRole('searchbox').fill('');
  await see('The disk is gone.');
  // From here on reads reach the server again.
  await page.unroute('**/messages?*');
  await press('Back to streams');
});

test('a new PC has its settings back from the account', async () => {
  await press('Back up to your account now');
  // Either answer will do: the account may have the same settings already.
  await page.getByText(/backed up to your account|already has these settings/).waitFor();
  // Differs from the backup's 7, or restoring would change nothing that could be seen.
  app.store.updateSettings({ maxMessages: 9 });
  await page
    .getByRole('listitem')
    .filter({ hasText: 'DESK' })
    .getByRole('button', { name: 'Restore' })
    .first()
    .click();
  await page.getByText('The backup from your account (DESK), saved').waitFor();
  await page.getByText('so your other PCs follow').waitFor();
  // The list has buttons of the same name, so this one is looked for in the dialog alone.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Restore', exact: true }).click();
  await page.getByText('Backup restored.', { exact: true }).waitFor();
  expect(app.store.settings.maxMessages).toBe(7);
});

test('a guest’s link can be named, renewed and switched off', async () => {
  const link = page.getByRole('textbox', { name: 'Guest link' });
  const address = (room: string) => `${relay.address}/watch/${room}`;
  await page.getByRole('switch', { name: 'Public chat link' }).click();
  await see('Sharing');
  const name = page.getByRole('textbox', { name: 'Custom link name' });
  await name.fill('-Ann & Bob-1');
  // Capitals become small, and the first hyphen, the spaces and the "&" go. The hyphen before the
  // 1 stays.
  expect(await name.inputValue()).toBe('annbob-1');
  await name.press('Enter');
  await expect.poll(() => link.inputValue()).toBe(address('annbob-1'));
  await press('New link');
  // The first button only asks; this one renews. The chosen name then gives way to 32 hex digits.
  await press('Generate new link');
  await expect.poll(() => link.inputValue()).toMatch(/watch\/[\da-f]{32}$/);
  await page.getByRole('switch', { name: 'Public chat link' }).click();
  // Once the field is gone, the switch has taken effect on the page, and the store can be asked.
  await link.waitFor({ state: 'detached' });
  expect(app.store.settings.chatShare.enabled).toBe(false);
});

test('the commands page says what is in its way, and where it is', async () => {
  await openTab(page, 'sendaroBotCommands');
  await page.getByRole('button', { name: /^Commands page/ }).click();
  await page.getByRole('switch', { name: 'Share a commands page' }).click();
  await see('https://sendaro.test/u/streamer/commands');
  await page.getByText(/^Last sent/).waitFor();
  // Set before the next switch is clicked, since that change is what gets sent and refused.
  sendaro.copies.of().pageRefusal = 'You changed your commands too often. Wait an hour.';
  await page.getByRole('button', { name: 'Advanced' }).click();
  await page.getByRole('switch', { name: 'Show mod-only commands' }).click();
  await see('You changed your commands too often. Wait an hour.');
  sendaro.copies.of().pageRefusal = '';
  await press('Try again');
  // The change made during the refusal isn't lost: trying again brings it to the account.
  await expect.poll(() => sendaro.copies.of().commandsPage).toMatchObject({ showMods: true });

  // Signed out behind the page's back, which has to notice without a reload.
  await app.request('POST /api/relay/cloud/signout');
  await see('Sign in to your Sendaro account first: your commands page lives on it.');
  await openTab(page, 'sendaroBotGeneral');
  await see('Not saved yet. Sign in to keep your bot settings');
});

test('whoever streams through the cloud hears on Home that its sign-in has run out', async () => {
  // The test before signed out, so this one needs a sign-in of its own.
  app.store.setRelayCloud(sendaro.signIns.newSignIn());
  await app.request('POST /api/relay/destinations', { platform: 'twitch', key: 'live_1234567_abcdefabcdef' });
  await page.reload();
  await openTab(page, 'home');
  await press('Skip and look around');
  await see('Ready to go live');
  // Only then does the window know who sends the stream.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('sendaro.cloudSends'))).toBe('1');
  // Nothing is clicked after this: the app has to come upon the 401 by itself and tell the page.
  sendaro.trouble('/api/relay/status', { status: 401 });
  await page.getByRole('heading', { name: 'Sign in to Sendaro Cloud' }).waitFor();
});
