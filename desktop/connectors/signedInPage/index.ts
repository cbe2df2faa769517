import type { Translate } from '#shared/platforms/capabilities.ts';
import { guard } from '../../lib/guard.ts';
import { createTimers } from '../../lib/timers.ts';
import type { Partition, Shell, ShellWindow, WebRequest } from '../../shell/index.ts';
import { createHiddenPage } from './hiddenPage.ts';
import { siteAt } from './site.ts';

export type { HiddenPage } from './hiddenPage.ts';
export * from './site.ts';

interface Look {
  width: number;
  height: number;
  /** Marked with `msg`. */
  title: string;
}

interface Deps {
  shell: Pick<Shell, 'createWindow' | 'partition'>;
  t: Translate;
  /** How its log lines begin. */
  area: string;
  /** The site as people call it, and as it is reached. */
  name: string;
  address: string;
  /** Keeps the sign-in, apart from the app's own pages and from the streamer's browser. */
  partition: string;
  /** The site sets it for whoever is signed in. */
  cookie: string;
  signInWindow: Look & {
    path: string;
    /** Whether the window has got past the sign-in, for a site that asks for it again while its cookie stays. */
    isPast?: (window: ShellWindow) => Promise<boolean>;
  };
  hiddenWindow: Look;
  /** Requests that must not leave, as those for the stream's picture. */
  blocks: (request: WebRequest, fromHiddenWindow: boolean) => boolean;
  isWorking: () => boolean;
  onOpened?: (window: ShellWindow) => unknown;
  onCrash: (reason: string) => void;
  /** Signed in or out, here or on the site's side. */
  onSignIn: (signedIn: boolean) => void;
  /** The sign-in has been read again by then. */
  onSignInClosed?: () => void;
}

/** Left to the redirect after a sign-in, which still sets cookies. */
const CLOSE_AFTER_MS = 1500;

/**
 * A site as its signed-in visitor sees it: the streamer signs in on the site's own page, and a hidden window reads
 * what such a visitor is shown. The app itself knows nothing of the sign-in but the cookie's value.
 */
export function createSignedInPage(deps: Deps) {
  const { shell, t, area, name, cookie, signInWindow, hiddenWindow } = deps;
  const site = siteAt(deps.address);
  const timers = createTimers();
  let opened: Partition | null = null;
  let signIn: ShellWindow | null = null;
  let user = '';
  let known = false;
  let stopped = false;
  /** One read after the other: a late answer must not undo a newer one. */
  let reading: Promise<unknown> = Promise.resolve();

  const page = createHiddenPage({
    shell,
    look: () => ({ ...hiddenWindow, title: t(hiddenWindow.title), partition: deps.partition }),
    isWorking: deps.isWorking,
    onOpened: deps.onOpened,
    onCrash: deps.onCrash,
  });

  function partition() {
    if (opened) return opened;
    const one = shell.partition(deps.partition);
    opened = one;
    const steps = {
      identity: () => one.setIdentity({}),
      'request filter': () =>
        one.filterRequests(request => {
          const hidden = page.window();
          return !deps.blocks(request, hidden !== null && request.window === hidden);
        }),
      permissions: () => one.setPermissionRule(() => false),
      'cookie watch': () =>
        one.onCookieChange(changed => {
          if (changed.name === cookie && site.isOwn(changed.domain.replace(/^\./, ''))) void refresh();
        }),
    };
    for (const [step, run] of Object.entries(steps)) guard(area, step, run);
    return one;
  }

  async function readUser() {
    if (stopped) return;
    const found = await partition()
      .cookies({ address: `${site.root}/`, name: cookie })
      .catch(() => []);
    if (stopped) return;
    const before = user;
    user = found.find(({ value }) => value)?.value ?? '';
    if (Boolean(user) === Boolean(before)) return;
    console.log(`[${area}] ${user ? `signed in to ${name}` : `${name} login is no longer present`}`);
    if (user) timers.after(CLOSE_AFTER_MS, () => signIn?.close());
    deps.onSignIn(user !== '');
  }

  /** Answers whether somebody is signed in. */
  async function refresh() {
    reading = reading.then(readUser);
    await reading;
    return user !== '';
  }

  return {
    site,
    page,
    refresh,
    /** The cookie's value, empty while signed out. */
    user: () => user,
    /** Whether the sign-in window is open. */
    isSigningIn: () => signIn !== null,
    /** False until the sign-in has been read once. */
    isKnown: () => known,

    /** Throws when the shell can't keep a partition. */
    async open() {
      partition();
      await refresh();
      known = true;
    },

    openSignIn() {
      if (signIn) {
        signIn.show();
        signIn.focus();
        return;
      }
      partition();
      const { path, title, isPast, ...size } = signInWindow;
      const window = shell.createWindow({ ...size, title: t(title), partition: deps.partition });
      signIn = window;
      window.on('closed', async () => {
        signIn = null;
        if (stopped) return;
        await refresh();
        deps.onSignInClosed?.();
      });
      window.on('loaded', () => {
        timers.after(CLOSE_AFTER_MS, async () => {
          const isDone = user && (await isPast?.(window).catch(() => false));
          if (isDone && signIn === window) window.close();
        });
      });
      // What the site shows instead stands in the window.
      window.load(site.root + path).catch(() => {});
    },

    /** Fails when the site's data stays; what `user` tells is true in either case. */
    async signOut() {
      try {
        await partition().clear();
      } finally {
        await refresh();
      }
    },

    stop() {
      stopped = true;
      timers.stop();
      page.close();
      signIn?.destroy();
    },
  };
}
