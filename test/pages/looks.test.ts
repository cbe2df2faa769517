/*
 * Works the controls for styles, themes, profiles and chat windows on a test page. Each region
 * there prints its settings as JSON in an output element, and state compares that with what the
 * clicks should have made of it. Server and browser are shared, but each test opens a page of its
 * own, so no choice carries over.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { pass, stopClock } from '../clock.ts';
import { unfold } from './openTab.ts';
import { type ServedPages, serveGround } from './serve.ts';

let ground: ServedPages;
let browser: TestBrowser;
let page: Page;

beforeAll(async () => {
  [ground, browser] = await Promise.all([serveGround('looks'), startBrowser()]);
});
afterAll(async () => {
  // If the start failed, these are still undefined, and an error thrown here would only add to the
  // first one.
  await browser?.stop();
  await ground?.stop();
});
beforeEach(async () => {
  page = await browser.open(ground.address);
  // Vitest runs a function returned from beforeEach as the cleanup after that test.
  return () => page.context().close();
});

const part = (name: string) => page.getByRole('region', { name });
/**
 * This returns an unfinished assertion that reads the output anew at each try. The caller adds the
 * matcher and has to await it.
 */
const state = (name: string) =>
  expect.poll(async () => JSON.parse((await part(name).locator('output').textContent()) ?? ''));

test('a style can be taken back to the one before the first that was tried', async () => {
  await stopClock(page);
  const gallery = part('gallery');
  const choose = (name: string) => gallery.getByRole('radio', { name, exact: true }).click();
  const undo = gallery.getByRole('button', { name: 'Undo' });

  await choose('Neon');
  await choose('Comic');
  await undo.click();
  // The button may have stood over another style.
  await page.mouse.move(0, 0);
  await state('gallery').toEqual({ chatStyle: 'default', peeked: null });

  await choose('Neon');
  // Choosing the first style by hand leaves nothing to take back, so the button goes at once.
  await choose('Default');
  await expect.poll(() => undo.count()).toBe(0);

  await choose('Retro');
  await pass(page, 7000);
  // A new choice starts the countdown again. The button is still there 14 seconds after Retro, as
  // only 7 have passed since Quest, and is gone by 8.1.
  await choose('Quest');
  await pass(page, 7000);
  expect(await undo.count()).toBe(1);
  await pass(page, 1100);
  await expect.poll(() => undo.count()).toBe(0);
});

test('a theme keeps how much a colour lets through, and is worn until one of its colours changes', async () => {
  const look = part('look');
  const ocean = look.getByRole('button', { name: 'Ocean', exact: true });
  await unfold(page);
  await ocean.click();
  // The last two digits of bgColor are its opacity: 80 is 128 of 255, about half. The theme
  // changes the colour before them only.
  await state('look').toEqual({ fontFamily: 'Outfit', bgColor: '#06182b80', fillColor: '#38bdf8' });
  await expect.poll(() => ocean.getAttribute('aria-pressed')).toBe('true');
  await look.getByRole('textbox', { name: 'Bar color' }).fill('#123456');
  await expect.poll(() => ocean.getAttribute('aria-pressed')).toBe('false');
});

test('a new profile copies the settings, and the last word on its name is the streamer’s', async () => {
  await part('profiles').getByRole('button', { name: 'Editing: Big' }).click();
  const menu = page.getByRole('dialog', { name: 'Music profiles' });
  await menu.getByText('/?view=nowplaying&musicProfile=profile-4').waitFor();

  await menu.getByRole('button', { name: 'New profile' }).click();
  const name = menu.getByRole('textbox', { name: 'Profile name' });
  await name.fill('   ');
  await name.press('Enter');
  // The number follows the highest one taken, not the count: two profiles exist, but profile-4 is
  // one of them. The blank name was refused, so the label made from the number stays.
  const made = { id: 'profile-5', label: 'Profile 5', nowPlaying: { size: 2 } };
  await state('profiles').toMatchObject({ editingId: 'profile-5', profiles: [{}, {}, made] });

  await menu.getByRole('button', { name: 'Rename' }).last().click();
  await name.fill('Other');
  await name.press('Escape');
  await state('profiles').toMatchObject({ profiles: [{}, {}, made] });

  const remove = menu.getByRole('button', { name: 'Delete Profile 5' });
  await remove.click();
  // The first click only arms the button, which then goes by another name.
  await menu.getByRole('button', { name: /^Click again to delete/ }).click();
  await state('profiles').toMatchObject({ editingId: null, profiles: [{}, {}] });
});

test('a chat window tints the messages of a badge, and hides rewards and viewers', async () => {
  await unfold(page);
  const chatWindow = part('chat window');
  const tint = chatWindow.getByRole('textbox', { name: 'VIP color' });
  expect(await tint.inputValue()).toBe('#f97316');
  await chatWindow.getByRole('switch', { name: 'VIP' }).click();
  await tint.fill('#123456');

  const hide = async (name: string, value: string) => {
    await chatWindow.getByPlaceholder(name).fill(value);
    await chatWindow.getByPlaceholder(name).press('Enter');
  };
  // Spaces are trimmed and a known title gets its usual spelling. The same holds for names:
  // "nightbot" becomes "Nightbot", while "moobot, fossabot" is split at the comma into two
  // entries.
  await hide('Reward title to hide (e.g. Hydrate)', ' hydrate ');
  await hide('Username to hide', 'nightbot');
  await hide('Username to hide', 'moobot, fossabot');
  // Not every keyboard has her letters.
  await chatWindow.getByPlaceholder('Username to hide').fill('chloe');
  await page.getByRole('option', { name: 'Chloé' }).click();
  await state('chat window').toEqual({
    badgeTints: { vip: { enabled: true, color: '#123456' } },
    redeemHiddenTitles: ['Hydrate'],
    hiddenUsers: ['Nightbot', 'moobot', 'fossabot', 'Chloé'],
  });
});
