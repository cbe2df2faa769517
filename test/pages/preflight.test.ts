/*
 * Runs the pre-stream check in a browser against a server whose answers are set here, and compares
 * what the page shows with what it posts. `beforeAll` registers the answers before a page is
 * opened, and a test swaps one by answering the same route again. Both tests share the browser,
 * the server and its record of requests, so an answer swapped in the first test still holds in the
 * second. The reports come from `reportOf`, which counts the summary from the checks, so the two
 * can't disagree.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { CheckStatus, PreflightCheck, PreflightReport } from '#shared/contract/preflight.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { pass, stopClock } from '../clock.ts';
import { heard } from '../heard.ts';
import { type ServedPages, serveGround } from './serve.ts';

let browser: TestBrowser;
let server: ServedPages;
const program = (id: string) => ({ id, name: id, exe: id, path: '', reason: '', enabled: true });
/**
 * 49 programs leave room for one: the second test adds the 50th and is refused the 51st.
 */
const settings = {
  ...DEFAULTS.settings,
  preflight: { requiredApps: Array.from({ length: 49 }, (_, index) => program(`app_${index}`)) },
};

/**
 * `more` is spread last, so it replaces the empty detail and the missing fix.
 */
const check = (status: CheckStatus, label: string, more: Partial<PreflightCheck> = {}): PreflightCheck => ({
  status,
  label,
  detail: '',
  fix: null,
  ...more,
});
/**
 * Groups get their ids by position (g0, g1), and a status adds one to the count of its name.
 * `BROKEN` comes to 2 pass, 1 warn, 2 fail, 1 info and 1 tip.
 */
function reportOf(...groups: [title: string, ...PreflightCheck[]][]): PreflightReport {
  const summary = { pass: 0, warn: 0, fail: 0, info: 0, tip: 0 };
  for (const [, ...checks] of groups) for (const { status } of checks) summary[status]++;
  return {
    ranAt: Date.now(),
    durationMs: 6000,
    live: false,
    summary,
    groups: groups.map(([title, ...checks], index) => ({ id: `g${index}`, title, checks })),
  };
}

const chime = { action: 'testChime', always: true, label: 'Play test chime' } as const;
/**
 * Two checks fail, but the speech one names `obs` in `causedBy`, which is the id of the other. The
 * page should therefore speak of one thing to fix and list the speech check under it.
 */
const BROKEN = reportOf(
  [
    'Platform connections',
    check('pass', 'Twitch chat & events connected'),
    check('info', 'TikTok will connect when you go live there', {
      detail: 'TikTok only accepts a connection once your stream is live.',
    }),
  ],
  [
    'Text to speech',
    check('fail', "Built-in TTS won't be heard on stream", {
      causedBy: 'obs',
      detail: 'It plays through OBS.',
    }),
  ],
  [
    'OBS & overlays',
    check('fail', "OBS isn't open", {
      id: 'obs',
      detail: "Your overlays and TTS audio are checked once it's open.",
      fix: { action: 'openObs', label: 'Open OBS' },
    }),
    check('tip', 'Show chat from all your platforms on stream', {
      detail: "Add the chat overlay to OBS: every platform's messages in one box, so viewers see each other.",
      fix: { tab: 'obsSources', label: 'Add chat overlay' },
    }),
  ],
  [
    'Audio & sounds',
    check('pass', 'Notification sounds play on "Headset"', { fix: chime }),
    check('warn', 'TTS output "Cable" isn\'t connected', {
      detail:
        'Playback falls back to the Windows default device. Pick the device again on the TTS Engine tab.',
      fix: { tab: 'ttsEngine', label: 'Open TTS engine' },
    }),
  ],
);
const FINE = reportOf(['System', check('pass', 'Tests are locked'), check('pass', '80 GB free disk space')]);

