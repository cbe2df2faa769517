/*
 * Wraps an Electron session as a partition: identity, requests, cookies, stored data and
 * permissions. Wrappers hold no state of their own, so several around one session act on the same
 * handlers and cookies. Request and permission rules are callbacks that Electron asks each time,
 * and a new rule replaces the one before.
 */
import { BrowserWindow, type Session } from 'electron';
import { plainAgent } from '../plainAgent.ts';
import type { Partition } from '../types.ts';
import { wrapperOf } from './window.ts';

/**
 * Sessions that already had their refusing default. A second wrapper for one of them must not put
 * it back over a rule set since. Held weakly, so the set keeps no session alive.
 */
const known = new WeakSet<Session>();

export function createPartition(session: Session): Partition {
  const partition = wrap(session);
  // Electron grants everything until it is told otherwise.
  if (!known.has(session)) partition.setPermissionRule(() => false);
  known.add(session);
  return partition;
}

function wrap(session: Session): Partition {
  return {
    setIdentity: ({ userAgent = plainAgent(session.getUserAgent()), languages }) =>
      session.setUserAgent(userAgent, languages),
    fetch: (address, init) => session.fetch(address, init),
    async cookies({ address, domain, name } = {}) {
      const found = await session.cookies.get({ url: address, domain, name });
      return found.map(fromElectron);
    },
    onCookieChange(listener) {
      // One function for both `on` and `off`: the returned unsubscriber works only with the very
      // same reference.
      const heard = (_: unknown, cookie: Electron.Cookie, _cause: string, removed: boolean) =>
        listener(fromElectron(cookie), removed);
      session.cookies.on('changed', heard);
      return () => session.cookies.off('changed', heard);
    },
    async clear() {
      await session.clearStorageData();
      // The HTTP cache is not part of the storage data and needs its own call.
      await session.clearCache();
    },
    clearCookies: () => session.clearStorageData({ storages: ['cookies'] }),
    filterRequests(allow) {
      if (!allow) return session.webRequest.onBeforeRequest(null);
      session.webRequest.onBeforeRequest(({ url, resourceType, webContents }, answer) => {
        // Requests without a page, or from a page that is no window's own, reach the rule with
        // `window` null.
        const sender = webContents && BrowserWindow.fromWebContents(webContents);
        const window = (sender && wrapperOf(sender)) ?? null;
        answer({ cancel: !allow({ address: url, type: resourceType, window }) });
      });
    },
    setPermissionRule(allow) {
      session.setPermissionRequestHandler((page, permission, answer, { requestingUrl }) =>
        answer(allow(permission, requestingUrl || page.getURL())),
      );
      // A page that asks whether it may must hear the same.
      session.setPermissionCheckHandler((page, permission, origin) =>
        allow(permission, origin || page?.getURL() || ''),
      );
    },
  };
}

const fromElectron = (cookie: Electron.Cookie) => ({
  name: cookie.name,
  value: cookie.value,
  domain: cookie.domain ?? '',
  path: cookie.path ?? '/',
  expires: cookie.expirationDate,
  secure: cookie.secure,
  httpOnly: cookie.httpOnly,
});
