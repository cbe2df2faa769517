/*
 * Drives the main window in a real browser and checks what a user sees, hears and can reach by
 * keyboard. One browser serves all the tests, while each test gets a fresh server whose HTTP
 * answers and socket messages the test writes itself; the last test talks to a started app
 * instead. A test sets its answers first, then opens a page, waits for something visible, and only
 * then acts or counts. Where timing matters, the page starts blank, so that a fake clock, a route
 * or a socket listener is in place before the page's own scripts run. The larger tests walk
 * through the rows that the search can offer and measure each page at several widths.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import type { NotificationEntry } from '#shared/contract/notifications.ts';
import { resolve as noticeSettings } from '#shared/notifyKinds.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { LANGUAGES, partOf, readTranslations } from '../../scripts/texts/translations.ts';
import { NAV_ITEMS, tabsOf } from '../../src/components/nav/pages.ts';
import { NEWS } from '../../src/components/updates/whatsNew.ts';
import { englishOf } from '../../src/i18n/core.ts';
import { startApp } from '../app.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { pass } from '../clock.ts';
import { heard } from '../heard.ts';
import { startServer } from '../server.ts';
import { openTab } from './openTab.ts';
import { type ServedPages, servePages } from './serve.ts';

/**
 * Shared by the whole run, as starting it is the slow part; the server below is replaced before
 * each test, so no answer or recorded request leaks into the next one.
 */
let browser: TestBrowser;
let server: ServedPages;

beforeAll(async () => {
  browser = await startBrowser();
});
afterAll(() => browser.stop());

/**
 * Nothing to install and no stream. Tests spread this and change single fields, so the object
 * itself has to stay untouched.
 */
const UPDATES = {
  app: { status: 'off', version: '', percent: 0 },
  scripts: [],
  changelog: '',
  live: false,
  endsStream: false,
  rules: { paused: [], waiting: [] },
};

// The least that a window asks for when it opens. A test that needs other data answers the same
// route again before it opens its page, and that later answer is the one that counts.
beforeEach(async () => {
  server = await servePages();
  const app = { version: '1.0.0', packaged: true, sandbox: false };
  server.answer('GET /api/config', () => ({ body: { app, settings: DEFAULTS.settings } }));
  server.answer('PATCH /api/settings', () => ({ body: { ok: true } }));
  server.answer('GET /api/updates', () => ({ body: { ok: true, updates: UPDATES } }));
  server.answer('GET /api/notifications', () => ({
    body: { ok: true, unreadCount: 0, unreadByCategory: {}, notifications: [] },
  }));
});
afterEach(() => server.stop());

/** The tests have languages of their own; the built app shows that page once it has one. */
const ROWS = NAV_ITEMS.flatMap(tabsOf)
  .filter(({ key }) => key !== 'language')
  .flatMap(({ key, sections = [], settings = [] }) =>
    [...sections, ...settings].map(label => ({ tab: key, label: englishOf(label) })),
  );

/** A window that hears all that the app sends from then on. */
async function openWindow(options?: Parameters<TestBrowser['open']>[1]) {
  // Asked for before the page opens: the window may connect while it still loads, and a wait that
  // began afterwards could miss that connection.
  const connected = server.nextSocket();
  const page = await browser.open(server.address, options);
  // Without this wait, a message sent right after opening could go out before the window listens.
  await connected;
  return page;
}

/**
 * Opens the tab and waits until the label stands there word for word. One match or several will
 * do, since a label may also occur elsewhere on its page.
 */
async function openRow(page: Page, { tab, label }: (typeof ROWS)[number]) {
  await openTab(page, tab);
  const found = page.locator('main').getByText(label, { exact: true });
  // As the search does it, also in folded cards.
  const look = () => page.evaluate(() => void window.dispatchEvent(new CustomEvent('sendaro:look-inside')));
  // The event goes out again on every try, because a card that is drawn after the first one would
  // not have heard it.
  await expect
    .poll(() => look().then(() => found.count()), { message: `${label} on ${tab}` })
    .toBeGreaterThan(0);
}

/** What isn't ready for everyone has its pages in a source run only. */
const SOURCE_RUN = { version: '1.0.0', packaged: false, sandbox: false };
/** A simulcast from this PC, whose pages show all that they have. */
const SENDS = {
  ...DEFAULTS.settings,
  relay: { ...DEFAULTS.settings.relay, where: 'pc' as const, protection: true },
};
/**
 * Takes the relay status from a real server that is set to send from this PC, then ends that
 * server and replays the one answer. So the pages get the true shape of the data without a copy of
 * it here. Call it before the page opens.
 */
async function answerAsRelay() {
  const app = await startServer();
  await app.request('POST /api/settings', { relay: { where: 'pc' } });
  const status = await app.request('GET /api/relay/status');
  await app.end();
  server.answer('GET /api/relay/status', () => ({ body: status }));
}

/** Folded cards hold choices too. */
const unfoldAll = (page: Page) =>
  page.evaluate(async () => {
    // The list is fixed when it is read, so clicking while going through it skips nobody. A folded
    // card that only appears inside an opened one is left for the next call.
    for (const one of document.querySelectorAll<HTMLElement>('.sd-collapse-title[aria-expanded="false"]'))
      one.click();
    // Waits for the next frame, so that whoever measures afterwards sees the cards opened.
    await new Promise(requestAnimationFrame);
  });

