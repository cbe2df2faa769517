import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type axe from 'axe-core';
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { drawn, pass, stopClock } from '../clock.ts';
import { clickLikeSafari } from './safariButtons.ts';
import { type ServedPages, serveGround } from './serve.ts';

declare global {
  interface Window {
    axe: typeof axe;
  }
}

const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

let sheet: ServedPages;
let browser: TestBrowser;
let page: Page;

beforeAll(async () => {
  [sheet, browser] = await Promise.all([serveGround('controls'), startBrowser()]);
});
afterAll(async () => {
  await browser?.stop();
  await sheet?.stop();
});
beforeEach(async () => {
  page = await browser.open(sheet.address);
  await page.getByRole('heading', { level: 1 }).waitFor();
  return () => page.context().close();
});

const button = (name: string) => page.getByRole('button', { name, exact: true });
const probe = (name: string) => page.getByRole('region', { name, exact: true });
const reports = (name: string) => probe(name).locator('output').last().textContent();
const focused = () => page.evaluate(() => document.activeElement?.textContent);

async function faults(part = 'html') {
  await page.evaluate(AXE);
  const { violations } = await page.evaluate(include => window.axe.run({ include }), [part]);
  return violations.map(({ id, nodes }) => `${id}: ${nodes.map(node => node.html).join('\n    ')}`);
}

/** Until everything stands in its place; busy signs turn on. */
const rest = () =>
  page.waitForFunction(() =>
    document
      .getAnimations()
      .every(({ effect }) => effect!.getComputedTiming().iterations === Number.POSITIVE_INFINITY),
  );

test('every control can be read by everyone', async () => {
  await rest();
  expect(await faults()).toEqual([]);
});

test('so can what opens over the page', async () => {
  await button('Dialog').click();
  await page.getByRole('dialog').getByRole('combobox').first().click();
  await page.getByRole('option').first().waitFor();
  await rest();
  expect(await faults('.ui-portal')).toEqual([]);
});

test('with a contrast theme of Windows, what is on or chosen looks different from what is not', async () => {
  await page.emulateMedia({ forcedColors: 'active' });
  await rest();
  const grounds = (selector: string) =>
    page
      .locator(selector)
      .first()
      .evaluate(box => getComputedStyle(box).backgroundColor);
  const [on, off] = ['.sd-switch-track[data-on]', '.sd-switch-track:not([data-on])'].map(grounds);
  expect(await on).not.toBe(await off);
  const [chosen, other] = ['true', 'false'].map(is => grounds(`.sd-segments [aria-checked="${is}"]`));
  expect(await chosen).not.toBe(await other);
});

test('Escape closes the list in a dialog, then the dialog, and the focus goes back', async () => {
  await button('Dialog').click();
  const dialog = page.getByRole('dialog');
  const options = page.getByRole('option');
  await dialog.getByLabel('Name').fill('kept');
  await dialog.getByRole('combobox').first().click();
  await options.first().waitFor();
  await page.keyboard.press('Escape');
  await options.first().waitFor({ state: 'detached' });
  expect(await dialog.getByLabel('Name').inputValue()).toBe('kept');

  // A tip and the completions of a text are layers of their own too.
  await dialog.getByRole('button', { name: 'More info' }).focus();
  await page.getByRole('tooltip').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('tooltip').waitFor({ state: 'detached' });
  await dialog.getByLabel('Words').pressSequentially('hy');
  await options.first().waitFor();
  await page.keyboard.press('Escape');
  await options.first().waitFor({ state: 'detached' });
  expect(await dialog.isVisible()).toBe(true);

  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
  expect(await focused()).toBe('Dialog');
});

test('a press beside an open list closes the list only; one on the backdrop then closes the dialog', async () => {
  await button('Dialog').click();
  await page.getByRole('dialog').getByRole('combobox').first().click();
  await page.getByRole('option').first().waitFor();
  await page.mouse.click(20, 20);
  await page.getByRole('option').first().waitFor({ state: 'detached' });
  expect(await page.getByRole('dialog').isVisible()).toBe(true);
  await page.mouse.click(20, 20);
  await page.getByRole('dialog').waitFor({ state: 'detached' });
});

test('Tab stays inside a dialog, both ways round', async () => {
  await button('Dialog').click();
  await page.getByRole('dialog').waitFor();
  await page.keyboard.press('Shift+Tab');
  expect(await focused()).toBe('Close');
  await page.keyboard.press('Tab');
  expect(await page.evaluate(() => document.activeElement?.tagName)).toBe('INPUT');
  await page.keyboard.press('Shift+Tab');
  expect(await focused()).toBe('Close');
});

