/*
 * Drives the data page in a real browser against a running server, then compares what the page
 * says with what the store or the API holds. Server, browser and `page` are started once and
 * shared, so settings, files and page state carry over from one test to the next. The tests mostly
 * put state straight into `app.store`, act through the page and read the store back. The first
 * test opens a page of its own, because it needs a fake clock and a held-up script.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { SettingsPatch } from '#shared/settings/index.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type RunningServer, startServer } from '../server.ts';
import { openTab, unfold } from './openTab.ts';

let app: RunningServer;
let browser: TestBrowser;
let page: Page;

beforeAll(async () => {
  // Neither start needs the other, so they run side by side; opening the page needs both.
  [app, browser] = await Promise.all([startServer({ withPages: true }), startBrowser()]);
  page = await browser.open(app.address, { inWindow: true });
  await openTab(page, 'dataManager');
  await unfold(page);
});
afterAll(async () => {
  await browser.stop();
  await app.end();
});

test('the link to the import of commands lands there, however long its page takes to load', async () => {
  const slow = await browser.open('about:blank');
  // The fake clock goes in before the app is loaded, so timers the app sets while starting already
  // run on it.
  await slow.clock.install();
  const arrives = Promise.withResolvers<void>();
  // Each request for this script waits on the promise, so the page stays half loaded until
  // `arrives.resolve()` below.
  await slow.route('**/DataPage*.js', route => arrives.promise.then(() => route.continue()));
  await slow.goto(app.address);
  await openTab(slow, 'sendaroBotCommands');
  await slow.getByRole('button', { name: 'Bring them over from Nightbot or StreamElements' }).click();
  // Without this wait the clock could run on before the click has led to the loading page, and the
  // delay would prove nothing.
  await slow.locator('.app-loading').waitFor({ state: 'attached' });
  // Ten seconds of page time pass at once while the script is still held, so a link that gave up
  // after a shorter wait would fail the focus check.
  await slow.clock.runFor(10_000);
  arrives.resolve();
  await expect.poll(() => slow.evaluate(() => document.activeElement?.id)).toBe('import-commands');
  await slow.close();
});