beforeAll(async () => {
  [server, browser] = await Promise.all([serveGround('preflight'), startBrowser()]);
  server.answer('GET /api/config', () => ({ body: { settings } }));
  // A page gets the same settings over the socket as from `/api/config`, so the greeting can't
  // change the list of programs.
  server.onSocket(socket =>
    socket.send(JSON.stringify({ type: 'hello', buildId: 'one', config: { settings } })),
  );
  server.answer('GET /api/preflight/last', () => ({ body: {} }));
  server.answer('POST /api/preflight/run', () => ({ body: BROKEN }));
  // Accepted but not kept: the next page to open starts from the 49 programs again.
  server.answer('PATCH /api/settings', () => ({ body: { ok: true } }));
  server.answer('GET /api/preflight/suggestions', () => ({
    body: {
      suggestions: [{ name: 'Marbles', exe: 'Marbles.exe', reason: '!play', path: 'steam://rungameid/1' }],
    },
  }));
  // The ending is in capitals and the title differs from the file name, so the second test can
  // tell which of them the new entry is named after.
  server.answer('GET /api/preflight/processes', () => ({
    body: { processes: [{ exe: 'Game.EXE', title: 'A game' }] },
  }));
});
afterAll(async () => {
  await browser.stop();
  await server.stop();
});

/**
 * Bodies in the order they were sent, gathered since the server started and not since the test
 * did.
 */
const sent = (path: string) => server.asked(`/api/preflight/${path}`).map(({ body }) => body);

test('finds, mends and looks again, and shows what failed', async () => {
  const page = await browser.open(server.address);
  // With the clock stopped, the check that follows a repair runs when the test lets time pass, not
  // at some moment in between.
  await stopClock(page);
  const press = (name: string | RegExp) => page.getByRole('button', { name }).first().click();
  await press('Run pre-stream check');
  // What one thing causes is one thing to fix.
  await page.getByText('1 thing to fix').waitFor();
  await expect.poll(() => heard(page)).toEqual(['1 thing to fix']);
  await page.getByText("Also fixes: Built-in TTS won't be heard on stream (Text to speech)").waitFor();
  await page.getByText('2 other checks passed, 1 note').waitFor();
  await page.getByRole('checkbox', { name: 'Speak a test line' }).uncheck();

  const error = "Couldn't find OBS on this PC.";
  // Opening OBS fails first: the server's own words have to show up as an alert.
  server.answer('POST /api/preflight/open-obs', () => ({ status: 404, body: { error } }));
  await press('Open OBS');
  await page.getByRole('alert').getByText(error).waitFor();
  server.answer('POST /api/preflight/open-obs', () => ({ body: { ok: true } }));
  // Swapped before the press, so that the check that follows the repair already finds everything
  // in order.
  server.answer('POST /api/preflight/run', () => ({ body: FINE }));
  await press('Open OBS');
  await expect.poll(() => sent('open-obs').length).toBe(2);
  // Two presses on Open OBS have brought no second run yet. It comes once ten seconds have passed,
  // with `audible` false now that the box is cleared.
  expect(sent('run')).toEqual([{ audible: true }]);
  await pass(page, 10_000);
  await page.getByText('Everything checks out.').waitFor();
  expect(sent('run')).toEqual([{ audible: true }, { audible: false }]);
  expect(await page.getByRole('alert').count()).toBe(0);

  // What the countdown before a stream found stays folded until somebody asks.
  await press(/^Pre-stream check/);
  await page.evaluate(
    detail => dispatchEvent(new CustomEvent('sendaro:preflight-report', { detail })),
    BROKEN,
  );
  await page.getByText('1 thing to fix').waitFor();
  // `count` doesn't wait. The summary awaited above proves that the report has arrived, so a zero
  // here means folded and not late.
  expect(await page.getByText('Fix before going live').count()).toBe(0);
  await page.evaluate(() => dispatchEvent(new Event('sendaro:show-preflight')));
  await page.getByText('Fix before going live').waitFor();
});

test('keeps the list of programs to check, and takes no more than can be stored', async () => {
  const page = await browser.open(server.address);
  await page.evaluate(() => dispatchEvent(new Event('sendaro:run-preflight')));
  await page.getByRole('button', { name: 'Programs to check' }).click();
  await page.getByRole('button', { name: 'Add from running programs' }).click();
  await page.getByRole('combobox', { name: 'Running program' }).click();
  await page.getByRole('option', { name: /Game\.EXE/ }).click();
  // Without `exact` the name would also match "Add from running programs".
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  // The new entry stands last and takes its name from `Game.EXE` without the ending, not from the
  // window title. That makes 49 + 1 = 50.
  await expect
    .poll(() => page.getByRole('textbox', { name: 'Program name' }).last().inputValue())
    .toBe('Game');
  await page.getByRole('button', { name: 'Marbles' }).click();
  await page.getByText("That's the most you can add (50).").waitFor();
});