test('a busy dialog can be neither left nor answered twice', async () => {
  await button('Busy dialog').click();
  const dialog = page.getByRole('dialog');
  await dialog.waitFor();
  await page.keyboard.press('Escape');
  await page.mouse.click(20, 20);
  // What closes is marked at once, and gone a moment later.
  expect(await page.locator('.sd-modal:not([data-closing])').count()).toBe(1);
  expect(await dialog.getByRole('button', { name: 'One moment…' }).isDisabled()).toBe(true);
});

test('a question starts on its safe answer', async () => {
  const answer = page.getByLabel('Answer');
  const question = page.getByRole('alertdialog');
  await button('Question').click();
  expect(await question.locator('p').count()).toBe(2);
  expect(await focused()).toBe('Cancel');
  await page.keyboard.press('Escape');
  await question.waitFor({ state: 'detached' });
  expect(await answer.textContent()).toBe('false');

  await button('Question').click();
  await question.getByRole('button', { name: 'Delete' }).click();
  await question.waitFor({ state: 'detached' });
  expect(await answer.textContent()).toBe('true');
});

test('toasts keep to three, say failures plainly and stand in for alert boxes', async () => {
  await stopClock(page);
  await button('Toast').click();
  for (const text of ['Saved', 'connect ECONNREFUSED 127.0.0.1:4455', 'Invalid picture']) {
    await page.evaluate(said => alert(said), text);
  }
  const shown = () => page.locator('.ui-toast').allTextContents();
  const failures = [
    "A program on this PC isn't answering. Check that it's open, then try again.",
    'Invalid picture',
  ];
  await drawn(page);
  expect(await shown()).toEqual(['Saved', ...failures]);
  await pass(page, 5000);
  expect(await shown()).toEqual(failures);
  await pass(page, 4000);
  expect(await shown()).toEqual([]);
});

test('a tooltip waits for the pointer to rest, and hands the title back', async () => {
  const target = probe('confirm').getByRole('button');
  await target.scrollIntoViewIfNeeded();
  await stopClock(page);
  await target.hover();
  await pass(page, 300);
  expect(await page.getByRole('tooltip').count()).toBe(0);
  expect(await target.getAttribute('title')).toBe('');
  await pass(page, 200);
  expect(await page.getByRole('tooltip').textContent()).toBe('Delete');
  await page.mouse.move(1, 1);
  expect(await target.getAttribute('title')).toBe('Delete');

  // What the page takes back while it shows doesn't return.
  await target.hover();
  await pass(page, 500);
  await target.evaluate(element => element.removeAttribute('title'));
  await pass(page, 500);
  expect(await page.getByRole('tooltip').count()).toBe(0);
  await page.mouse.move(1, 1);
  expect(await target.getAttribute('title')).toBeNull();
});

test('a tip opens for a pointer that moves, and not for a page that does', async () => {
  const sign = page.locator('.sd-info').first();
  const spot = { x: 900, y: 300 };
  await page.mouse.move(spot.x, spot.y);
  await sign.evaluate((element, { x, y }) => {
    element.style.cssText = `position: fixed; left: ${x - 10}px; top: ${y - 10}px; z-index: 999`;
  }, spot);
  await page.locator('.sd-info:hover').waitFor();
  await stopClock(page);
  await pass(page, 500);
  expect(await page.getByRole('tooltip').count()).toBe(0);
  await page.mouse.move(spot.x + 1, spot.y);
  await pass(page, 500);
  expect(await page.getByRole('tooltip').count()).toBe(1);
});

test('a menu is chosen from by keys alone', async () => {
  const menu = page.getByRole('combobox', { name: 'Who is read aloud' });
  await menu.focus();
  await page.keyboard.press('ArrowDown');
  // The last one is disabled: it can be reached, and does nothing.
  await page.keyboard.press('End');
  await page.keyboard.press('Enter');
  expect(await menu.getAttribute('aria-expanded')).toBe('true');
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('Enter');
  expect(await menu.textContent()).toBe('Followers');
  expect(await menu.getAttribute('aria-expanded')).toBe('false');
  // Typed letters find an option, as in a long list of voices.
  await page.keyboard.press('e');
  await page.keyboard.press('Enter');
  expect(await menu.textContent()).toBe('Everyone');
});