/**
 * A plain string matches a part of the name in any case, so "Notifications" also finds
 * "Notifications, 150 unread". A pattern can tie it to the start.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

test('whoever is led to a box that lacks something types on there', async () => {
  const page = await browser.open(server.address);
  await page.getByRole('main').getByRole('heading').first().waitFor();
  // The same event that the app's own links use, sent by hand: it names the tab, the section and
  // the box in it.
  await page.evaluate(() => {
    const detail = { tab: 'triggers', section: 'OBS', box: 'Password' };
    window.dispatchEvent(new CustomEvent('sendaro:open-tab', { detail }));
  });
  // Polled, because the tab has to be drawn before its box can take the focus. Only the type of
  // the focused element is read, and null where it has none.
  await expect.poll(() => page.evaluate(() => document.activeElement?.getAttribute('type'))).toBe('password');
  await expect.poll(() => heard(page)).toContain('Library');
  await page.close();
});

test('a search opens the page of a setting and points at it, and is offered again', async () => {
  // Blank first, as the clock has to be replaced before the scripts of the page set their first
  // timers.
  const page = await browser.open('about:blank');
  await page.clock.install();
  await page.goto(server.address);
  await page.getByRole('main').getByRole('heading').first().waitFor();
  const search = page.getByRole('dialog', { name: 'Search' });

  // A menu makes way, wherever the focus is.
  await button(page, 'Notifications').click();
  await page.getByRole('dialog', { name: 'Notifications' }).waitFor();
  // Pressed while the notifications are open and hold the focus. The words typed next must land in
  // the search without a click.
  await page.keyboard.press('Control+k');
  await page.keyboard.type('keep logs');
  await search.getByRole('option', { name: 'Keep logs for' }).waitFor();
  // It points for two seconds only: they pass when the test says so.
  await page.clock.pauseAt(Date.now() + 60_000);
  await page.keyboard.press('Enter');
  const found = page.locator('[data-found]', { hasText: 'Keep logs for' });
  // Each try moves the stopped clock on by 100 ms, enough for the page to draw its next step and
  // well below the two seconds after which the mark goes.
  await expect.poll(() => pass(page, 100).then(() => found.count())).toBe(1);
  await page.getByRole('heading', { level: 1, name: 'About' }).waitFor();
  // The next key reaches the setting, and not the first button of the window.
  expect(await page.evaluate(() => document.activeElement?.textContent)).toBe('Keep logs for');
  // The search needs running time to finish closing, so the count of dialogs can only reach zero
  // from here on.
  await page.clock.resume();
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0);

  await page.keyboard.press('Control+k');
  await search.getByRole('group', { name: 'Recent' }).getByText('Keep logs for').waitFor();
  // Opened again while it still closes.
  await page.keyboard.type('old');
  // The first pause put the page's clock about 60 seconds ahead of the real one, and it ran on
  // from there. Another 60 seconds would now lie in its past, and a clock can't be paused there;
  // 120 leaves a minute to spare.
  await page.clock.pauseAt(Date.now() + 120_000);
  // With time stopped, Escape only begins the closing, so the next shortcut meets a search that is
  // still on its way out.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Control+k');
  await page.keyboard.type('new');
  // Exactly "new": had the old text stayed in the box, this would read "oldnew".
  await expect.poll(() => search.getByRole('combobox').inputValue()).toBe('new');
  await page.clock.resume();
  // As a Russian keyboard has it.
  await page.evaluate(() => {
    // The letter differs but the place of the key is the same, so the shortcut has to go by the
    // code. The search is open at this point, and the same shortcut closes it.
    const press = { key: 'л', code: 'KeyK', ctrlKey: true, bubbles: true };
    document.body.dispatchEvent(new KeyboardEvent('keydown', press));
  });
  await search.waitFor({ state: 'detached' });
});

test('the search unfolds the card that it leads to', async () => {
  const page = await openWindow();
  await page.getByRole('main').getByRole('heading').first().waitFor();
  await page.keyboard.press('Control+k');
  await page.keyboard.type('alerts pile up');
  await page.getByRole('option', { name: 'When alerts pile up' }).waitFor();
  await page.keyboard.press('Enter');
  // A folded card doesn't show its choices, so seeing this radio button proves that the card was
  // opened on the way.
  await page.getByRole('radio', { name: 'Wait their turn' }).waitFor();
});

test('a button above the page is found, and a line of a long list that the pre-stream check names', async () => {
  const page = await openWindow();
  await page.getByRole('main').getByRole('heading').first().waitFor();
  // Reads the whole text of the focused element, so a match also tells that the focus sits on the
  // row itself and not on a box around it.
  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  await page.keyboard.press('Control+k');
  await page.keyboard.type('tests locked');
  await page.getByRole('option', { name: 'Tests locked' }).waitFor();
  await page.keyboard.press('Enter');
  // Both names belong to the same button, which changes its words when the tests are unlocked.
  await expect.poll(focused).toMatch(/^Test(s locked| mode)$/);
  await page.evaluate(() => {
    const detail = { tab: 'obsSources', section: 'TTS audio' };
    dispatchEvent(new CustomEvent('sendaro:open-tab', { detail }));
  });
  // Its advice stands beside it, out of sight.
  await expect.poll(focused).toBe('TTS audio');
});

test('the keyboard selects the open page alone, and goes on typing in a new row', async () => {
  const page = await browser.open(server.address);
  await openTab(page, 'wheel');
  // Turned into text inside the page, since a selection object can't be handed over to the test as
  // it is.
  const selected = () => page.evaluate(() => String(getSelection()));
  await page.getByRole('heading', { name: 'Spin wheel' }).waitFor();
  await page.keyboard.press('Control+a');
  expect(await selected()).toContain('Spin wheel');
  expect(await selected()).not.toContain('Chat Overlay');
  await openTab(page, 'polls');
  await page.getByPlaceholder('Question').first().waitFor();
  // The selection of the page before must not live on: it would belong to text that is no longer
  // there.
  expect(await selected()).toBe('');

  // The question starts with two options, so the new one is the third. Nothing is clicked before
  // typing, which shows that the new row took the focus by itself.
  await page.getByRole('main').getByRole('button', { name: 'Option' }).first().click();
  await page.keyboard.type('Maybe');
  expect(await page.getByPlaceholder('Option 3').inputValue()).toBe('Maybe');
});

test('a double click presses nothing that has come into its place, and closes nothing that it has opened', async () => {
  const page = await browser.open(server.address, { viewport: { width: 1093, height: 580 } });
  await button(page, 'Continue').dblclick();
  // Its tile came to where "Continue" was.
  await button(page, /^Kick/).dblclick();
  const name = page.getByPlaceholder('yourchannel');
  await name.waitFor();
  // The second half of the double click would have taken the focus from the box, had it pressed
  // anything else.
  expect(await name.evaluate(box => box === document.activeElement)).toBe(true);
  // Taking the focus may scroll a box into view; in this low window the page has to stay at its
  // top.
  expect(await page.getByRole('main').evaluate(({ scrollTop }) => scrollTop)).toBe(0);

  for (const name of [/^Platforms/, /^Notifications/]) {
    const opener = page.getByRole('banner').getByRole('button', { name });
    await opener.dblclick();
    // If both clicks counted, the second would shut what the first had opened, and this would read
    // "false".
    expect(await opener.getAttribute('aria-expanded')).toBe('true');
    // Before it is there, nobody hears the key.
    await page.getByRole('dialog', { name }).waitFor();
    await page.keyboard.press('Escape');
  }
});

test('every heading and setting that the search offers stands on its page', async () => {
  // Needed before the page opens, as some rows stand on relay pages that show them only with a
  // status to go by.
  await answerAsRelay();
  server.answer('GET /api/config', () => ({ body: { app: SOURCE_RUN, settings: SENDS } }));
  const page = await browser.open(server.address);
  await page.getByRole('heading', { level: 1 }).waitFor();
  // One after the other in the same window, so every page is also reached from the one before it
  // and not just from a fresh start.
  for (const row of ROWS) await openRow(page, row);
});

test('a carousel profile of an older version, which lacks most settings, can be edited', async () => {
  // Only an id, a name and one tip. Whatever else the editor shows for this profile has to come
  // from the defaults.
  const carrouselProfiles = [{ id: 'old', label: 'Evenings', carrouselOverlay: { tips: ['Hi'] } }];
  const settings = { ...DEFAULTS.settings, carrouselProfiles };
  server.answer('GET /api/config', () => ({ body: { settings } }));
  const page = await browser.open(server.address);
  await openTab(page, 'carrouselContent');
  await page.getByRole('button', { name: 'Editing: Default' }).click();
  await page.locator('.profile-entry').getByRole('button', { name: 'Evenings' }).first().click();
  // Its condition is a field that came later.
  await expect.poll(() => page.getByRole('main').getByText('Always', { exact: true }).count()).toBe(1);
});

test('the smallest window shows every text whole, and the controls beside the longest that a streamer types', async () => {
  // Sixty wide letters without a gap, so there is no place where the line could break.
  const long = 'w'.repeat(60);
  const settings = {
    ...SENDS,
    keywords: [long],
    mutedUsers: [long],
    redeemHiddenTitles: [long],
    chatProfiles: [{ id: 'profile-2', name: long, overrides: {} }],
    censor: {
      ...DEFAULTS.settings.censor,
      activePresetId: 'own',
      presets: [{ id: 'own', name: long, builtin: false, rules: [{ from: long, to: long }] }],
    },
  };
  await answerAsRelay();
  server.answer('GET /api/config', () => ({ body: { app: SOURCE_RUN, settings } }));
  const page = await browser.open(server.address, {
    viewport: { width: 1000, height: 650 },
    // Labels that are measured have their size at once all the same.
    reducedMotion: 'reduce',
  });
  await page.getByRole('heading', { level: 1 }).waitFor();
  // A map keeps one value for each key, and the last one wins: rows a1, a2 and b1 become a with
  // a2, and b with b1. So each tab is opened once, and the wait is for the last row of it.
  for (const [tab, row] of new Map(ROWS.map(one => [one.tab, one]))) {
    await openRow(page, row);
    // The preview comes last of all, and stays for the pages that follow.
    if (tab === 'appearance') await page.locator('.preview-caption').waitFor();
    // Texts that their own box cuts off. Only elements that hold text directly count, and only
    // those that don't let it flow out. Sizes are rounded to whole pixels, so one pixel more is
    // let pass: in a box 100 wide, a text of 101 is fine and one of 102 is reported.
    const cut = () =>
      page.evaluate(
        typed =>
          [...document.querySelectorAll<HTMLElement>('.app-frame *')]
            // The sample chat and the small pictures of it are cut as they are on stream.
            .filter(one => !one.closest('.stage-chat, .sd-picture'))
            .filter(one => [...one.childNodes].some(node => node.nodeType === Node.TEXT_NODE))
            .filter(one => getComputedStyle(one).overflow !== 'visible')
            .filter(one => one.scrollWidth > one.clientWidth + 1 || one.scrollHeight > one.clientHeight + 1)
            .map(one => one.textContent)
            // A long name may end in "…".
            .filter(text => !text.includes(typed)),
        long,
      );
    await expect.poll(cut, { message: tab }).toEqual([]);
    // Names the buttons whose right edge lies beyond the panel. One that isn't drawn has an edge
    // of 0 and so never counts.
    const outside = () =>
      page.evaluate(() => {
        const panel = document.querySelector('main')!.getBoundingClientRect();
        return (
          [...document.querySelectorAll('main button')]
            // A choice with many parts scrolls sideways.
            .filter(one => !one.closest('.stage-chat, .sd-picture, [data-layout="scroll"]'))
            .filter(one => one.getBoundingClientRect().right > panel.right)
            .map(one => one.ariaLabel ?? one.textContent)
        );
      });
    // Asked once, without polling: the check before it has already waited for the page to settle.
    expect(await outside(), tab).toEqual([]);
    if (tab === 'appearance')
      expect((await page.locator('.stage').boundingBox())!.width).toBeGreaterThan(400);

    // On a phone, and enlarged to 200 %.
    for (const width of [390, 500]) {
      // The second width is the smallest window of 1000 px at twice the size, which leaves 500 px
      // for the layout. 390 is the phone.
      await page.setViewportSize({ width, height: 844 });
      const message = `${tab}, ${width} px wide`;
      // The page list folds a moment after the window has become narrow.
      await expect
        .poll(async () => (await page.getByRole('main').boundingBox())!.width, { message })
        .toBeGreaterThan(380);
      await expect.poll(outside, { message }).toEqual([]);
    }
    // Back to the full size, so that the next tab is opened and measured with the page list in
    // place again.
    await page.setViewportSize({ width: 1000, height: 650 });
  }
});

/**
 * What can't be read whole, by where it stands: texts that end too early, and choices that come into sight by scrolling
 * sideways alone.
 */
