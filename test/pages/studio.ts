import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { ChatLine, PlatformEvent } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { startApp } from '../app.ts';
import { startBrowser } from '../browser.ts';
import { startTranslate } from '../services/translate.ts';
import type { Change } from './changes.ts';
import { openTab } from './openTab.ts';

// The app's window, in which the streamer shapes the chat overlay, beside the overlay as OBS shows it: at the address
// that the page of sources copies.

export type Message = ChatLine | PlatformEvent;

export const line = (user: string, text: string, fields: Partial<ChatLine> = {}): ChatLine => ({
  platform: 'twitch',
  user,
  text,
  ...fields,
});
export const event = (type: string, fields: Partial<PlatformEvent> = {}): PlatformEvent => ({
  kind: 'event',
  type,
  platform: 'twitch',
  user: 'Fay',
  ...fields,
});

/** Something of everything that has a look. */
export const CHAT: readonly Message[] = [
  line('Ann', 'wow nice 🔥 play', {
    role: 'mod',
    channelName: 'AnnTV',
    avatarUrl: '/logos/kick.png',
    badges: [{ url: '/logos/twitch.png', set_id: 'vip', id: '1' }],
  }),
  line('Ann', 'and again '.repeat(8)),
  line('Bob', '🔥🔥🔥🔥🔥'),
  line('Cyd', 'Kappa', {
    gigantify: true,
    fragments: [{ type: 'emote', text: 'Kappa', url: '/logos/kick.png' }],
  }),
  event('follow'),
];

/** A property of the first element that the selector finds; or its "class" or "text", or the "count" of all. */
type Look = readonly [selector: string, what: string];

export type Option = readonly [change: Change, look: Look, seen: string];

export interface Tour {
  chat?: readonly Message[];
  options: readonly Option[];
}

export async function openStudio() {
  const google = await startTranslate();
  const [app, browser] = await Promise.all([startApp({ services: google.services }), startBrowser()]);
  const settings = await browser.open(app.address, { permissions: ['clipboard-read', 'clipboard-write'] });

  const open = (tab: string) => openTab(settings, tab);
  const say = (message: Message) => app.request('POST /api/chat/inject', { message });
  const clear = () => app.request('POST /api/chat/clear');

  /** Adds a source as the streamer does: with the address that the page copies. */
  async function openSource(name: string) {
    const row = settings.getByRole('listitem').filter({ hasText: name });
    await row.getByRole('button', { name: 'Copy' }).first().click();
    const page = await browser.open(await settings.evaluate(() => navigator.clipboard.readText()));
    await isHeard(page);
    return watch(page);
  }

  /** A page is drawn once it is connected: before that it hears no line. */
  const isHeard = (page: Page) => page.locator('.overlay-page').waitFor();

  function watch(page: Page) {
    /** Empties the chat and fills it again, as calmly as lines need to make their entrance. */
    async function fill(chat: readonly Message[]) {
      await clear();
      await expect.poll(() => page.locator('.row-motion').count()).toBe(0);
      await setTimeout(700);
      for (const message of chat) await say(message);
    }

    /** OBS starts anew. */
    async function reload() {
      await page.reload();
      await isHeard(page);
    }

    const look = ([selector, what]: Look) =>
      page.evaluate(
        ([css = '', name = '']) => {
          const [first, ...others] = document.querySelectorAll<HTMLElement>(css);
          if (name === 'count') return String(first ? others.length + 1 : 0);
          if (!first) return 'nothing there';
          if (name === 'class') return first.className;
          if (name === 'text') return first.textContent ?? '';
          return getComputedStyle(first).getPropertyValue(name);
        },
        [selector, what],
      );

    /** Changes one option after the other and looks what comes of it, live and once more after a reload. */
    async function tryOut({ chat = CHAT, options }: Tour) {
      await fill(chat);
      await page.locator('.row-motion').first().waitFor();
      /** What the last change of it has left. */
      const left = new Map<string, Option>();
      for (const option of options) {
        const [{ act, option: message, isForNewLines }, where, seen] = option;
        left.set(where.join(), option);
        await act(settings);
        if (isForNewLines) await fill(chat);
        await expect.poll(() => look(where), { message }).toBe(seen);
      }
      await clear();
      await reload();
      for (const message of chat) await say(message);
      // All at the same time: what isn't there may only not have been drawn yet.
      const all = [...left.values()];
      await expect
        .poll(() => Promise.all(all.map(async ([{ option }, where]) => [option, await look(where)])))
        .toEqual(all.map(([{ option }, , seen]) => [option, seen]));
    }

    return { page, fill, reload, look, tryOut };
  }

  await open('obsSources');
  return {
    app,
    settings,
    openTab: open,
    say,
    openSource,
    /** The chat overlay itself. */
    source: await openSource('Chat overlay'),
    /** Settings as they come with the app, but with room for every line of a test, in a window that has just opened. */
    async reset() {
      // What is still being saved is sent as the old window goes.
      await settings.goto('about:blank');
      await app.request('POST /api/settings', { ...DEFAULTS.settings, maxMessages: 20 });
      await settings.goto(app.address);
    },
    async stop() {
      await browser.stop();
      await app.stop();
      await google.stop();
    },
  };
}
export type Studio = Awaited<ReturnType<typeof openStudio>>;
