/*
 * Drives the served `website` page in a browser and checks both what the visitor sees and what the
 * server was asked. One browser, one server and one page are opened before the tests and shared by
 * them, so the second test goes on from where the first left the page. `press` and `see` work on
 * that shared page, and `staff` keeps what was sent as answers.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { answerStaff } from '../services/sendaro/staff.ts';
import { type ServedPages, serveGround } from './serve.ts';

let browser: TestBrowser;
let server: ServedPages;
let staff: ReturnType<typeof answerStaff>;
let page: Page;

beforeAll(async () => {
  [browser, server] = await Promise.all([startBrowser(), serveGround('website')]);
  // The answers need the server and have to be in place before the page is opened, as it may ask
  // at once.
  staff = answerStaff(server);
  server.answer('POST /api/visit', () => ({ status: 204 }));
  page = await browser.open(server.address);
});
afterAll(async () => {
  await browser.stop();
  await server.stop();
});

/**
 * Playwright ignores `exact` for a pattern, so a RegExp may match just the start of a longer name.
 */
const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();
/**
 * A text can stand in several places, and waiting on more than one match would throw.
 */
const see = (text: string) => page.getByText(text).first().waitFor();

test('the team answers a customer in their language, from a suggestion', async () => {
  await press('Inbox: 2 need an answer');
  await see('Today: 12 answered, 3 handed to you, $0.0042');
  await press(/My alerts are missing/);
  await see('Automatic answers stopped for them: swearing. You decide.');
  await see('from German');
  await page.getByRole('button', { name: 'Show original' }).first().click();
  await see('Meine Alerts fehlen.');

  await press('Good');
  await page.getByRole('button', { name: 'Good', pressed: true }).waitFor();
  await press('Use it');
  const box = page.getByRole('textbox', { name: 'Your message' });
  expect(await box.inputValue()).toBe('Open OBS and pick the scene.');
  // Bold works on the selection: with everything selected, the asterisks land around the whole
  // answer.
  await box.press('Control+a');
  await press('Bold (Ctrl+B)');
  expect(await box.inputValue()).toBe('**Open OBS and pick the scene.**');
  await page.getByRole('switch', { name: 'Translate my answer' }).click();
  await press('Send and solve');
  // This button has to be there first, so the press also waits for the sending that is read next.
  await press('Reopen');
  expect(staff.sent).toEqual([
    {
      ticketId: 41,
      body: '**Open OBS and pick the scene.**',
      files: [],
      solve: true,
      translate: false,
    },
  ]);

  await press('All questions');
  await press(/^Automatic answers/);
  await press('Add it');
  await see('None yet. Once a week');
  await press(/^ann@example.com/);
  await see('No questions from them yet.');
  await page.getByRole('textbox', { name: 'Your message' }).fill('Hi Ann');
  // `fill` leaves the focus in the box, so the page's keyboard types there.
  await page.keyboard.press('Control+Enter');
  await see('Their other questions:');
  await press('Close');
});

test('a visitor reports a bug under a key of their own, and what they press is counted', async () => {
  server.answer('POST /api/bugs/files', () => ({ body: { file: { id: 'a' } } }));
  server.answer('POST /api/bugs', () => ({ body: { id: 5 } }));
  await press('Report a bug');
  await page.getByLabel('What were you trying to do?').fill('Download for my Mac');
  await page.getByLabel('What happened instead?').fill('Nothing at all happened');
  await page.getByLabel('Your email').fill('ann@example.com');
  await press('Send the report');
  await see("Thanks, we've got it (report 5).");
  // Without a request the empty default leaves `body` undefined, and the check below fails instead
  // of the destructuring.
  const [{ body, headers } = {} as never] = server.asked('/api/bugs');
  expect(body).toMatchObject({ source: 'web', page: '/', email: 'ann@example.com' });
  expect(headers['x-bug-key']).toMatch(/^[\w-]{32}$/);
  // The key sent must be the one that is stored.
  expect(await page.evaluate(() => localStorage.getItem('sd-bug-key'))).toBe(headers['x-bug-key']);
  await press('Done');

  await page.getByRole('link', { name: 'Get Sendaro' }).click();
  // Counts arrive in their own time and among others, hence the polling and `arrayContaining`.
  await expect
    .poll(() => server.asked('/api/visit').map(request => request.body))
    .toEqual(
      expect.arrayContaining([
        { id: 'visit-1', t: 'act', n: 'click', d: 'Report a bug' },
        { id: 'visit-1', t: 'act', n: 'download', d: 'Get Sendaro → /download/windows' },
        expect.objectContaining({ t: 'leave' }),
      ]),
    );
});