const notWhole = (page: Page) =>
  page.evaluate(() => {
    // The sample chat and the small pictures of it are cut as they are on stream.
    const parts = [...document.querySelectorAll<HTMLElement>('.app-frame *')].filter(
      one => one.checkVisibility() && !one.closest('.stage-chat, .sd-picture'),
    );
    // One pixel of slack for rounding, as in the check of the smallest window.
    const isLonger = (one: Element) =>
      one.scrollWidth > one.clientWidth + 1 || one.scrollHeight > one.clientHeight + 1;
    const texts = parts
      .filter(one => [...one.childNodes].some(node => node.nodeType === Node.TEXT_NODE))
      .filter(one => getComputedStyle(one).overflow !== 'visible');
    // A row of choices scrolls instead of cutting its text, so it is judged by the track that
    // holds the choices.
    const choices = parts.filter(one => one.matches('[data-layout="scroll"] > .sd-segment-track'));
    // The place is made of class names, which are the same in every language, so it can be
    // compared between pages where the text can't.
    return [...texts, ...choices].filter(isLonger).map(one => ({
      place: `${one.parentElement!.className} > ${one.className}`,
      text: one.textContent,
      sharesItsLine: one.matches('.sd-segment-track, .preview-caption'),
    }));
  });

/** German with the longest words of any language in place of its own. */
async function speakLongest(page: Page) {
  // Every file of every language, in one list. The route below picks from it by part, each time
  // the page asks for one.
  const files = LANGUAGES.flatMap(language => [...readTranslations(language)]);
  // For each key of one part, the longest text in any language. A key with several forms gives
  // each form to the contest, and the winner stands as a plain string for all of them.
  const longestIn = (part: string) => {
    const words: Record<string, string> = {};
    for (const [, entries] of files.filter(([file]) => partOf(file) === part))
      for (const [key, value] of Object.entries(entries))
        for (const text of typeof value === 'string' ? [value] : Object.values(value))
          if (text.length > (words[key] ?? '').length) words[key] = text;
    return words;
  };
  // Has to be set before the page loads, since it catches only requests that come later.
  await page.route(/\/de-\w+-[^/]+\.js$/, async route => {
    // The part is what stands between the first two hyphens: "/de-nav-x1.js" gives "nav".
    const [, part] = /\/de-(\w+)-/.exec(route.request().url())!;
    // The page loads this as a module, so the words have to be its default export.
    const body = `export default ${JSON.stringify(longestIn(part!))}`;
    await route.fulfill({ contentType: 'text/javascript', body });
  });
}

