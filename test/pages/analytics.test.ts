/*
 * Clicks through the analytics pages in a browser, against a running app whose history of twelve
 * streams is written before it starts. Most tests share one page and run in order, so each begins
 * on the tab and in the state that the one before has left. Where the history cannot give a case,
 * page.route changes single answers, and such routes have to be taken back before they reach a
 * later test. The last test needs a stream that begins and ends, and therefore has a server and a
 * page of its own.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { createTally } from '../../desktop/features/analytics/streams/streamCounts.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { drawn } from '../clock.ts';
import { writePastStreams } from '../pastStreams.ts';
import { type RunningServer, startServer } from '../server.ts';
import { newUserData } from '../store.ts';
import { openTab } from './openTab.ts';
import { servePages } from './serve.ts';

const home = newUserData();
let app: RunningServer;
let browser: TestBrowser;
let page: Page;

beforeAll(async () => {
  // Written before the app starts, so that it finds these streams in its data from the beginning.
  // Several tests count on there being twelve.
  await writePastStreams(home.userData, { streams: 12, chats: 80 });
  [app, browser] = await Promise.all([startServer({ home, withPages: true }), startBrowser()]);
  page = await browser.open(app.address);
});
afterAll(async () => {
  // The order matters: the page goes before the app it talks to, and the folder is removed last,
  // when the app no longer uses it.
  await browser.stop();
  await app.end();
  home.remove();
});

const main = () => page.getByRole('main');
/**
 * Asks the app for the stored note and not the page, so a test can tell that a text was saved and
 * not merely shown.
 */
const noteOf = async (platform: string, viewer: string) => {
  const path = `/api/viewer-notes/${platform}/${viewer}`;
  return (await app.request('GET /api/viewer-notes/:platform/:identifier', {}, path)).note;
};

test('a slow answer about 90 days never stands under "7 days"', async () => {
  // Does nothing until the promise below puts its resolve here, which happens at once, before any
  // request can be held.
  let release = () => {};
  const held = new Promise<void>(resolve => {
    release = resolve;
  });
  // Tells the requests apart by their span in milliseconds: 90 days are more than 80, 7 are not.
  // Just the long one is held back.
  const isLong = (address: URL) =>
    address.pathname === '/api/metrics/overview' &&
    Number(address.searchParams.get('to')) - Number(address.searchParams.get('from')) > 80 * 86_400_000;
  await page.route(isLong, async route => {
    await held;
    await route.continue();
  });
  await openTab(page, 'analytics');
  await main().getByText('Sendaro has known your streams since').waitFor();
  await page.getByRole('radio', { name: '90 days' }).click();
  await page.getByRole('radio', { name: '7 days' }).click();
  await main()
    .getByText(/the 7 days before/)
    .first()
    .waitFor();
  // What the page says about 7 days, noted while the answer about 90 days is still under way.
  const said = await main().innerText();
  // Listens before the answer is let go, so it cannot slip by. The test then waits until it has
  // arrived and the page has drawn, because comparing sooner would pass without proving anything.
  const late = page.waitForResponse(response => isLong(new URL(response.url())));
  release();
  await (await late).finished();
  await drawn(page);
  expect(await main().innerText()).toBe(said);
  await page.unroute(isLong);
});

test('a notice leads to its stream, whatever page is open', async () => {
  const row = { id: 1, type: 'broadcast_summary', category: 'analytics', kind: 'stats', body: '' };
  const times = { createdAt: Date.now(), lastAt: Date.now(), readAt: 0, dismissedAt: 0, repeatCount: 0 };
  // Streams are listed from the newest, so number 7 of 12 stands at place 12 - 7 + 1 = 6, and the
  // page says "6 of 12".
  const link = { tab: 'analytics', subtab: 'sessions', sessionId: 7 };
  const notifications = [{ ...row, ...times, title: 'New broadcast analytics ready', link }];
  await page.route('**/api/notifications?*', route =>
    route.fulfill({ json: { ok: true, unreadCount: 1, unreadByCategory: { analytics: 1 }, notifications } }),
  );
  // Once from a page that has nothing to do with analytics, and once from the list of streams
  // itself, where the tab is already the right one.
  for (const tab of ['wheel', 'analyticsStreams']) {
    await openTab(page, tab);
    await page.getByRole('button', { name: /^Notifications/ }).click();
    await page.getByText('New broadcast analytics ready').click();
    await main().getByText('6 of 12').waitFor();
    await main().getByRole('button', { name: 'All streams' }).click();
    await main().getByText('12 streams').waitFor();
  }
});

