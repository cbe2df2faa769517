import type { UsageEvent } from '#shared/contract/pages.ts';
import { ownWords } from '../i18n/index.ts';
import { APP_BASE, isRemoteMode } from './address.ts';
import { sendBeacon, sendKept } from './beacon.ts';
import { isInsideObs, readAddress } from './pageAddress.ts';

const BUFFER = 400;
const BATCH = 200;
const FLUSH_AFTER = 15_000;
const CLICKS_PER_VIEW = 60;
const LONGEST_LABEL = 60;

/** Never read: what somebody types, and anything near a password. */
const PRIVATE =
  'input:not([type=button], [type=submit], [type=reset], [type=checkbox], [type=radio]), textarea, select, [contenteditable]:not([contenteditable=false]), [data-usage-ignore]';
const CLICKABLE =
  'button, a[href], summary, [role=button], [role=switch], [role=tab], [role=menuitem], [role=option], [role=checkbox], [role=radio]';

interface View {
  path: string;
  label: string;
  shownMs: number;
  /** When the running stretch began; 0 while nobody looks. */
  since: number;
  clicks: number;
}

const isWatched = () => document.visibilityState === 'visible' && document.hasFocus();

const labelled = (control: HTMLElement) => {
  const label = document.getElementById(control.getAttribute('aria-labelledby') ?? '');
  return label?.textContent;
};

/**
 * What a control is called, in the app's own English words; empty for one whose click isn't counted. Names that the
 * streamer typed stand on buttons and in lists too, and stay here.
 */
function labelOf(target: EventTarget | null) {
  if (!(target instanceof Element) || target.closest(PRIVATE)) return '';
  if (target.closest('form')?.querySelector('input[type=password]')) return '';
  const control = target.closest<HTMLElement>(CLICKABLE);
  if (!control) return '';
  // biome-ignore lint/performance/useDomNodeTextContent: hidden text, such as the other words of a button that swaps them, is not its name.
  const names = [control.ariaLabel, labelled(control), control.title, control.innerText, control.textContent];
  const lines = names.find(name => name?.trim())?.split('\n') ?? [];
  const line = lines.map(text => ownWords(text.trim().replace(/\s+/g, ' '))).find(Boolean) ?? '';
  return line.length > LONGEST_LABEL ? `${line.slice(0, LONGEST_LABEL - 1)}…` : line;
}

/** Nothing here may ever disturb the page that it watches. */
function quietly(step: () => void) {
  return () => {
    try {
      step();
    } catch (error) {
      console.warn('[usage]', error);
    }
  };
}

function createUsageReports(on: boolean) {
  let events: UsageEvent[] = [];
  let flushing: ReturnType<typeof setTimeout> | null = null;
  let view: View | null = null;
  let listening = false;

  function record(event: Omit<UsageEvent, 'at'>) {
    events = [...events, { at: Date.now(), ...event }].slice(-BUFFER);
    flushing ??= setTimeout(() => flush(false), FLUSH_AFTER);
  }

  function flush(closing: boolean) {
    if (flushing) clearTimeout(flushing);
    flushing = null;
    const batch = events.slice(0, BATCH);
    events = events.slice(BATCH);
    if (!batch.length) return;
    const address = `${APP_BASE}/api/usage/events`;
    if (closing) sendBeacon(address, { events: batch });
    else sendKept(address, JSON.stringify({ events: batch }));
  }

  function pause() {
    if (!view?.since) return;
    view.shownMs += Date.now() - view.since;
    view.since = 0;
  }

  function resume() {
    if (view && !view.since && isWatched()) view.since = Date.now();
  }

  function endView() {
    if (!view) return;
    pause();
    const { path, label, shownMs } = view;
    record({ kind: 'view', path, label, ms: shownMs });
    view = null;
  }

  function click({ target }: MouseEvent) {
    if (!view || view.clicks >= CLICKS_PER_VIEW) return;
    const label = labelOf(target);
    if (!label) return;
    view.clicks++;
    record({ kind: 'click', path: view.path, label });
  }

  function listen() {
    if (listening) return;
    listening = true;
    document.addEventListener('click', event => quietly(() => click(event))(), true);
    document.addEventListener(
      'visibilitychange',
      quietly(() => (isWatched() ? resume() : pause())),
    );
    window.addEventListener('focus', quietly(resume));
    window.addEventListener('blur', quietly(pause));
    window.addEventListener(
      'pagehide',
      quietly(() => {
        endView();
        flush(true);
      }),
    );
  }

  return {
    /** A page of the main window was opened. `label` is English, whatever the page shows. */
    trackPageView(path: string, label = '') {
      if (!on || !path) return;
      listen();
      if (view?.path === path) {
        view.label = label || view.label;
        return;
      }
      endView();
      view = { path, label: label || path, shownMs: 0, since: 0, clicks: 0 };
      resume();
    },
    trackSetupStep(detail: string) {
      if (on && detail) record({ kind: 'setup', path: 'setup', label: 'Setup checklist', detail });
    },
    trackBrbTemplate(name: string) {
      if (!on || !name) return;
      record({ kind: 'setting', path: 'settings', label: 'BRB screen template', detail: name.slice(0, 40) });
    },
  };
}

/** Only the main window on the PC reports: no overlay, no other window, nothing inside OBS. */
function isMainWindow() {
  const { view, isSource } = readAddress();
  return typeof document !== 'undefined' && !isInsideObs() && !isRemoteMode && !view && !isSource;
}

export const { trackPageView, trackSetupStep, trackBrbTemplate } = createUsageReports(isMainWindow());