test('what English shows whole is whole in longer languages too', async () => {
  await answerAsRelay();
  // Opens a window in one language. The answers belong to the one server that all windows share,
  // so a window has to be through with them before the next one changes them.
  const open = async (language: string, prepare?: (page: Page) => Promise<void>) => {
    server.answer('GET /api/language', () => ({ body: { app: language, overlay: language } }));
    server.answer('GET /api/config', () => ({ body: { app: SOURCE_RUN, settings: { ...SENDS, language } } }));
    const page = await browser.open('about:blank', { reducedMotion: 'reduce' });
    // Runs on the blank page, because a route that is set after loading would miss the language
    // files.
    await prepare?.(page);
    await page.goto(server.address);
    // The wait that makes it right to open the windows in turn: from here on, this window has
    // taken up its language.
    await page.waitForFunction(wanted => document.documentElement.lang === wanted, language);
    return page;
  };
  const english = await open('en');
  const others = new Map<string, Page>();
  for (const language of ['ru', 'de', 'fr']) others.set(language, await open(language));
  // It counts as German for the server and for the wait above; only the words in its files are
  // others.
  others.set('longest', await open('de', speakLongest));
  const pages = [english, ...others.values()];
  for (const [tab, row] of new Map(ROWS.map(one => [one.tab, one]))) {
    await openRow(english, row);
    // By tab alone, as the label of the row is in English and would not be found on these pages.
    for (const page of others.values()) await openTab(page, tab);
    for (const width of [1280, 390]) {
      await Promise.all(pages.map(page => page.setViewportSize({ width, height: 844 })));
      const cut = async () => {
        // Repeated on every try, so cards inside cards are opened too, one level at a time.
        await Promise.all(pages.map(unfoldAll));
        // What English cuts in the same place is taken as meant. If English is cut at "card >
        // title", that place is skipped everywhere; a cut at "card > hint" in German alone is
        // reported as "de:" with its text.
        const usual = new Set((await notWhole(english)).map(({ place }) => place));
        const found = [...others].map(async ([language, page]) =>
          (await notWhole(page))
            .filter(({ place }) => !usual.has(place))
            // There, words of several languages never stand side by side.
            .filter(({ sharesItsLine }) => !(sharesItsLine && language === 'longest'))
            .map(({ text }) => `${language}: ${text}`),
        );
        return (await Promise.all(found)).flat();
      };
      await expect.poll(cut, { message: `${tab}, ${width} px wide` }).toEqual([]);
    }
  }
});

