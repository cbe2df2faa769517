/**
 * Reports one visit to `/api/visit`: presses on links and buttons, how long the page was shown and
 * how far down it was seen. A press is put into words and sent at once, while time and depth
 * gather in variables of `trackVisit` and go out when the page is hidden or left. Both figures are
 * running totals, so a later report includes what an earlier one held. The returned function
 * removes the listeners and sends no last report.
 */
const MOST_NAME = 60;
const MOST_DETAIL = 120;
const FIELDS = 'input, textarea, select, [contenteditable], [data-no-track]';

const nameOf = (element: Element) =>
  (element.ariaLabel || element.textContent || element.getAttribute('title') || '')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, MOST_NAME);

/** What a press on a link says: what was done, and its detail. Null for one that leads nowhere on the web. */
function linkWords(link: HTMLAnchorElement, name: string): [done: string, detail: string] | null {
  const { protocol, origin, hostname, pathname } = link;
  // Has to come before the test for http, which would turn a mail link into null.
  if (protocol === 'mailto:') return ['outbound', 'email'];
  if (!/^https?:$/.test(protocol)) return null;
  if (origin !== location.origin) return ['outbound', `${hostname.replace(/^www\./, '')} (${name})`];
  const detail = name ? `${name} → ${pathname}` : pathname;
  if (pathname === '/download/windows' || /^\/download\/.*\.exe$/i.test(pathname))
    return ['download', detail];
  return [pathname === '/signup' ? 'signup' : 'click', detail];
}

/**
 * Looks upward from the pressed element, so an icon inside a button counts as the button. Anything
 * within a field or `data-no-track` gives null, and `data-track` wins over what a link would say.
 */
function pressWords(target: Element): [done: string, detail: string] | null {
  const element = target.closest<HTMLElement>('a[href], button, [role="button"], [data-track]');
  if (!element || target.closest(FIELDS)) return null;
  const name = nameOf(element);
  const { track, trackDetail } = element.dataset;
  if (track) return [track, trackDetail ?? name];
  if (element instanceof HTMLAnchorElement) return linkWords(element, name);
  return name ? ['click', name] : null;
}

/** Follows one visit of the service's website. The app itself never starts one. Answers what ends it. */
export function trackVisit(id: string) {
  let shownMs = 0;
  // 0 means hidden, and `settle` then adds no time.
  let shownSince = document.hidden ? 0 : performance.now();
  let deepest = 0;

  const send = (event: object) =>
    void fetch('/api/visit', {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ id, ...event }),
      keepalive: true,
      credentials: 'same-origin',
    }).catch(() => {});

  /** Up to now; what follows is counted anew. */
  function settle() {
    // Shown for 3 s, hidden, then shown for 2 s makes 5000 in all, because the hidden stretch has
    // no start.
    if (shownSince) shownMs += performance.now() - shownSince;
    shownSince = document.hidden ? 0 : performance.now();
    return { a: Math.round(shownMs), y: deepest };
  }
  function onVisibility() {
    const so = settle();
    if (document.hidden) send({ t: 'ping', ...so });
  }
  function onScroll() {
    const { scrollHeight } = document.documentElement;
    // Counts the lower edge of the window: 1200 scrolled plus 800 in view on a page of 4000 is 50.
    const seen = ((scrollY + innerHeight) / Math.max(scrollHeight, 1)) * 100;
    deepest = Math.max(deepest, Math.min(100, Math.round(seen)));
  }
  function onClick({ target }: MouseEvent) {
    const words = target instanceof Element ? pressWords(target) : null;
    if (words) send({ t: 'act', n: words[0], d: words[1].slice(0, MOST_DETAIL) });
  }
  const onLeave = () => send({ t: 'leave', ...settle() });

  // Listens in the capture phase, so a handler further down that stops the event does not hide the
  // press.
  document.addEventListener('click', onClick, true);
  document.addEventListener('visibilitychange', onVisibility);
  addEventListener('scroll', onScroll, { passive: true });
  addEventListener('pagehide', onLeave);
  return () => {
    document.removeEventListener('click', onClick, true);
    document.removeEventListener('visibilitychange', onVisibility);
    removeEventListener('scroll', onScroll);
    removeEventListener('pagehide', onLeave);
  };
}
