import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { NAMES } from '../../scripts/names.ts';
import { NAMED_PAGES } from '../../src/boot/views.ts';
import { NAV_ITEMS, tabsOf } from '../../src/components/nav/pages.ts';
import { type RunningApp, startApp } from '../app.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { drawn } from '../clock.ts';
import { openTab } from './openTab.ts';

// The whole app in a language that consists of its own texts, each in brackets. Letters outside of them are words that
// no translation reaches. New pages and overlays are found by their tables.

declare global {
  interface Window {
    /** Everything that was on the page without brackets, however briefly. */
    strays: Set<string>;
  }
}

let app: RunningApp;
let browser: TestBrowser;

beforeAll(async () => {
  [app, browser] = await Promise.all([startApp({ build: 'pseudo' }), startBrowser()]);
  // What the streamer typed has no Latin letters here, and neither has what viewers say.
  await app.request('POST /api/settings', {
    language: 'ru',
    keywords: ['привет'],
    productionMode: true,
    // Otherwise its setup would stand in place of its pages.
    tts: { twitch: { enabled: true } },
    customScenes: { scenes: [{ id: '1', name: 'сцена', elements: [{ id: '1', text: 'привет' }] }] },
  });
});
afterAll(async () => {
  await browser?.stop();
  await app?.stop();
});

/** Runs in the page, ahead of its own scripts. */
function watch(names: string) {
  const known = new RegExp(`${names}|https?:\\S+|#[\\da-f]{6,8}|\\{\\w+\\}`, 'gi');
  const strays = new Set<string>();
  window.strays = strays;

  function note(text: string | null) {
    let depth = 0;
    let outside = '';
    for (const char of text ?? '') {
      // A page may show no more than the end of a text.
      if (char === '⟧' && depth === 0) outside = '';
      else if (char === '⟧') depth -= 1;
      outside += depth > 0 ? ' ' : char;
      if (char === '⟦') depth += 1;
    }
    const rest = outside.replace(/[⟦⟧]/g, ' ').replace(known, ' ').replace(/\s+/g, ' ').trim();
    if (/[a-z]/i.test(rest)) strays.add(rest);
  }

  /** The text of an inline element belongs to its line: a sentence may run through several of them. */
  function read(element: Element): string {
    if (element.matches('script, style, code, kbd, [translate=no]')) return '';
    for (const name of ['title', 'aria-label', 'placeholder', 'alt']) note(element.getAttribute(name));
    const parts = [...element.childNodes].map(node =>
      node instanceof Element ? read(node) : node.nodeType === Node.TEXT_NODE ? node.nodeValue : '',
    );
    if (getComputedStyle(element).display.startsWith('inline')) return parts.join('');
    note(parts.join(''));
    return '';
  }

  new MutationObserver(() => document.body && read(document.body)).observe(document, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: ['title', 'aria-label', 'placeholder', 'alt'],
  });
}

async function open(path: string) {
  const page = await browser.open('about:blank');
  // All overlays are opened at once.
  page.setDefaultTimeout(120_000);
  const asking = new Set<unknown>();
  page.on('request', request => asking.add(request));
  page.on('requestfinished', request => asking.delete(request));
  page.on('requestfailed', request => asking.delete(request));
  // The first frame brings all that the page shows.
  page.on('websocket', socket => {
    asking.add(socket);
    socket.on('framereceived', () => asking.delete(socket));
    // Another language starts an overlay anew, and its connection with it.
    socket.on('close', () => asking.delete(socket));
  });
  await page.addInitScript(watch, NAMES.source);
  await page.goto(app.address + path);
  // On a busy PC a page may be drawn in English first.
  await page.waitForFunction(() => document.documentElement.lang === 'ru');
  await page.evaluate(() => window.strays.clear());

  return {
    page,
    /** What was seen since the last time, once the page has drawn all that it asked for. */
    async strays() {
      for (let calm = 0; calm < 5; calm = asking.size > 0 ? 0 : calm + 1) await drawn(page);
      return page.evaluate(() => {
        const seen = [...window.strays];
        window.strays.clear();
        return seen;
      });
    },
  };
}

/** Opens whatever can be opened on the page: cards, menus and lists. */
const openAll = (page: Page) =>
  page.evaluate(async () => {
    const tried = new Set<Element>();
    for (;;) {
      const closed = [...document.querySelectorAll<HTMLElement>('main [aria-expanded=false]:enabled')];
      const next = closed.find(one => !tried.has(one));
      if (!next) return;
      tried.add(next);
      next.click();
      await new Promise(requestAnimationFrame);
    }
  });

test('every text of the window can be translated', async () => {
  const { page, strays } = await open('/');
  const found: Record<string, string[]> = { start: await strays() };
  for (const { key: tab } of NAV_ITEMS.filter(({ action }) => !action).flatMap(tabsOf)) {
    await openTab(page, tab);
    await page.waitForFunction(() => document.querySelector('main')?.textContent);
    const atFirst = await strays();
    await openAll(page);
    found[tab] = [...atFirst, ...(await strays())];
  }
  expect(found).toEqual(Object.fromEntries(Object.keys(found).map(tab => [tab, []])));
});

/** As each platform writes it: their English amounts are for programs. */
const SENT = {
  twitch: [
    { type: 'follow', value: null },
    { type: 'sub', value: 'T1', tier: '1000' },
    { type: 'sub', value: '14 mo', tier: '1000', months: 14, isResub: true },
    { type: 'gift', value: '5x', tier: '1000', giftCount: 5, user: 'Anonymous' },
    { type: 'cheer', value: '1500', bits: 1500 },
    { type: 'raid', value: 1240 },
    { type: 'reward', value: 'вода', rewardTitle: 'вода' },
    { type: 'ad_break', value: 60 },
  ],
  youtube: [
    { type: 'superchat', value: '€5.00', amountMicros: 5_000_000, currency: 'EUR' },
    { type: 'member' },
    { type: 'member_milestone', months: 6 },
    { type: 'gift', value: '5x Membership', giftName: 'Membership', repeatCount: 5 },
    { type: 'gift_received' },
  ],
  tiktok: [
    { type: 'gift', value: '2x роза', giftName: 'роза', repeatCount: 2, diamondCount: 1, coins: 2 },
    { type: 'like', value: 5 },
    { type: 'share', value: null },
    { type: 'join', value: null },
  ],
  kick: [
    { type: 'sub', value: '3 mo' },
    { type: 'tip', value: '$5.00', amount: 5, currency: 'USD', user: 'anon' },
  ],
  kofi: [{ type: 'kofi_tip', value: '5.00 EUR', amount: 5, currency: 'EUR' }],
};

test('every text of the overlays can be translated', async () => {
  // One after the other: a busy machine doesn't load all of them at once.
  const pages: Awaited<ReturnType<typeof open>>[] = [];
  for (const path of [...NAMED_PAGES, '/?view=unknown']) pages.push(await open(path));
  const atFirst = await Promise.all(pages.map(({ strays }) => strays()));
  const say = (message: object) => app.request('POST /api/chat/inject', { message });
  for (const [platform, events] of Object.entries(SENT))
    for (const event of events) await say({ kind: 'event', platform, user: 'Аня', ...event });
  await say({ platform: 'twitch', user: 'Борис', text: 'привет' });
  await pages[0]!.page.getByText('Борис').waitFor();
  const found = await Promise.all(
    pages.map(async ({ page, strays }, index) =>
      [...atFirst[index]!, ...(await strays())].map(text => `${page.url()}: ${text}`),
    ),
  );
  expect(found.flat()).toEqual([]);
});
