/*
 * Walks through the setup of a Stream Deck on its tab, with a running app and a folder in which
 * the test creates what an installation would leave behind. After a change to the folder or a
 * press of a button, the test waits for the page to name the next step, and at the end a simulated
 * deck connects to the app's port. Both tests share one page, and the second goes on where the
 * first has left it.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type RunningServer, startServer } from '../server.ts';
import { startStreamDeck } from '../services/streamDeck.ts';
import { openTab } from './openTab.ts';

let app: RunningServer;
let browser: TestBrowser;
let page: Page;
let home: string;

function write(content: object, ...path: string[]) {
  const file = join(home, ...path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, JSON.stringify(content));
}

beforeAll(async () => {
  [app, browser] = await Promise.all([startServer({ withPages: true }), startBrowser()]);
  // The app's own data folder doubles as the place of Elgato's program, so write() reaches both.
  // It has to be set before the loop below hands it on.
  home = app.userData;
  // Where Elgato's program would be.
  for (const name of ['APPDATA', 'ProgramFiles', 'HOME']) vi.stubEnv(name, home);
  page = await browser.open(app.address);
  await openTab(page, 'streamDeck');
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await browser.stop();
  await app.end();
});

/**
 * A function, because the page doesn't exist until beforeAll has run.
 */
const main = () => page.getByRole('main');
const step = (name: string) => main().locator(`[data-deck-step="${name}"]`).waitFor();
const press = (name: string) => main().getByRole('button', { name, exact: true }).click();

test('leads from "Add to Stream Deck" to lit keys, and knows by itself when a step is done', async () => {
  await step('noApp');
  mkdirSync(join(home, 'Elgato', 'StreamDeck'), { recursive: true });
  // The one time that the page is told to look again. The steps "add", "open" and "ready" have to
  // follow from the files and the deck alone.
  await press('Check again');
  await step('missing');
  write({}, 'streamdeck', 'app.sendaro.deck.streamDeckPlugin');
  await step('add');
  await press('Add to Stream Deck');
  await step('waiting');
  write({ Version: '1.0' }, 'Elgato/StreamDeck/Plugins/app.sendaro.deck.sdPlugin/manifest.json');
  await step('open');

  const deck = await startStreamDeck({ port: app.port, model: 'plus' });
  await step('ready');
  await main().getByText('Stream Deck + is ready').waitFor();
  // Its model is shown: eight keys and the strips of four dials.
  const faces = main().getByRole('img', { name: 'Stream Deck +' }).locator('img');
  await expect.poll(() => faces.count()).toBe(12);
  await press('Show Sendaro buttons');
  await expect.poll(() => deck.commands).toEqual(['showProfile']);

  // Kept from before the change of theme: the setting alone wouldn't show that the key was drawn
  // anew and sent to the deck.
  const before = deck.pictureOf('golive');
  await main()
    .getByRole('radio', { name: /^Tally/ })
    .click();
  await expect.poll(() => app.store.settings.streamDeck.theme).toBe('tally');
  await expect.poll(() => deck.pictureOf('golive')).not.toBe(before);
  await deck.stop();
});

test('a suggested action is added once, and runs at once', async () => {
  await press('Add Speak a phrase');
  await expect
    .poll(() => app.store.settings.actions.items.map(({ name }) => name))
    .toEqual(['Deck: Speak phrase']);
  expect(await main().getByRole('button', { name: 'Speak a phrase: Added' }).isDisabled()).toBe(true);
  await press('Test: Deck: Speak phrase');
  await page.getByText('Ran "Deck: Speak phrase".').waitFor();
});
