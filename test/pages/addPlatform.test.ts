/*
 * Goes through adding a streaming platform in the browser: being asked for a way to send first,
 * signing in to Twitch instead of copying a key, and having a key made from a token. All tests
 * share one app server, and each opens a page of its own, so destinations added by one are still
 * there for the next.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { openedTwitch } from '../openedTwitch.ts';
import { type RunningServer, startServer } from '../server.ts';
import { startTwitch, type Twitch } from '../services/twitch.ts';

let twitch: Twitch;
let app: RunningServer;
let browser: TestBrowser;

beforeAll(async () => {
  [twitch, browser] = await Promise.all([startTwitch(), startBrowser()]);
  // Needs the addresses of the Twitch service, so it starts after it. The client id is there for
  // the sign-in with Twitch.
  app = await startServer({
    withPages: true,
    services: twitch.services,
    config: { TWITCH_CLIENT_ID: 'client' },
  });
});
afterAll(async () => {
  await browser?.stop();
  await app?.end();
  await twitch?.stop();
});

test('whoever picks a platform before anything can send there is asked for that first, and goes on with the pick', async () => {
  const page = await browser.open(app.address);
  // The locator is looked up again at each use, so it follows whichever dialog was opened last.
  const dialog = page.getByRole('dialog').last();
  await page.getByRole('button', { name: 'Platforms', exact: true }).click();
  await dialog.getByRole('button', { name: /^More platforms/ }).click();
  await dialog.getByRole('button', { name: /^LinkedIn/ }).click();
  const add = page.getByRole('dialog', { name: 'Add LinkedIn' });
  await add.getByRole('button', { name: 'Sign in with your browser' }).waitFor();
  // Choosing to send from this PC answers the question, and the form for LinkedIn goes on with its
  // stream key.
  await add.getByRole('radio', { name: 'This PC' }).click();
  await add.getByRole('textbox', { name: 'Stream key' }).waitFor();
});

test('who signs in to Twitch has it on the list, without a key to copy', async () => {
  const page = await browser.open(app.address);
  const add = page.getByRole('dialog', { name: 'Add Twitch' });
  const press = (name: string | RegExp) =>
    page.getByRole('dialog').last().getByRole('button', { name }).click();
  await page.getByRole('button', { name: 'Platforms', exact: true }).click();
  await press(/^Sendaro is off/);
  await press('Add platform');
  await press(/^Twitch/);
  await press('Sign in with Twitch');
  await add.getByText(/^Finish signing in to Twitch/).waitFor();
  // The link exists once the page says to finish signing in. It is opened in a second page, and
  // the first one has to notice the result by itself.
  await browser.open(openedTwitch(app).link.href);
  await add.waitFor({ state: 'detached' });
  const { status } = await app.request('GET /api/relay/status');
  // No key was typed in this test, so keyConfigured shows that it came with the sign-in.
  expect(status.destinations).toMatchObject([{ platform: 'twitch', enabled: true, keyConfigured: true }]);

  await press('Platforms');
  await press(/^Twitch/);
  await press('Add another Twitch stream key');
  await add.getByText(/^Twitch is already on your list/).waitFor();
});

test('Enter behind a token has the key made with it, and keeps the form open until there is one', async () => {
  // Puts Mux on the list beforehand, so the form is opened for editing a destination that already
  // has a key.
  await app.request('POST /api/relay/destinations', { platform: 'mux', key: 'an-older-stream-key-of-mux' });
  const page = await browser.open(app.address);
  const dialog = page.getByRole('dialog').last();
  await page.getByRole('button', { name: 'Platforms', exact: true }).click();
  await dialog.getByRole('button', { name: /^Mux/ }).click();
  await dialog.getByRole('button', { name: /^Edit Mux/ }).click();
  const sent: object[] = [];
  // Set after the destination was added. From here on the page's requests are recorded and refused
  // instead of reaching the app.
  await page.route('**/api/relay/destinations', async route => {
    sent.push(route.request().postDataJSON());
    await route.fulfill({ status: 400, json: { error: 'Mux refused the token.' } });
  });
  await dialog.getByRole('textbox', { name: 'Token ID' }).fill('id');
  // The secret is still missing, so this Enter must not send anything. The single entry expected
  // in sent at the end proves it.
  await page.keyboard.press('Enter');
  await dialog.getByLabel('Token Secret').fill('secret');
  await page.keyboard.press('Enter');
  // Looked for inside the dialog, so it also shows that the refusal has left the form open.
  await dialog.getByText('Mux refused the token.').waitFor();
  expect(sent).toMatchObject([{ createWith: { tokenId: 'id', tokenSecret: 'secret' } }]);
});
