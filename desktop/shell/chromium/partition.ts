/*
 * Gives the windows of one browser profile their shared cookies, identity, request filter and
 * permissions. Rules are only stored when set, and are applied when a browser runs, a request is
 * made or a site is about to load. Work that needs the filter goes through running, which installs
 * it once per started browser. Reading or clearing data leaves an unused profile alone instead of
 * starting Chromium for it.
 */
import { isDeepStrictEqual } from 'node:util';
import type { Page, Request } from 'playwright-core';
import { createEvents } from '../../lib/events.ts';
import { plainAgent } from '../plainAgent.ts';
import type { Cookie, Partition, ShellWindow } from '../types.ts';
import type { Browser, RunningBrowser } from './browser.ts';
import { pageFetch } from './pageFetch.ts';
import { openUnseenPage } from './unseenPage.ts';

/** Electron's names of permissions, which the app's rules speak, with Chromium's. */
const PERMISSIONS = {
  media: ['audioCapture', 'videoCapture'],
  'speaker-selection': ['speakerSelection'],
  'clipboard-sanitized-write': ['clipboardSanitizedWrite'],
  'clipboard-read': ['clipboardReadWrite'],
  notifications: ['notifications'],
  geolocation: ['geolocation'],
} as const;

const COOKIE_WATCH_MS = 2000;

/** Everything that windows of one profile share. Chromium is started when it is first needed. */
export function createPartition(browser: Browser, windowOf: (page: Page) => ShellWindow | null) {
  let identity: { userAgent?: string; languages?: string } | null = null;
  // Until a rule is set, no permission is granted.
  let mayUse: (permission: string, address: string) => boolean = () => false;
  let allowRequest: Parameters<Partition['filterRequests']>[0] = null;
  // Kept per running browser: after a restart there is a new object, which isn't in here and gets
  // its own route.
  const filtered = new WeakSet<RunningBrowser>();
  const events = createEvents<{ cookie: [cookie: Cookie, removed: boolean] }>('browser');
  let watchers = 0;
  let watch: NodeJS.Timeout | null = null;

  async function running() {
    const one = await browser.start();
    if (allowRequest && !filtered.has(one)) {
      // Marked before the wait, so that two calls at the same time don't install the route twice.
      filtered.add(one);
      await one.context.route('**/*', route =>
        passes(route.request()) ? route.continue() : route.abort('blockedbyclient'),
      );
    }
    return one;
  }

  function passes(request: Request) {
    // The route stays installed when the filter is taken away again, so without a rule everything
    // has to pass.
    if (!allowRequest) return true;
    // Requests of a worker belong to no frame.
    let window: ShellWindow | null = null;
    // Asking such a request for its frame throws, and the rule then gets null as its window.
    try {
      window = windowOf(request.frame().page());
    } catch {}
    return allowRequest({ address: request.url(), type: request.resourceType(), window });
  }

  async function cookies({ address, domain, name }: Parameters<Partition['cookies']>[0] = {}) {
    if (browser.isUnused()) return [];
    const { context } = await browser.start();
    const wantedDomain = domain?.replace(/^\./, '');
    return (await context.cookies(address))
      .filter(cookie => !name || cookie.name === name)
      .filter(cookie => !wantedDomain || `.${cookie.domain}`.endsWith(`.${wantedDomain}`))
      .map(({ expires, ...cookie }) => ({ ...cookie, expires: expires > 0 ? expires : undefined }));
  }

  /**
   * Chromium doesn't tell of changed cookies, so they are compared while somebody listens. The first look tells of all
   * that are there: a quick sign-in may have set its own before.
   */
  function watchCookies() {
    let known: Cookie[] = [];
    const keyOf = (cookie: Cookie) => `${cookie.domain} ${cookie.path} ${cookie.name}`;
    // Each round compares a fresh list with the last one. A new or altered cookie is told with
    // false, a vanished one with true. The timer is unreferenced, so it doesn't keep the process
    // alive.
    return setInterval(async () => {
      // A stopped browser is no sign of removed cookies, so the last list stays as it is. A failed
      // look likewise reuses it and tells of nothing.
      if (!browser.current()) return;
      const now = await cookies().catch(() => known);
      const before = new Map(known.map(cookie => [keyOf(cookie), cookie]));
      const changed = now.filter(cookie => !isDeepStrictEqual(before.get(keyOf(cookie)), cookie));
      // What remains in the map after this existed last time and is gone now.
      for (const cookie of now) before.delete(keyOf(cookie));
      known = now;
      for (const cookie of changed) events.emit('cookie', cookie, false);
      for (const cookie of before.values()) events.emit('cookie', cookie, true);
    }, COOKIE_WATCH_MS).unref();
  }

  // Without a set identity the browser's own agent is used. With one that names only languages,
  // the agent is the browser's after plainAgent.
  async function identityOf({ userAgent }: RunningBrowser) {
    if (!identity) return { userAgent };
    return { userAgent: identity.userAgent ?? plainAgent(userAgent), acceptLanguage: identity.languages };
  }

  const partition: Partition = {
    setIdentity(next) {
      // Merged, so setting the languages alone keeps an agent set earlier.
      identity = { ...identity, ...next };
    },
    async fetch(address, init = {}) {
      const one = await running();
      return pageFetch(one, address, init, await identityOf(one));
    },
    cookies,
    onCookieChange(listener) {
      const stop = events.on('cookie', listener);
      watchers++;
      // One timer serves all listeners and stops with the last. A later listener starts a new
      // watch with an empty list, and so hears of all cookies again.
      watch ??= watchCookies();
      return () => {
        stop();
        if (--watchers > 0 || !watch) return;
        clearInterval(watch);
        watch = null;
      };
    },
    async clear() {
      if (browser.isUnused()) return;
      const one = await browser.start();
      const { context } = one;
      const sites = (await context.cookies()).map(({ domain }) => `https://${domain.replace(/^\./, '')}`);
      const shown = context.pages().map(page => new URL(page.url()).origin);
      const page = await openUnseenPage(one);
      try {
        for (const origin of new Set([...sites, ...shown])) {
          // Pages such as about:blank have the origin "null", which names no site.
          if (origin !== 'null')
            await page.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' });
        }
        await context.clearCookies();
      } finally {
        page.close();
      }
    },
    async clearCookies() {
      if (browser.isUnused()) return;
      const { context } = await browser.start();
      await context.clearCookies();
    },
    filterRequests(allow) {
      // Set while a browser runs, the filter is installed at once. Otherwise the next call of
      // running does it.
      allowRequest = allow;
      // A browser that ends in the meantime is filtered when it starts again.
      if (allow && browser.current()) running().catch(() => {});
    },
    setPermissionRule(allow) {
      mayUse = allow;
    },
  };

  return {
    ...partition,
    running,
    identityOf,
    /** Chromium asks nobody later: a site is told what it may before its page loads. */
    async grantTo(address: string) {
      const { session } = await browser.start();
      const { origin, protocol } = new URL(address);
      // Only web pages have an origin to grant to; data pages and the like are left out.
      if (!/^https?:$/.test(protocol)) return;
      // The rule is asked by Electron's names, and the allowed ones are turned into Chromium's:
      // "media" alone gives audioCapture and videoCapture.
      const granted = Object.entries(PERMISSIONS).filter(([name]) => mayUse(name, address));
      await session.send('Browser.grantPermissions', {
        origin,
        permissions: granted.flatMap(([, names]) => [...names]),
      });
    },
  };
}
export type ChromiumPartition = ReturnType<typeof createPartition>;