test('arrow keys go round a segmented control', async () => {
  await probe('segments').getByRole('radio', { name: 'c' }).focus();
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowLeft');
  expect(await reports('segments')).toBe('"a" "c"');
  expect(await focused()).toBe('c');
});

test('a segmented control shows its labels whole, however narrow it is', async () => {
  const cut = () =>
    page.locator('.sd-segments button > span').evaluateAll(labels =>
      labels.flatMap(label => {
        const text = document.createRange();
        text.selectNodeContents(label);
        const lack = text.getBoundingClientRect().width - label.getBoundingClientRect().width;
        return lack > 0.01 ? label.textContent : [];
      }),
    );
  for (const width of [1280, 1100, 420]) {
    await page.setViewportSize({ width, height: 800 });
    await expect.poll(cut).toEqual([]);
  }
});

test('a number box takes numbers only, and reports them as typed', async () => {
  const box = probe('number').getByRole('spinbutton');
  await box.fill('');
  // The decimal key of a German keyboard.
  await box.pressSequentially('-1e2,5');
  expect(await box.inputValue()).toBe('12,5');
  await box.evaluate(element => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text', '1,000');
    return element.dispatchEvent(
      new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
    );
  });
  await box.press('ArrowUp');
  expect(await reports('number')).toBe('"" "1" "12" "12." "12.5" "10.00"');
});

test('a short colour counts once the typing is over: it may be the beginning of a long one', async () => {
  const field = page.locator('.sd-color').first();
  const box = field.getByRole('textbox');
  const shown = () => field.getByRole('button').evaluate(swatch => getComputedStyle(swatch).backgroundImage);
  const before = await shown();
  await box.fill('#abc');
  expect(await shown()).toBe(before);
  await box.blur();
  expect(await box.inputValue()).toBe('#aabbcc');
  await box.fill('#010203');
  expect(await shown()).toContain('rgb(1, 2, 3)');
});

test('a deferred slider reports once for each release, and nothing for a move back', async () => {
  const slider = probe('deferred slider').getByRole('slider');
  await slider.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await slider.boundingBox())!;
  const at = (share: number) => [x + 8 + (width - 16) * share, y + height / 2] as const;
  const drag = async (...shares: number[]) => {
    await page.mouse.move(...at(shares[0]!));
    await page.mouse.down();
    for (const share of shares) await page.mouse.move(...at(share), { steps: 4 });
    expect(await reports('deferred slider')).toBe(before);
    await page.mouse.up();
  };
  let before = '';
  await drag(0.5, 0.9, 0.5);
  expect(await reports('deferred slider')).toBe('');
  await drag(0.5, 0.2, 1);
  before = '100';
  expect(await reports('deferred slider')).toBe('100');
  // A click into its box takes what is typed next.
  await probe('deferred slider').getByRole('spinbutton').click();
  await page.keyboard.type('7');
  expect(await reports('deferred slider')).toBe('100 7');
});

test('a typed number is what the box of a slider shows afterwards', async () => {
  const box = probe('deferred slider').getByRole('spinbutton');
  await box.fill('2.7');
  await box.blur();
  expect([await box.inputValue(), (await reports('deferred slider'))?.split(' ').at(-1)]).toEqual(['3', '3']);
});

test('a date is picked with keys, keeps its time, and is never too early', async () => {
  const at = (...parts: [number, number, number, number, number]) => new Date(...parts).getTime();
  await probe('date').getByRole('button').press('Enter');
  const dialog = page.getByRole('dialog', { name: 'Choose date and time' });
  await dialog.getByRole('button', { name: 'Wednesday, June 12' }).focus();
  for (const key of ['ArrowRight', 'ArrowDown', 'Enter']) await page.keyboard.press(key);
  const expected = [at(2030, 5, 20, 20, 15)];
  await dialog.getByRole('radio', { name: 'AM' }).click();
  expected.push(at(2030, 5, 20, 8, 15));
  await dialog.getByRole('button', { name: 'Wednesday, June 12' }).click();
  expected.push(at(2030, 5, 12, 9, 0));
  // What is typed takes the place of what stood there.
  await dialog.getByRole('spinbutton', { name: 'Minute' }).click();
  await page.keyboard.type('45');
  await page.keyboard.press('Tab');
  expected.push(at(2030, 5, 12, 9, 45));
  // Half of the world types the hours of the 24-hour clock.
  await dialog.getByRole('button', { name: 'Thursday, June 13' }).click();
  expected.push(at(2030, 5, 13, 9, 45));
  const hour = dialog.getByRole('spinbutton', { name: 'Hour' });
  for (const [typed, hours] of [
    ['20', 20],
    ['0', 0],
    ['11', 11],
  ] as const) {
    await hour.fill(typed);
    await hour.press('Tab');
    expected.push(at(2030, 5, 13, hours, 45));
  }
  await hour.press('ArrowUp');
  expected.push(at(2030, 5, 13, 0, 45));
  expect(await reports('date')).toBe(expected.join(' '));
  expect(await dialog.getByRole('button', { name: 'Tuesday, June 11' }).isDisabled()).toBe(true);
  await rest();
  expect(await faults('.ui-portal')).toEqual([]);
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
});