test('whoever has opened a stream has read what the bell tells of it', async () => {
  const about = { type: 'broadcast_summary', category: 'analytics', kind: 'stats', title: '', body: '' };
  // Two notices with ids 50 and 60 for the streams 5 and 6, so that reading one can be told from
  // reading both.
  const notifications = [5, 6].map(sessionId => ({
    id: sessionId * 10,
    ...about,
    createdAt: 1,
    lastAt: 1,
    readAt: 0,
    dismissedAt: 0,
    link: { tab: 'analytics', subtab: 'sessions', sessionId },
  }));
  const answer = { ok: true, unreadCount: 2, unreadByCategory: { analytics: 2 }, notifications };
  await page.route('**/api/notifications?*', route => route.fulfill({ json: answer }));
  await openTab(page, 'analyticsStreams');
  const read: string[] = [];
  await page.route('**/api/notifications/*/read', route => {
    read.push(new URL(route.request().url()).pathname);
    return route.fulfill({ json: { ok: true } });
  });
  // The newest comes first.
  await main().locator('.stream-card').nth(6).getByRole('button').first().click();
  // Stream 12 has index 0, so the card at index 6 is stream 6 with notice 60. The notice of stream
  // 5 must stay unread, which the comparison of the whole list makes sure of.
  await expect.poll(() => read).toEqual(['/api/notifications/60/read']);
  await page.unroute('**/api/notifications/*/read');
  // Without a handler given, this takes away every route for the pattern, also the one from the
  // test before.
  await page.unroute('**/api/notifications?*');
  // Back to the list, where the next test starts by clicking a stream's title.
  await main().getByRole('button', { name: 'All streams' }).click();
});

test('a name opens its viewer, and a note is kept whatever is clicked next', async () => {
  await main().getByRole('button', { name: 'Cosy building and your questions' }).first().click();
  await main().getByRole('radio', { name: 'People' }).click();
  const people = main().locator('section', { hasText: 'Everyone who chatted' }).last();
  const name = await people.locator('.stats-viewer').first().innerText();
  await people.locator('.stats-viewer').first().click();
  await main().getByRole('heading', { name }).waitFor();
  await main()
    .getByText(/^100 of 1\d\d$/)
    .waitFor();
  await main()
    .getByRole('button', { name: /^Load \d+ more$/ })
    .click();
  // The \1 asks for the same number on both sides, such as "134 of 134", so this waits until
  // everybody is loaded.
  await main()
    .getByText(/^(1\d\d) of \1$/)
    .waitFor();

  const box = main().getByLabel('Your note on this viewer');
  await box.fill('Asked about the ice temple');
  // Clicks on another viewer right after typing, without waiting for a save. The text must still
  // reach the app, under the viewer it was written for.
  await main().locator('.viewer-list button').nth(3).click();
  // The page shows a name, but notes are stored by platform and user id, so these are looked up in
  // the app.
  const found = await app.request('GET /api/metrics/users/search', {}, `/api/metrics/users/search?q=${name}`);
  const { platform, userId } = found.rows[0]!;
  await expect.poll(() => noteOf(platform, userId)).toBe('Asked about the ice temple');

  // Refused: the text waits for its viewer.
  const notes = '**/api/viewer-notes/**';
  // Refuses saving alone. Reading goes through, so the other viewers can still be opened.
  await page.route(notes, route =>
    route.request().method() === 'POST'
      ? route.fulfill({ status: 400, json: { error: 'the disk is full' } })
      : route.continue(),
  );
  // The viewer who is open now, at index 3 of the list. The message has to name this one, although
  // another is open by the time it appears.
  const other = await main().locator('.viewer-card h2').innerText();
  // The box can be typed in again once the viewer's own note has been loaded.
  await expect.poll(() => box.isEnabled()).toBe(true);
  await box.fill('Likes horror games');
  await main().locator('.viewer-list button').nth(5).click();
  await page.getByText(`Your note on ${other} wasn't saved: the disk is full`).waitFor();
  // Back to the first of the two: the refused text is in the box again, together with the reason.
  await main().locator('.viewer-list button').nth(3).click();
  await expect.poll(() => box.inputValue()).toBe('Likes horror games');
  await main().getByText('Not saved: the disk is full').waitFor();
  await page.unroute(notes);
});

test('what failed to load says so, and comes when it is asked for again', async () => {
  const all = /\/api\/(stream-analytics|metrics|platform-analytics)\//;
  await page.route(all, route => route.fulfill({ status: 500, json: { error: 'the disk is full' } }));
  // Drops what the page has loaded so far, so that each tab has to ask again and fails.
  await page.reload();
  for (const tab of ['analytics', 'analyticsStreams', 'analyticsGrowth', 'analyticsViewers']) {
    await openTab(page, tab);
    await main().getByText("Couldn't load: the disk is full").first().waitFor();
    // A failure must not look like an empty history, so none of the sentences for "there is
    // nothing" may stand beside the error.
    expect(
      await main()
        .getByText(/^(No |Nobody|Nothing)|first stream/)
        .allInnerTexts(),
    ).toEqual([]);
  }
  await page.unroute(all);
  await openTab(page, 'analyticsStreams');
  await main().getByRole('button', { name: 'Try again' }).click();
  await main().getByText('12 streams').waitFor();
});

