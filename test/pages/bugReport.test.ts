/*
 * Sends bug reports from the app's dialog to a local Sendaro service and follows the answers back.
 * The first test takes one draft through closing, pictures and two failed sends until it is stored
 * as report 1. The second continues with that report: it needs the first to have passed, and puts
 * a question and a status into the service's state for the app to pick up.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningApp, startApp } from '../app.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type Sendaro, startSendaro } from '../services/sendaro.ts';
import { openTab } from './openTab.ts';

let app: RunningApp;
let sendaro: Sendaro;
let browser: TestBrowser;
let page: Page;

beforeAll(async () => {
  [sendaro, browser] = await Promise.all([startSendaro(), startBrowser()]);
  app = await startApp({ services: { sendaro: sendaro.address } });
  page = await browser.open(app.address);
});
// The question marks let the cleanup run even if the setup stopped halfway, when some of these
// were never assigned.
afterAll(async () => {
  await browser?.stop();
  await app?.stop();
  await sendaro?.stop();
});

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/** A dialog that is still fading out would take what is meant for the next one. */
async function close() {
  await press('Close');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
}
/**
 * Waits until the text is visible, so it also holds the test back until the step before has taken
 * effect.
 */
const see = (text: string) => page.getByText(text).first().waitFor();
const field = (name: string) => page.getByLabel(name, { exact: true });
/**
 * The content is only zeros: name, type and size are what the tests vary.
 */
const picture = (name: string, size = 10, mimeType = 'image/png') => ({
  name,
  mimeType,
  buffer: Buffer.alloc(size),
});

test('a report leaves with its pictures, and what was typed outlives a closed dialog and a failure', async () => {
  await openTab(page, 'bugReport');
  await field('What were you trying to do?').fill('Go live on Twitch');
  await page.keyboard.press('Escape');
  // The draft has to outlive a closing by Escape as well, so the dialog must be gone before it is
  // opened again.
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await openTab(page, 'bugReport');
  await see('Tell us what happened instead.');
  expect(await field('What were you trying to do?').inputValue()).toBe('Go live on Twitch');
  await field('What happened instead?').fill('It failed');
  await see('A few more words, please.');
  await field('What happened instead?').fill('The button stayed grey.');
  await see('Add your email, so we can ask you about it.');
  await field('Your email').fill('ann@example.com');

  // Builds the paste event inside the page, which leaves the machine's clipboard alone. It
  // bubbles, so a listener further up hears it too.
  await field('Your email').evaluate(box => {
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File(['shot'], 'pasted.png', { type: 'image/png' }));
    box.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  });
  // The button exists only once the picture was taken in. Removing it brings the count back to
  // none.
  await press('Remove pasted.png');

  const chooser = page.getByRole('dialog').locator('input[type=file]');
  // One of the two is refused for its type, and a.png stays.
  await chooser.setInputFiles([picture('a.png'), picture('notes.txt', 10, 'text/plain')]);
  await see('Only pictures can go with a report');
  // One byte more than the limit of 10 MB.
  await chooser.setInputFiles(picture('big.png', 10 * 1024 * 1024 + 1));
  await see('big.png is too big: 10 MB at most.');
  // With a.png these would make six, so f.png is left out. Removing e.png leaves four, and the
  // screenshot makes five again.
  await chooser.setInputFiles(['b', 'c', 'd', 'e', 'f'].map(name => picture(`${name}.png`)));
  await see('5 pictures at most.');
  await press('Remove e.png');

  // The dialog would hide what is broken.
  let opacity = '';
  await page.route('**/api/bug-report/screenshot', async route => {
    // Read while the screenshot is being asked for, the moment at which the dialog must not be
    // seen.
    opacity = await page
      .getByRole('dialog')
      .evaluate(dialog => getComputedStyle(dialog.parentElement!).opacity);
    await route.fulfill({ contentType: 'image/png', body: Buffer.alloc(20) });
  });
  await press('Screenshot of the app');
  await see("That's the most (5).");
  expect(opacity).toBe('0');

  sendaro.trouble('/api/bugs', { status: 503 });
  await press('Send the report');
  await see('trouble');
  // Closed while it is on its way, it is no draft; where it fails, it is one again.
  const late = Promise.withResolvers<void>();
  await page.route('**/api/bug-report', async route => {
    // Other requests to this address go through; only the sending is held back.
    if (route.request().method() !== 'POST') return route.continue();
    await late.promise;
    await route.fulfill({ status: 503, json: { error: 'The line broke.' } });
  });
  await press('Send the report');
  await see('Sending…');
  await close();
  await openTab(page, 'bugReport');
  // The report is still on its way here, so the reopened form has to be empty.
  expect(await field('What happened instead?').inputValue()).toBe('');
  // Lets the held request fail, now that its dialog was closed and opened again.
  late.resolve();
  await see("Your report wasn't sent: The line broke.");
  // The next report has to reach the app again and not this handler.
  await page.unroute('**/api/bug-report');
  await close();
  await openTab(page, 'bugReport');
  await chooser.setInputFiles(['a', 'b', 'c', 'd', 'e'].map(name => picture(`${name}.png`)));
  await see("That's the most (5).");
  sendaro.trouble('/api/bugs', null);
  await press('Send the report');
  // It gets number 1, so the failed tries before it left no report behind.
  await see("Thanks, we've got it (report 1).");
  const { report } = sendaro.state.bugs.get(1)!;
  expect(report).toMatchObject({ tried: 'Go live on Twitch', email: 'ann@example.com' });
  // Five files and five different ones: no picture went along twice.
  expect([(report.files as string[]).length, new Set(report.files as string[]).size]).toEqual([5, 5]);
  expect(report.log).toContain('warn');
  await press('Report another');
  expect(await field('What happened instead?').inputValue()).toBe('');
  await close();
});

test('a question about a report is answered where it was sent from, and its notice leads there', async () => {
  const bug = sendaro.state.bugs.get(1)!;
  // Put straight into the service's state, as if the owner had asked. The request after it has the
  // app look there now.
  bug.messages.push({ id: 1, fromOwner: true, body: 'Which button?', at: Date.now() });
  await app.request('GET /api/bug-report');
  await page.getByRole('button', { name: /^Notifications, 1 unread/ }).click();
  await page.getByRole('button', { name: /A question about your bug report/ }).click();
  await field('Your answer').fill('The big one.');
  await press('Send');
  await see("We've got your answer and will get back to you.");
  // The answer joins the same report as its last message, marked as not from the owner.
  expect(bug.messages.at(-1)).toMatchObject({ fromOwner: false, body: 'The big one.' });

  // Changed at the service only; the reopened dialog has to fetch it. The wording follows fixIn,
  // here the website.
  Object.assign(bug, { status: 'fixed', fixIn: 'site' });
  await close();
  await openTab(page, 'bugReport');
  await press('Sent from this PC (1)');
  await see("Fixed. It's live on the website.");
});