test('a typed length outside the bounds is cut when the box is left, and says why', async () => {
  const box = probe('duration').getByRole('spinbutton');
  expect(await box.inputValue()).toBe('1');
  await box.fill('30');
  expect(await reports('duration')).toBe('');
  await box.press('Enter');
  expect(await reports('duration')).toBe('1440');
  await probe('duration').getByText('The most is 1 days.').waitFor();
  expect(await box.inputValue()).toBe('1');

  // "2", then "hours", means 2 hours, and not what 2 days are in hours.
  await box.fill('0.5');
  await probe('duration').getByRole('radio', { name: 'hours' }).click();
  expect([await box.inputValue(), await reports('duration')]).toEqual(['0.5', '1440 720 30']);
});

test('a list of texts adds no double and shows only the newest search', async () => {
  const box = probe('tags').getByRole('combobox');
  await box.fill('B ');
  await box.press('Enter');
  expect(await reports('tags')).toBe('');
  // The answer for the shorter text takes longer.
  await stopClock(page);
  await box.fill('ab');
  await pass(page, 300);
  await box.fill('abc');
  await pass(page, 400);
  await page.getByRole('option', { name: 'abc two' }).waitFor();
  await pass(page, 1000);
  expect(await page.getByRole('option').allTextContents()).toEqual(['abc one', 'abc two']);
  await box.press('ArrowDown');
  await box.press('Enter');
  await probe('tags').getByRole('button', { name: 'Remove b' }).click();
  expect(await reports('tags')).toBe('"a, b, c, abc one" "a, c, abc one"');
  // A Japanese keyboard's comma.
  await box.fill('バカ、a，e');
  await box.press('Enter');
  expect(await reports('tags')).toContain('"a, c, abc one, バカ, e"');
});

test('a brace offers the words that are filled in, and the text goes on behind the chosen one', async () => {
  const box = probe('tokens').getByRole('textbox');
  const options = page.getByRole('option');
  await box.pressSequentially('Hi {us');
  expect(await options.locator('code').allTextContents()).toEqual(['{user}', '{userName}', '{user.var.…}']);
  await box.press('Escape');
  await options.first().waitFor({ state: 'detached' });
  await box.press('e');
  await box.press('Tab');
  await box.pressSequentially('! Has {v');
  await options.filter({ hasText: 'Per-user' }).click();
  await box.pressSequentially('wins}');
  expect(await box.inputValue()).toBe('Hi {user}! Has {user.var.wins}');

  // Chosen in the middle, the rest stays behind it.
  await box.fill('{ left');
  await box.press('Home');
  await box.press('ArrowRight');
  await box.press('Enter');
  await box.press(',');
  expect(await box.inputValue()).toBe('{user}, left');
});

test('a box with suggestions takes any text, and completes it by keys or a click', async () => {
  const box = probe('combo').getByRole('combobox');
  await box.pressSequentially('li');
  expect(await page.getByRole('option').allTextContents()).toEqual(['Lights']);
  await box.press('ArrowDown');
  await box.press('Enter');
  await box.fill('so');
  await page.getByRole('option', { name: 'Sounds' }).click();
  // What was chosen is no search: all others are still there to choose from.
  await box.click();
  await page.getByRole('option', { name: 'Lights' }).waitFor();
  await box.fill('My own');
  await page.getByRole('option').first().waitFor({ state: 'detached' });
  expect(await reports('combo')).toBe('"l" "li" "Lights" "so" "Sounds" "My own"');
});