test('of a stream that only Twitch has seen, nothing is said that nobody counted', async () => {
  const createdAt = new Date(Date.now() - 400 * 86_400_000).toISOString();
  // A saved video without a stream of the app's own: its length and views are known, but no chat
  // was counted. "Nobody chatted" would then be a claim without a source.
  const video = { id: '7', title: 'Long ago', createdAt, durationSec: 7200, viewCount: 44, url: null };
  const unread = { ok: true, connected: false };
  const twitch = { ...unread, platform: 'twitch', savedVods: [{ ...video, gone: true, thumbnailUrl: null }] };
  const json = { ok: true, twitch, youtube: unread, kick: unread, oldestFetchedAt: 0 };
  await page.route('**/api/platform-analytics/all*', route => route.fulfill({ json }));
  // Goes to another tab and comes back, so that the streams page opens anew with the answer set
  // above.
  await openTab(page, 'wheel');
  await openTab(page, 'analyticsStreams');
  await main().getByRole('button', { name: 'Long ago' }).click();
  await main()
    .getByText(/no chat or alerts from that time/)
    .waitFor();
  expect(await main().innerText()).not.toMatch(/usual|Nobody/);
  await page.unroute('**/api/platform-analytics/all*');
});

test('on a phone, figures stay in their tiles, also beside Asian letters', async () => {
  // Opened blank, so that the answer about the language is in place before the app's page first
  // asks for it.
  const phone = await browser.open('about:blank', { viewport: { width: 390, height: 800 } });
  await phone.route('**/api/language', route => route.fulfill({ json: { app: 'ja', overlay: 'ja' } }));
  await phone.goto(app.address);
  await openTab(phone, 'analytics');
  const values = phone.locator('.stats-tile-value');
  await values.nth(8).waitFor();
  // A text that is wider than its tile has a scrollWidth above its clientWidth. The texts are
  // returned, so a failure names the figures that did not fit.
  const tooLong = await values.evaluateAll(all =>
    all.filter(one => one.scrollWidth > one.clientWidth).map(one => one.textContent),
  );
  expect(tooLong).toEqual([]);
  await phone.close();
});

test('the page knows by itself when a stream begins, and when it is over', async () => {
  const server = await servePages();
  const hour = 3_600_000;
  const stream = { id: 9, title: 'Ice temple', chats: 40, startedAt: Date.now() - hour, endedAt: 0 };
  // Read at each request, not copied. Giving it a new value changes nothing on the page until the
  // page asks again, which it does when tell reports a change.
  let sessions: object[] = [];
  server.answer('GET /api/config', () => ({
    body: { app: { version: '1.0.0', packaged: true, sandbox: false }, settings: DEFAULTS.settings },
  }));
  server.answer('GET /api/stream-analytics/sessions', () => ({ body: { ok: true, sessions } }));
  const newcomers = ['Ann', 'Bob', 'Cid', 'Dan', 'Eve', 'Fay'].map(user => ({
    platform: 'twitch',
    user,
    firstAt: 1,
  }));
  // Keeps to the limit that is asked for while the total stays 6. Fay, the last, can appear only
  // after the page has asked for more names.
  server.answer('GET /api/stream-analytics/chat-breakdown', ({ query }) => ({
    body: {
      firstTimersByPlatform: { twitch: newcomers.length },
      firstTimers: newcomers.slice(0, Number(query.get('limit'))),
    },
  }));
  const offline = { ok: true, connected: false };
  server.answer('GET /api/platform-analytics/all', () => ({
    body: { twitch: offline, youtube: offline, kick: offline, oldestFetchedAt: 0 },
  }));
  // Sends the state of the stream as the app would push it. Set sessions first, or the page may
  // fetch the old list in response.
  const tell = (live: boolean) => {
    const twitch = { live, viewerCount: live ? 37 : 0, startedAt: stream.startedAt, source: 'stream' };
    const session = { active: live, startedAt: stream.startedAt };
    server.send({
      type: 'liveState',
      liveState: { platforms: { twitch }, session, stream: {}, viewers: {} },
    });
  };

  // Waits for the socket from before the page opens. A state sent without a connection would reach
  // nobody.
  const connected = server.nextSocket();
  const fresh = await browser.open(server.address);
  await connected;
  const shown = fresh.getByRole('main');
  await openTab(fresh, 'analytics');
  await shown.getByText('This page fills in after your first stream').waitFor();
  // The empty tally supplies the counts that a session needs, and the fields of stream are spread
  // over it, which gives the 40 chats. It began an hour ago, hence "Live for 1h".
  sessions = [{ ...createTally().result(), ...stream, isLive: true }];
  tell(true);
  await shown.getByText('Live for 1h').waitFor();
  await shown.locator('strong', { hasText: '37' }).waitFor();
  // It belongs to the range from its first minute on.
  await shown.getByText('1 stream and 40 chats.').waitFor();
  await shown.getByRole('button', { name: 'See all 6' }).click();
  await shown.getByRole('button', { name: 'Fay' }).waitFor();
  // Here endedAt comes after stream in the spread and so wins over its 0, and isLive is left out.
  sessions = [{ ...createTally().result(), ...stream, endedAt: Date.now() }];
  tell(false);
  await shown.getByRole('heading', { name: 'Last stream' }).waitFor();
  expect(await shown.getByText('Live for').count()).toBe(0);
  await server.stop();
});