/**
 * `exact` matters because names otherwise match as substrings in any case. `page` is read at the
 * time of the call, after `beforeAll` has set it.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

test('a backup brings settings and alert videos back, and no other file does anything', async () => {
  const video = Buffer.from('1a45dfa39f4286810142f7810142f2810442f381084282847765626d', 'hex');
  const added = await fetch(`${app.address}/api/alert-media`, { method: 'POST', body: video });
  const { name, url } = (await added.json()) as { name: string; url: string };
  // The backup captures 7. The value is set to 9 before the restore, so reading 7 at the end shows
  // that it came from the file.
  app.store.updateSettings({ maxMessages: 7 });
  // Listening starts before the click, since a download that begins earlier than the listener
  // would be missed.
  const saving = page.waitForEvent('download');
  await page.getByRole('switch', { name: 'Include passwords and API keys' }).click();
  await press('Download backup');
  const saved = await saving;
  expect(saved.suggestedFilename()).toMatch(/^sendaro-backup-\d{8}-\d{6}\.json$/);
  const backup = JSON.parse(readFileSync(await saved.path(), 'utf8'));
  expect(backup.includesSecrets).toBe(true);
  const file = join(app.userData, 'mine.json');
  // Placed after the spread, this list replaces any `alertMedia` the download had. `bytes` counts
  // the raw video, not its longer base64 text.
  const alertMedia = [{ name, bytes: video.length, data: video.toString('base64') }];
  writeFileSync(file, JSON.stringify({ ...backup, alertMedia }));
  // With the video deleted here, finding it in the list afterwards means the restore has put it
  // back under its old name.
  await fetch(`${app.address}/api${url}`, { method: 'DELETE' });
  app.store.updateSettings({ maxMessages: 9 });

  const chooser = page.locator('input[type=file]');
  // The same file input gets a wrong file first, which also shows that a refusal leaves it ready
  // for the next choice.
  await chooser.setInputFiles({ name: 'notes.txt', mimeType: 'text/plain', buffer: Buffer.from('hello') });
  await page.getByText('"notes.txt" is not a backup file').waitFor();
  await chooser.setInputFiles(file);
  await page.getByText('It also holds 1 alert video').waitFor();
  await press('Restore');
  await page.getByText('Backup restored, with 1 alert video.').waitFor();
  expect(app.store.settings.maxMessages).toBe(7);
  const { files } = await app.request('GET /api/alert-media');
  expect(files.map(one => one.name)).toEqual([name]);
});

test('a restore that was a mistake is undone with the copy that it has left', async () => {
  const password = (text: string) => ({ actions: { obs: { password: text } } }) as SettingsPatch;
  app.store.updateSettings({ maxMessages: 11, ...password('mine') });
  // This reference is taken before the restore and read after it, so the checks hold only while
  // the store changes the object in place.
  const { settings } = app.store;
  const other = { schema: 'sendaro/backup/v1', settings: { maxMessages: 5, ...password('other') } };
  const { savedAs } = await app.request('POST /api/backup/restore', { backup: other });
  expect([settings.maxMessages, settings.actions.obs.password]).toEqual([5, 'other']);

  // The copy must not show the old password as readable text, yet restoring it has to bring 'mine'
  // back, as the last check shows.
  expect(readFileSync(savedAs, 'utf8')).not.toContain('mine');
  await page.locator('input[type=file]').setInputFiles(savedAs);
  await press('Restore');
  // As the page says once it has loaded anew.
  await page.getByText('Backup restored.', { exact: true }).waitFor();
  expect([settings.maxMessages, settings.actions.obs.password]).toEqual([11, 'mine']);
});

test('commands of another bot and looks of another streamer come in as text', async () => {
  await page.getByRole('radio', { name: 'Plain text' }).click();
  // Two lines give one import and one skip: `!so` counts as taken although the list of custom
  // commands checked below holds just `!discord`.
  await page.getByLabel('Commands, one per line').fill('!discord Join us\n!so Already there');
  await page.locator('#import-commands').getByRole('button', { name: 'Import', exact: true }).click();
  await page.getByText('Imported 1 command, skipped 1 (name already exists).').waitFor();
  expect(app.store.settings.sendaroBot.customCommands).toMatchObject([{ name: '!discord' }]);

  await press('Generate');
  const code = await page.getByLabel('Share code', { exact: true }).inputValue();
  // Fifty scenes fill the room exactly, so the valid scene code exported below is turned down for
  // lack of space, not for its content.
  const scenes = Array.from({ length: 50 }, (_, index) => ({ id: `s${index}`, name: 'Hype' }));
  app.store.updateSettings({ customScenes: { scenes } } as unknown as SettingsPatch);
  const scene = await app.request('POST /api/share/export', { type: 'scene', id: 's0' });
  const box = page.getByLabel('Paste a SND1:… code');
  // The messages all differ, so waiting for one can't be satisfied by what the previous code left
  // on the page.
  for (const [text, said] of [
    ['hello', "That isn't a Sendaro share code."],
    [code.slice(0, 40), 'This code is cut off or damaged.'],
    [code, 'Imported theme: "Theme".'],
    [scene.ok ? scene.code : '', 'There is room for 50 scenes. Delete one first.'],
  ] as const) {
    await box.fill(text);
    await box.press('Enter');
    await page.getByText(said).waitFor();
  }
});

test('a saved chat says what viewers did, also one of an older version', async () => {
  // Cleo's row uses this as it is, without `eventClass` or `money`: it must be recognised as a tip
  // by its `type` and shown without an amount.
  const tip = { kind: 'event', platform: 'kofi', type: 'kofi_tip', text: 'For the mic' };
  // The line shows the viewer's own currency, €5.00, and not the 5.4 in `usd`.
  const money = { value: 5, unit: 'currency', currency: 'EUR', usd: 5.4 };
  const rows = [
    { kind: 'event', platform: 'twitch', type: 'gift_sub', eventClass: 'gift_sub', user: 'Ann', quantity: 2 },
    { ...tip, eventClass: 'tip', user: 'Ben', money },
    { ...tip, user: 'Cleo' },
    { platform: 'twitch', user: 'Dan', text: 'hi' },
  ];
  const stream = { id: '1', startedAt: 1, endedAt: 2, channel: '', count: 4, bytes: 9, platforms: ['kofi'] };
  // Both routes have to be in place before Refresh and View, which then get these made-up answers
  // instead of the server's.
  await page.route('**/api/datalog/streams', route => route.fulfill({ json: { streams: [stream] } }));
  await page.route('**/api/datalog/stream/1/*', route => route.fulfill({ json: { rows, matched: 4 } }));
  await press('Refresh');
  await press('View');
  const lines = page.locator('.data-log p');
  await expect
    .poll(() => lines.allInnerTexts())
    .toEqual(['Ann gifted 2 subs', 'Ben tipped €5.00 For the mic', 'Cleo tipped For the mic', 'Dan hi']);
  await page.getByText('4 messages · 9 B · Tips').waitFor();
});
