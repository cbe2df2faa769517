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
  app = await startServer({
    withPages: true,
    services: twitch.services,
    config: { TWITCH_CLIENT_ID: 'client' },
    prepare: ({ settings }) => {
      settings.relay.where = 'pc';
    },
  });
});
afterAll(async () => {
  await browser?.stop();
  await app?.end();
  await twitch?.stop();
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
  await browser.open(openedTwitch(app).link.href);
  await add.waitFor({ state: 'detached' });
  const { status } = await app.request('GET /api/relay/status');
  expect(status.destinations).toMatchObject([{ platform: 'twitch', enabled: true, keyConfigured: true }]);

  await press('Platforms');
  await press(/^Twitch/);
  await press('Add another Twitch stream key');
  await add.getByText(/^Twitch is already on your list/).waitFor();
});