test('the title of the page keeps its room beside all that the top bar may have to say', async () => {
  // The loaded version differs from the one at hand, which is what makes the bar offer to restart
  // OBS.
  const script = { id: 'a', name: 'Script', loaded: '1', version: '2', file: 'a.lua', notes: '' };
  const updates = {
    ...UPDATES,
    app: { ...UPDATES.app, status: 'ready', version: '2.0.0' },
    scripts: [script],
  };
  // With the tests unlocked, their button takes its room in the bar as well.
  const settings = { ...DEFAULTS.settings, productionMode: false };
  server.answer('GET /api/config', () => ({ body: { settings } }));
  server.answer('GET /api/updates', () => ({ body: { ok: true, updates } }));
  const page = await openWindow({ viewport: { width: 1000, height: 650 } });
  await openTab(page, 'sendaroBotCommands');
  await button(page, 'Restart OBS').waitFor();
  const twitchAuth = { connected: true, eventsEnabled: true, tokenInvalid: true, missingScopes: [] };
  // Reaches the window only because it was opened with its connection awaited.
  server.send({ type: 'auth', twitchAuth });
  await button(page, 'Platforms: Twitch needs a new login').waitFor();
  const title = page.getByRole('heading', { level: 1, name: 'Sendaro Bot' });
  // What the title lacks in width: 0 when it fits, and 30 when a title of 180 px gets only 150.
  expect(await title.evaluate(one => one.scrollWidth - one.clientWidth)).toBe(0);
});

test('a page that is drawn before the live connection is open knows the connected platforms', async () => {
  const connections = { ...DEFAULTS.connections, kick: { enabled: true, channel: 'ann' } };
  server.answer('GET /api/config', () => ({ body: { settings: DEFAULTS.settings, connections } }));
  // Opened without waiting for the socket, and no status is ever sent: what the page knows of Kick
  // can only come from the config.
  const page = await browser.open(server.address);
  await openTab(page, 'obsSources');
  await page.getByText('Copy a link and add it').waitFor();
  // Counted after the text of the page has come, because an empty page would have no such button
  // either.
  expect(await button(page, 'Open Platforms').count()).toBe(0);
});

