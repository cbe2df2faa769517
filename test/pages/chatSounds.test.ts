import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { Settings } from '#shared/settings/index.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type ServedPages, serveGround } from './serve.ts';

let ground: ServedPages;
let browser: TestBrowser;
let page: Page;

beforeAll(async () => {
  [ground, browser] = await Promise.all([serveGround('chatSounds'), startBrowser()]);
});
afterAll(async () => {
  await browser?.stop();
  await ground?.stop();
});
beforeEach(async () => {
  page = await browser.open(ground.address);
  return () => page.context().close();
});

const saved = async (): Promise<Settings['chatSounds']> =>
  JSON.parse((await page.locator('output').textContent()) ?? '');

/** A tenth of a second of silence. */
function wav() {
  const samples = 800;
  const file = Buffer.alloc(44 + samples, 128);
  file.write('RIFF', 0);
  file.writeUInt32LE(36 + samples, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(8000, 24);
  file.writeUInt32LE(8000, 28);
  file.writeUInt16LE(1, 32);
  file.writeUInt16LE(8, 34);
  file.write('data', 36);
  file.writeUInt32LE(samples, 40);
  return file;
}

test('every preset can be heard, as loud as asked, and fades away', async () => {
  const heard = await page.evaluate(() =>
    Promise.all(window.sounds.presets.map(preset => window.sounds.loudness(preset, 0.3))),
  );
  expect(heard).toHaveLength(8);
  for (const { most, after } of heard) {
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
  expect(await test.isDisabled()).toBe(true);

  const choose = (name: string, buffer: Buffer) =>
    page.locator('input[type=file]').setInputFiles({ name, mimeType: 'audio/wav', buffer });
  await choose('long.wav', Buffer.alloc(1.5 * 1024 * 1024));
  await page.getByText('That file is 1.5 MB.').waitFor();
  await choose('notes.wav', Buffer.from('no sound at all'));
  await page.getByText("That file can't be played.").waitFor();
  expect((await saved()).chimes.gift.custom).toBe('');

  await choose('ding.wav', wav());
  await page.getByText('ding.wav', { exact: true }).waitFor();
  expect((await saved()).chimes.gift).toMatchObject({
    enabled: true,
    preset: 'custom',
    customName: 'ding.wav',
    custom: expect.stringMatching(/^data:audio\/wav;base64,/),
  });
  expect(await test.isEnabled()).toBe(true);
});
