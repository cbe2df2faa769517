// Pictures of every control: node test/ground/controls/shots.ts [folder] [name ...]
import { spawnSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { startBrowser } from '../../browser.ts';
import { serveGround } from '../../pages/serve.ts';

/**
 * The folder comes first, so picking pictures by name needs it spelled out. The names may come
 * from SHOTS or from OPEN; with none given, everything is drawn.
 */
const [folder = 'out/controls', ...only] = process.argv.slice(2);

/**
 * The first two letters of a key are the language and the whole key is the file's name. Width
 * counts device pixels before scaling: de-150 gets a viewport of 853 by 600 (1280 / 1.5 and 900 /
 * 1.5) at a device scale of 1.5.
 */
const SHOTS = {
  en: { width: 1280 },
  de: { width: 1280 },
  ja: { width: 1280 },
  'en-wide': { width: 1920 },
  'de-150': { width: 1280, scale: 1.5 },
  'ja-small': { width: 860 },
};

/** Draws the columns "Hover" and "Focus" as if the pointer and the focus were in each of their cells. */
async function force(page: Page) {
  // A page has one pointer and one focus, so many cells can look hovered or focused at once only
  // through the DevTools protocol. The session stays attached, because the forced states last no
  // longer than it does.
  const session = await page.context().newCDPSession(page);
  await session.send('DOM.enable');
  // The CSS domain refuses to start unless the DOM domain is already enabled.
  await session.send('CSS.enable');
  const { root } = await session.send('DOM.getDocument', { depth: -1 });
  // Real keyboard focus matches all three focus classes, so a rule written for any one of them
  // shows.
  const states = { hover: ['hover'], focus: ['focus', 'focus-visible', 'focus-within'] };
  for (const [name, forcedPseudoClasses] of Object.entries(states)) {
    // Buttons outside the tab order are left out, such as helpers inside a larger control.
    const selector = `[data-force=${name}] :is(button:not([tabindex='-1']), input, .ui-num, .sd-color)`;
    const { nodeIds } = await session.send('DOM.querySelectorAll', { nodeId: root.nodeId, selector });
    for (const nodeId of nodeIds) await session.send('CSS.forcePseudoState', { nodeId, forcedPseudoClasses });
  }
}

/** What opens over the page. */
const OPEN: Record<string, (page: Page) => Promise<unknown>> = {
  // The name must match exactly, as "Busy dialog" and "Form dialog" contain it too and Playwright
  // refuses to click when several elements match.
  async dialog(page) {
    await page.getByRole('button', { name: 'Dialog', exact: true }).click();
    await page.getByRole('dialog').getByRole('combobox').first().click();
  },
  async busy(page) {
    await page.getByRole('button', { name: 'Busy dialog' }).click();
  },
  async error(page) {
    await page.getByRole('button', { name: 'Form dialog' }).click();
  },
  async question(page) {
    await page.getByRole('button', { name: 'Question' }).click();
  },
  async toasts(page) {
    // Exact again, or "Error toast" would match as well.
    await page.getByRole('button', { name: 'Toast', exact: true }).click();
    await page.getByRole('button', { name: 'Error toast' }).click();
    await page.getByRole('button', { name: 'Error toast' }).hover();
  },
  async color(page) {
    await page.locator('.sd-color .sd-swatch').first().click();
  },
  async picker(page) {
    // Counting starts at 0, so this is the third swatch of the page.
    await page.locator('.sd-swatch').nth(2).click();
  },
  async menu(page) {
    await page.locator('.cards .sd-select').first().click();
  },
  async tokens(page) {
    await page.locator('.cards').getByRole('textbox', { name: 'Read aloud' }).fill('Hi {');
  },
  async combo(page) {
    // Filling also focuses the field, so the key press below lands in it.
    await page.getByRole('combobox', { name: 'Group' }).first().fill('s');
    await page.keyboard.press('ArrowDown');
  },
  async secret(page) {
    await page.getByLabel('Key', { exact: true }).scrollIntoViewIfNeeded();
    await page.getByRole('button', { name: 'Remove what is saved' }).last().click();
  },
  // The steps build on each other: the click takes the pointer off the first info mark, and then
  // the second one gets the focus without any pointer over it.
  async tip(page) {
    await page.locator('.cards .sd-info').first().hover();
    await page.locator('.sd-confirm').first().click();
    await page.locator('.cards .sd-info').nth(1).focus();
  },
};

mkdirSync(folder, { recursive: true });
const { status } = spawnSync(
  'npx',
  ['vite', 'build', '--logLevel', 'warn', '--config', 'test/ground/vite.config.ts'],
  { stdio: 'inherit', shell: process.platform === 'win32' },
);
// The status is null when the command could not start or was killed, and that ends the run too.
if (status !== 0) process.exit(1);
const [sheet, browser] = await Promise.all([serveGround('controls'), startBrowser()]);

for (const [name, { width, scale = 1 }] of Object.entries(SHOTS) as [
  string,
  { width: number; scale?: number },
][]) {
  if (only.length && !only.includes(name)) continue;
  const page = await browser.open(`${sheet.address}/?language=${name.slice(0, 2)}`, {
    // What 150 % in the system's settings does: fewer, larger pixels.
    viewport: { width: Math.round(width / scale), height: Math.round(900 / scale) },
    deviceScaleFactor: scale,
  });
  // Text drawn before the fonts arrive would show a fallback font with other widths.
  await page.evaluate(() => document.fonts.ready);
  await force(page);
  // Leaves time for transitions into the forced states to end.
  await page.waitForTimeout(400);
  await page.screenshot({ path: join(folder, `${name}.png`), fullPage: true });
}
for (const [name, open] of Object.entries(OPEN)) {
  if (only.length && !only.includes(name)) continue;
  // Each entry opens the page anew, so nothing that an earlier one opened stays in the picture.
  const page = await browser.open(sheet.address);
  await open(page);
  await page.waitForTimeout(500);
  // Only the viewport is taken here, not the full page as above.
  await page.screenshot({ path: join(folder, `open-${name}.png`) });
}
await browser.stop();
await sheet.stop();