test('a saved secret is replaced or cleared whole, and never shown', async () => {
  await clickLikeSafari(page);
  const secret = probe('secret');
  const box = secret.getByLabel('Key');
  expect(await box.inputValue()).toBe('');
  await box.focus();
  await box.blur();
  await box.fill(' half');
  await box.press('Escape');
  await box.fill('new-key ');
  await secret.getByRole('button', { name: 'Show' }).click();
  expect(await box.getAttribute('type')).toBe('text');
  expect(await reports('secret')).toBe('');
  await box.press('Enter');
  expect(await box.inputValue()).toBe('');
  expect(await box.getAttribute('type')).toBe('password');
  await secret.getByRole('button', { name: 'Remove what is saved' }).click();
  await secret.getByRole('button', { name: 'Click again to confirm' }).click();
  const paste = (text: string) =>
    box.evaluate((element, pasted) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/plain', pasted);
      const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
      element.dispatchEvent(event);
    }, text);
  await paste(' pasted\n');
  // Half of it was typed.
  await box.fill('begun');
  await paste('more');
  await box.press('Escape');
  expect(await reports('secret')).toBe('"new-key" "" "pasted"');
});

test('the same picture can be chosen again after it was removed', async () => {
  const file = {
    name: 'dot.gif',
    mimeType: 'image/gif',
    buffer: Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64'),
  };
  const chooser = probe('image').locator('input');
  const shown = probe('image').getByRole('button', { name: 'Remove image' });
  for (let time = 0; time < 2; time++) {
    await chooser.setInputFiles(file);
    await shown.click();
  }
  expect((await reports('image'))?.match(/data:image\/gif/g)).toHaveLength(2);
});

test('a button that goes with its press hands the focus to what is next, and one that works gets it back', async () => {
  const press = async (name: string, within: Locator, next: string) => {
    await within.getByRole('button', { name }).focus();
    await page.keyboard.press('Enter');
    await expect
      .poll(() =>
        page.evaluate(() => document.activeElement?.ariaLabel || document.activeElement?.textContent),
      )
      .toBe(next);
  };
  const items = probe('items');
  await press('one', items, 'one again');
  await press('two', items, 'three');
  await press('three', items, 'one again');
  const tags = probe('tags');
  await press('Remove b', tags, 'Remove c');
  await press('Remove c', tags, 'Remove a');
  await press('Remove a', tags, 'Tags');
  const reset = page.locator('.line', { hasText: 'Reset to defaults' });
  await reset.getByRole('button').last().click();
  await press('Yes, reset', reset, 'Reset to defaults');
});

test('a confirming button forgets the first click', async () => {
  await stopClock(page);
  const confirm = probe('confirm').getByRole('button');
  await confirm.click();
  expect(await confirm.getAttribute('aria-label')).toBe('Click again to confirm');
  await pass(page, 5000);
  expect(await confirm.getAttribute('aria-label')).toBe('Delete');
  await confirm.click();
  await confirm.blur();
  await confirm.click();
  await confirm.blur();
  await confirm.focus();
  // Held down, the key repeats.
  for (let time = 0; time < 3; time++) await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await confirm.blur();
  await confirm.dblclick();
  expect(await reports('confirm')).toBe('');
  await confirm.click();
  expect(await reports('confirm')).toBe('"confirmed"');
});

test('copying falls back on the old way, and says when nothing works', async () => {
  const copy = probe('copy').getByRole('button');
  await page.evaluate(() => {
    navigator.clipboard.writeText = () => Promise.reject(new Error('no'));
  });
  await copy.click();
  await copy.getByText('Copied').waitFor();
  await page.context().grantPermissions(['clipboard-read']);
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('copied text');
  await page.evaluate(() => {
    document.execCommand = () => false;
  });
  await copy.click();
  await page.getByText('Select the text and press Ctrl+C').waitFor();
});

test('a card just added opens, whatever the storage held', async () => {
  await page.evaluate(() => localStorage.setItem('sendaro.openCards', 'no JSON'));
  await page.reload();
  await button('Add card').click();
  await page.getByRole('button', { name: 'card 2', pressed: true }).waitFor();
  expect(await page.getByRole('button', { name: 'first', pressed: false }).count()).toBe(1);
  expect(await page.evaluate(() => localStorage.getItem('sendaro.openCards'))).toBe('["card 2"]');
});

test('a link of the website moves within the page and tells a screen reader where it is', async () => {
  const link = page.getByRole('link', { name: 'Connect' });
  const loads = await page.evaluate(() => performance.timeOrigin);
  await link.click();
  await page.waitForFunction(() => document.activeElement?.tagName === 'H1');
  expect(new URL(page.url()).pathname).toBe('/dashboard');
  expect(await page.evaluate(() => scrollY)).toBe(0);
  expect(await page.evaluate(() => performance.timeOrigin)).toBe(loads);
  await page.waitForFunction(() => !('pageMove' in document.documentElement.dataset));
});
