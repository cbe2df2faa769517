import { createListeners } from '#shared/listeners.ts';
import { langPath, splitLang } from '../../i18n/siteLang.ts';
import { pause } from '../../services/pause.ts';
import { prefersReducedMotion } from '../motion/index.ts';
import { giveFocus, scrollToAnchor } from './goThere.ts';

// Pages that the service's website shows too move within it without a reload.

/** How long the old page stays while the new one loads, and how long its transition may take to begin. */
const READY_MS = 1500;
const START_MS = 400;
const SETTLE_MS = 30;

type Handler = (address: string) => boolean;
/** Of each new address. */
const { subscribe: onRouteChange, tell } = createListeners();

export { onRouteChange };

let handler: Handler | null = null;
let pageIsReady = () => {};
let moves = 0;

/** Gets every address first; the one it answers true for goes no further. */
export function setNavigationHandler(next: Handler | null) {
  handler = next;
}

/** Called by a page that has drawn itself after a move. */
export const reportPageReady = () => pageIsReady();

/** The website keeps a visitor's language in front of its paths. */
export function siteAddress(address: string) {
  const { language } = splitLang(location.pathname);
  return language ? langPath(language, address) : address;
}

const isDashboard = (path: string) => /^\/dashboard(\/|$)/.test(splitLang(path).path);

export async function withPageTransition(previousPath: string, after: () => void) {
  const plainly = async () => {
    tell();
    await pause(SETTLE_MS);
    after();
  };
  const path = location.pathname;
  const stayed = splitLang(path).path === splitLang(previousPath).path;
  if (!document.startViewTransition || stayed || document.hidden || prefersReducedMotion()) {
    return plainly();
  }

  moves += 1;
  const move = moves;
  const root = document.documentElement;
  root.dataset.pageMove = isDashboard(previousPath) && isDashboard(path) ? 'dash' : 'site';
  let begun = false;
  let skipped = false;
  const transition = document.startViewTransition(async () => {
    if (skipped) return;
    begun = true;
    const ready = new Promise<void>(resolve => {
      pageIsReady = resolve;
    });
    tell();
    await Promise.race([ready, pause(READY_MS)]);
    after();
  });
  const late = setTimeout(() => {
    if (begun) return;
    skipped = true;
    transition.skipTransition();
    plainly();
  }, START_MS);
  await transition.finished.catch(() => {});
  clearTimeout(late);
  if (move === moves) delete root.dataset.pageMove;
}

export function navigate(to: string, { replace = false } = {}) {
  const address = siteAddress(to);
  if (handler?.(address)) return;
  const [path = '', anchor = ''] = address.split('#', 2);
  const before = location.pathname;
  const here = before + location.search;
  if ((path || here) === here && (!anchor || `#${anchor}` === location.hash)) {
    if (anchor) scrollToAnchor(anchor);
    return;
  }

  history[replace ? 'replaceState' : 'pushState'](null, '', address);
  const moved = location.pathname !== before;
  function after() {
    if (anchor) return scrollToAnchor(anchor, moved);
    window.scrollTo({ top: 0, behavior: 'instant' });
    if (!replace) giveFocus(document.querySelector('main h1') ?? document.querySelector('h1'));
  }
  if (!replace) return void withPageTransition(before, after);
  tell();
  setTimeout(after, SETTLE_MS);
}
