/*
 * Opens the callback page in a real browser, served by a small app that records what the page
 * posts back. `comeBack` plays one return from the service: it sets the answer the app will give,
 * loads the address and reads the text shown in the end. The tests then compare that text, and the
 * posts gathered in `posted`, with what the address carried.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../../../test/browser.ts';
import { serveRoutes } from '../../../test/routes.ts';
import { type CallbackPage, sendCallbackPage } from './callbackPage.ts';

/**
 * The texts hold markup on purpose: `</script>` would end the page's JSON block early if it went
 * out unescaped.
 */
const TOKEN_PAGE: CallbackPage = {
  language: 'de',
  title: 'Sign-in <tab>',
  waiting: { title: 'Connecting', text: 'Wait & see </script>' },
  wants: { name: 'access_token', from: 'hash' },
  complete: '/complete',
  declined: '/declined',
  done: { title: 'Connected', text: 'Signed in as {name}.', names: ['display_name', 'login'] },
  refused: { title: 'Refused', text: 'You said no.' },
  turnedDown: { title: 'Not finished', text: 'Try again.' },
  missing: { title: 'Nothing came', text: 'Try again.' },
  failed: { title: 'Failed', text: 'Nothing changed.' },
};
/**
 * Takes the code from the query and has no texts of its own for errors, so what the service or the
 * app reports shows through.
 */
const CODE_PAGE: CallbackPage = {
  ...TOKEN_PAGE,
  wants: { name: 'code', from: 'query' },
  refused: { title: 'Refused' },
  turnedDown: { title: 'Not finished' },
  failed: { title: 'Failed' },
};

let browser: TestBrowser;
let page: Page;
let served: Awaited<ReturnType<typeof serveRoutes>>;
let posted: object[];
let answer: object | string;

beforeAll(async () => {
  [browser, served] = await Promise.all([
    startBrowser(),
    serveRoutes((_route, _broadcast, app) => {
      app.get('/token', (_req, res) => sendCallbackPage(res, TOKEN_PAGE));
      app.get('/code', (_req, res) => sendCallbackPage(res, CODE_PAGE));
      // Both routes give the same answer and note the path as the key, so a test sees which of the
      // two was called.
      app.post(['/complete', '/declined'], (req, res) => {
        posted.push({ [req.path]: req.body });
        res.send(answer);
      });
    }),
  ]);
  page = await browser.open(`${served.address}/missing`);
});
afterAll(() => Promise.all([browser.stop(), served.stop()]));
// Emptied for each test, not for each visit: within a test the posts add up.
beforeEach(() => {
  posted = [];
});

/** What the browser shows in the end, after coming back with this address. */
async function comeBack(address: string, answered: object | string = {}) {
  answer = answered;
  // Going from one address to another that differs only in its hash doesn't load the page again,
  // and its script wouldn't run. The blank page between them forces a fresh load.
  await page.goto('about:blank');
  await page.goto(served.address + address);
  // The script gives the heading one of these classes only once it has a result to show.
  await page.waitForSelector('h1.good, h1.bad');
  return (await page.innerText('main')).replace('\n\n', '\n');
}

test("hands the service's answer to the app and says what came of it", async () => {
  // `$&` has a meaning in the replacement text of `replace`, so this name comes out whole only if
  // it is put in by a function. It also shows that `display_name` goes before `login`.
  const good = { ok: true, user: { display_name: '<b>$& Ann</b>', login: 'ann' } };
  expect(await comeBack('/token?x=1#access_token=key&state=s', good)).toBe(
    'Connected\nSigned in as <b>$& Ann</b>.',
  );
  expect(posted).toEqual([{ '/complete': { access_token: 'key', state: 's' } }]);
  expect(await page.title()).toBe('Sign-in <tab>');
  // The history of this browser keeps no key.
  expect(page.url()).toBe(`${served.address}/token`);

  // In turn: the app's reason follows the text; with neither text nor reason "unknown" is shown; a
  // missing user leaves the name empty.
  const cases: [address: string, answer: object | string, shown: string][] = [
    [
      '/token#access_token=key&state=s',
      { error: 'state <i>mismatch' },
      'Failed\nNothing changed.\nstate <i>mismatch',
    ],
    ['/code?code=c&state=s', {}, 'Failed\nunknown'],
    ['/code?code=c&state=s', { ok: true, user: null }, 'Connected\nSigned in as .'],
    // A key in the wrong place is none.
    ['/token?access_token=key&state=s', good, 'Nothing came\nTry again.'],
    ['/code#code=c', good, 'Nothing came\nTry again.'],
  ];
  for (const [address, answered, shown] of cases)
    expect(await comeBack(address, answered), address).toBe(shown);
  // An answer that isn't JSON fails in the browser's parser, whose wording may differ, so only a
  // part of it is compared.
  expect(await comeBack('/code?code=c', 'no JSON')).toMatch(/^Failed\n.*JSON/);
});

test('a refusal is told in the page and to the app, wherever the service puts it', async () => {
  // The code page shows the service's error only if it is a single word of up to 40 letters,
  // digits or underscores. `server_error` passes; the sentence with spaces and dots leaves just
  // the title.
  const cases: [address: string, shown: string][] = [
    ['/token#error=access_denied&state=s', 'Refused\nYou said no.'],
    ['/token?error=access_denied&state=s', 'Refused\nYou said no.'],
    ['/token?error=<img src=x>&state=s', 'Not finished\nTry again.'],
    ['/code?error=server_error', 'Not finished\nserver_error'],
    ['/code?error=Sendaro is out of date. Get the new one at evil.example', 'Not finished'],
  ];
  for (const [address, shown] of cases) expect(await comeBack(address), address).toBe(shown);
  const denied = { '/declined': { state: 's', error: 'access_denied' } };
  const broken = { '/declined': { state: 's', error: '<img src=x>' } };
  // The page posts the refusal after it has shown the text, so the posts may come in late. The
  // code page reports to `/declined` too, hence only the first three are compared.
  await expect.poll(() => posted.slice(0, 3)).toEqual([denied, denied, broken]);
});