test('Home calls a platform live that has the stream, also while nobody has counted who watches there', async () => {
  const connections = { ...DEFAULTS.connections, kick: { enabled: true, channel: 'ann' } };
  server.answer('GET /api/config', () => ({ body: { settings: DEFAULTS.settings, connections } }));
  const page = await browser.open('about:blank');
  // Runs before the page's own scripts on every load, so the record is already in storage when
  // they look for it. That is also why the page is blank at first.
  await page.addInitScript(() => {
    const record = { v: 1, existing: true, at: Date.now(), touched: true };
    localStorage.setItem('sendaro.onboarding', JSON.stringify(record));
  });
  const connected = server.nextSocket();
  await page.goto(server.address);
  await connected;
  const at = Date.now() - 60_000;
  // Live according to the stream itself, with no viewers counted yet. Home has to go by the first
  // and not take the 0 for a platform that is off.
  const kick = { live: true, viewerCount: 0, startedAt: at, source: 'stream' };
  server.send({ type: 'status', status: { platform: 'kick', state: 'connected', detail: '' } });
  const sendLive = (platforms: object) =>
    server.send({
      type: 'liveState',
      liveState: {
        platforms,
        session: { active: true, startedAt: at },
        stream: { phase: 'live', startedAt: at, steadySince: at, endedAt: 0, brokeOff: false },
        viewers: { total: 0, sources: [] },
      },
    });
  sendLive({ kick });
  await openTab(page, 'home');
  await page.getByText('Updating...').waitFor();
  expect(await page.getByText('Offline', { exact: true }).count()).toBe(0);

  // Instagram never says how many watch: 0 would be wrong.
  await page.getByText('Watching', { exact: true }).waitFor();
  // Replaces the whole set of platforms, so Kick is gone and Instagram alone is live. With nobody
  // left to count, the label has to go too.
  sendLive({ instagram: kick });
  await page.getByText('Watching', { exact: true }).waitFor({ state: 'detached' });
});

test('the closed page list opens beside the rail, and Escape leaves the page as it is', async () => {
  const page = await browser.open(server.address);
  await openTab(page, 'overlay');
  await button(page, 'Hide the page list').click();
  await button(page, 'App').click();
  // It is looked up anew at each use, so it still serves after the reload, when the list is
  // another element.
  const list = page.getByRole('dialog', { name: 'App pages' });
  await list.getByText('About').waitFor();
  await page.keyboard.press('Escape');
  await list.waitFor({ state: 'detached' });
  const title = await page.getByRole('heading', { level: 1 }).textContent();

  await page.reload();
  await button(page, 'Keep the page list open').waitFor();
  // The reload shows that both were kept: the closed list, by the button just waited for, and the
  // open page, by its title. Had Escape also led away from the page, the wrong title would not
  // show here, but a change on reload would.
  expect(await page.getByRole('heading', { level: 1 }).textContent()).toBe(title);
  await button(page, 'App').click();
  await list.getByText('About').click();
  await list.waitFor({ state: 'detached' });
  await page.getByRole('heading', { level: 1, name: 'About' }).waitFor();
});

/**
 * A complete unread entry. The fields given come last and win, so a test names only those that it
 * cares for.
 */
const notice = (id: number, rest: Partial<NotificationEntry> = {}): NotificationEntry => ({
  id,
  type: 'drop',
  category: 'alert',
  kind: 'drop',
  title: `Notice ${id}`,
  body: '',
  link: null,
  createdAt: Date.now(),
  lastAt: Date.now(),
  readAt: 0,
  dismissedAt: 0,
  repeatCount: 1,
  _dedupKey: null,
  ...rest,
});

test('the bell follows the server, and puts back a choice that was not saved', async () => {
  // The answer below reads these two at each request, so giving them new values changes what the
  // window gets the next time it asks.
  let rows = [notice(1)];
  let unread = 150;
  server.answer('GET /api/notifications', () => ({
    body: { ok: true, unreadCount: unread, unreadByCategory: {}, notifications: rows },
  }));
  server.answer('POST /api/notifications/1/read', () => ({ body: { ok: true } }));
  server.answer('GET /api/notifications/prefs', () => ({
    body: {
      ok: true,
      prefs: noticeSettings({}),
      kinds: { drop: { popupAble: true } },
      os: 'darwin',
    },
  }));
  const page = await openWindow();
  await button(page, 'Notifications, 150 unread').click();
  const panel = page.getByRole('dialog', { name: 'Notifications' });
  await panel.getByText('150 new').waitFor();

  // Changed before the message goes out, as the window may ask for the list as soon as it hears of
  // it.
  rows = [notice(2), notice(1, { title: 'Raised again' })];
  unread = 2;
  server.send({ type: 'notification', notification: rows[1] });
  await panel.getByText('Raised again').waitFor();
  // The message holds only the raised notice. The second row, "Notice 2", can only have come from
  // asking the server again.
  await expect.poll(() => panel.getByRole('listitem').allInnerTexts()).toHaveLength(2);

  await panel.getByRole('listitem').first().hover();
  await panel.getByRole('button', { name: 'Choose how you get notices like this' }).first().click();
  const popUp = panel.getByRole('switch', { name: 'Mac pop-up' });
  // No answer is set for saving the choice, so it fails, and the switch has to go back to where it
  // was.
  await popUp.click();
  await panel.getByText("That wasn't saved. Try again.").waitFor();
  expect(await popUp.getAttribute('aria-checked')).toBe('true');
  // The request did go out, and with the one changed kind only, not the whole set of choices.
  expect(server.asked('/api/notifications/prefs').at(-1)?.body).toEqual({ popup: { drop: false } });

  await panel.getByText('Raised again').click();
  await panel.waitFor({ state: 'detached' });
  // Opening the notice marks it as read once, though the click also closes the panel.
  await expect.poll(() => server.asked('/api/notifications/1/read')).toHaveLength(1);

  // The relay tells what can't wait for a look at the bell.
  server.send({ type: 'relayAlert', text: 'Kick dropped. Reconnecting…', tone: 'error' });
  await page.getByRole('alert').getByText('Kick dropped. Reconnecting…').waitFor();
});

test('a downloaded update asks once, when the stream is over', async () => {
  const ready = { ...UPDATES, app: { ...UPDATES.app, status: 'ready', version: '2.0.0' } };
  // The stream is on from the start, so the window learns of the update at a time when it may not
  // ask.
  server.answer('GET /api/updates', () => ({ body: { ok: true, updates: { ...ready, live: true } } }));
  const page = await browser.open('about:blank');
  await page.clock.install();
  const connected = server.nextSocket();
  await page.goto(server.address);
  await connected;
  // Its page list has room for the card.
  await openTab(page, 'overlay');
  const question = page.getByRole('alertdialog', { name: 'Sendaro 2.0.0 is ready' });
  await page.getByText('installs when you close the app after your stream').waitFor();
  // The checks after it look once and don't wait, so the time in which a question might have come
  // has to pass first.
  await pass(page, 3000);
  expect(await question.isVisible()).toBe(false);
  expect(await button(page, 'Restart to update').isVisible()).toBe(false);

  // Nobody is interrupted.
  await page.keyboard.press('Control+k');
  // The stream ends while the search is open. The button may appear at once, but the question has
  // to wait until the search is closed.
  server.send({ type: 'updates', updates: ready });
  await button(page, 'Restart to update').waitFor();
  await pass(page, 5000);
  expect(await question.isVisible()).toBe(false);
  await page.keyboard.press('Escape');
  // Only a short while after the search is gone the question comes, and "Later" settles it for
  // this version.
  await pass(page, 1600);
  await question.getByRole('button', { name: 'Later' }).click();

  // Live again and over again, with the same version: the button goes and returns, but the
  // question was already answered.
  server.send({ type: 'updates', updates: { ...ready, live: true } });
  await button(page, 'Restart to update').waitFor({ state: 'detached' });
  server.send({ type: 'updates', updates: ready });
  await button(page, 'Restart to update').waitFor();
  await pass(page, 5000);
  expect(await question.isVisible()).toBe(false);

  server.answer('POST /api/updates/update', () => ({ body: { ok: true, updates: ready } }));
  await button(page, 'Restart now').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Update now' }).click();
  await page.getByText('Sendaro closes and opens again in a few seconds.').waitFor();
  // The server said yes, but the app never closes. After half a minute the window has to stop
  // waiting and say so.
  await pass(page, 31_000);
  await page.getByText("Update didn't start").waitFor();

  // After so long without a word from the app, the page may be connecting anew, and ask.
  const next = { ...ready, live: true, app: { ...ready.app, version: '2.1.0' } };
  server.answer('GET /api/updates', () => ({ body: { ok: true, updates: next } }));
  // The answer and the message carry the same state, so it doesn't matter which of the two reaches
  // the window last.
  server.send({ type: 'updates', updates: next });
  await page.getByText('Sendaro 2.1.0 installs when you close the app after your stream.').waitFor();
});

test('pages that are new are marked after an update, but not for a new install', async () => {
  // Gives back a function that counts, not a count, so that one caller can poll until marks appear
  // and the other can look just once.
  const marks = async (newsFresh: boolean) => {
    server.answer('GET /api/config', () => ({ body: { settings: { ...DEFAULTS.settings, newsFresh } } }));
    const page = await browser.open('about:blank');
    // The page believes it is the day on which this entry was added, so the outcome doesn't depend
    // on when the tests run.
    await page.clock.install({ time: NEWS[0]!.added });
    await page.goto(server.address);
    await page.getByRole('main').getByRole('heading').first().waitFor();
    return () => page.locator('.nav-new, .nav-dot').count();
  };
  await expect.poll(await marks(false)).toBeGreaterThan(0);
  // The heading is there by now, so this 0 comes from a drawn window and not from an empty one.
  expect(await (await marks(true))()).toBe(0);
});

test('a window that never got its settings complains about an edit, and about nothing before it', async () => {
  server.trouble('/api/config', { status: 500 });
  const page = await browser.open(server.address);
  await page.getByRole('main').getByRole('heading').first().waitFor();
  await openTab(page, 'sounds');
  const onStream = page.getByRole('radio', { name: 'On stream' });
  await onStream.waitFor();
  const complaint = page.getByText('That change was not saved');
  // The failed loading alone must not bring up the complaint: nothing of the user's has been lost
  // so far.
  expect(await complaint.count()).toBe(0);
  await onStream.click();
  await complaint.waitFor();
});

test('only an edit that fails is told, and not what the window notes by itself', async () => {
  server.trouble('/api/settings', { status: 500 });
  const page = await browser.open('about:blank');
  // The wait starts before the page loads, because the window sends this note by itself and may do
  // so early.
  const noted = page.waitForResponse(answer => answer.url().includes('/api/settings?'));
  await page.goto(server.address);
  // Lists have to match in length here, so these two edits, in this order, are all that the window
  // sent.
  expect((await noted).request().postDataJSON()).toMatchObject({
    edits: [{ at: ['newsSeen'] }, { at: ['newsFresh'] }],
  });
  await openTab(page, 'sounds');
  const onStream = page.getByRole('radio', { name: 'On stream' });
  await onStream.waitFor();
  const complaint = page.getByText('That change was not saved');
  // The answer with the error has already arrived, so silence here means that it was kept quiet on
  // purpose.
  expect(await complaint.count()).toBe(0);
  await onStream.click();
  await complaint.waitFor();
});

test('the last edit before the window reloads is saved, also beside a sound of the streamer', async () => {
  // Some 300,000 characters, which every request would carry if the whole settings were sent. The
  // checks below look for edits with a path and a value instead.
  const custom = `data:audio/mpeg;base64,${'A'.repeat(300_000)}`;
  const chimes = { ...DEFAULTS.settings.chatSounds.chimes };
  // A new object in a copied set, so the shared defaults keep their own chime for the other tests.
  chimes.message = { ...chimes.message, enabled: false, preset: 'custom', custom };
  const settings = { ...DEFAULTS.settings, chatSounds: { ...DEFAULTS.settings.chatSounds, chimes } };
  server.answer('GET /api/config', () => ({ body: { settings } }));
  const page = await browser.open('about:blank');
  await page.clock.install();
  await page.goto(server.address);
  await openTab(page, 'sendaroBotModeration');
  await page.getByRole('button', { name: /^Auto-moderation/ }).click();
  // It counts once its box is left.
  await page.getByRole('spinbutton', { name: '!permit lasts (seconds)' }).fill('90');
  // The box still has the focus, so leaving the page is the only thing that can make the 90 count.
  await page.reload();
  // Looks at the latest request, and at nothing as long as there is none. Other edits may travel
  // in the same one.
  await expect
    .poll(() => server.asked('/api/settings').at(-1)?.body)
    .toMatchObject({
      edits: expect.arrayContaining([{ at: ['sendaroBot', 'autoMod', 'permitSeconds'], to: 90 }]),
    });

  await openTab(page, 'sounds');
  const first = page.getByRole('main').getByRole('switch').first();
  await first.waitFor();
  // The usual save would come a moment later.
  await page.clock.pauseAt(Date.now() + 60_000);
  // The first switch belongs to the message chime, which the settings above turned off, so this
  // click makes it true.
  await first.click();
  // The clock stands still, so no delayed save can have run: what arrives was sent because the
  // page was left.
  await page.reload();
  await expect
    .poll(() => server.asked('/api/settings').at(-1)?.body)
    .toMatchObject({
      edits: expect.arrayContaining([{ at: ['chatSounds', 'chimes', 'message', 'enabled'], to: true }]),
    });
});

test('every test of the menu is one that the app sends, and a typed line comes back as chat', async () => {
  // A started app instead of the written answers, because the point is whether both sides know the
  // same tests.
  const app = await startApp();
  try {
    const page = await browser.open('about:blank');
    const frames: string[] = [];
    // Set before the page loads, since a socket that opened earlier would not be reported, nor its
    // frames.
    page.on('websocket', socket => socket.on('framereceived', ({ payload }) => frames.push(String(payload))));
    await page.goto(app.address);
    await openTab(page, 'overlay');
    // By keyboard, so that the focus is on the button at the moment when another one replaces it.
    await button(page, 'Tests locked').press('Enter');
    // The menu takes the place of the button, and its focus.
    await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toBe('Test mode');
    await expect.poll(() => app.request('GET /api/simulate/status')).toMatchObject({ productionMode: false });
    await button(page, 'Test mode').click();
    const menu = page.getByRole('dialog', { name: 'Test mode' });
    // Without translation its test would only lead to the switch.
    await app.request('POST /api/settings', { translation: { enabled: true, target: 'en' } });
    // The list of tests is read at once, without waiting. If this one were not there yet, it would
    // be left out.
    await menu.getByText('Shows it translated').waitFor();
    const tests = await menu.locator('.test-button').all();
    for (const one of tests) await one.click();
    // A rush of chat comes several lines at a time.
    const lines = () =>
      frames
        .flatMap(frame => JSON.parse(frame))
        .flatMap(({ type, message }) => (type === 'chat' && message?.simulated === true ? [message] : []));
    // Each test has to give exactly one simulated chat line, so the two numbers agree. A frame may
    // hold one message or a list of them, and both are laid out flat before counting.
    await expect.poll(() => lines().length).toBe(tests.length);

    await menu.getByLabel('Username').fill('Two Words');
    await menu.getByLabel('Message').fill('hello there');
    // Adds a line break and must not send. The text that arrives is still exactly "hello there",
    // and it arrives once.
    await menu.getByLabel('Message').press('Shift+Enter');
    await menu.getByLabel('Message').press('Enter');
    await expect.poll(() => menu.getByLabel('Message').inputValue()).toBe('');
    // The name is shown as typed, while the login made from it is in small letters with an
    // underscore for the gap.
    await expect
      .poll(() => lines().filter(({ text }) => text === 'hello there'))
      .toEqual([expect.objectContaining({ user: 'Two Words', userName: 'two_words' })]);

    await menu.getByRole('button', { name: 'Lock tests' }).click();
    await button(page, 'Tests locked').waitFor();
    // Goes by the raw text, so it needs this message in a frame of its own with its type as the
    // first field.
    await expect.poll(() => frames.some(frame => frame.startsWith('{"type":"clearTests"'))).toBe(true);
    expect(await page.locator('.ui-toast').count()).toBe(0);
  } finally {
    // Also when a check fails, as the cleanup after each test knows only the other server.
    await app.stop();
  }
});
