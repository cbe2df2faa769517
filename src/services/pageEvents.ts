import type { PreflightReport } from '#shared/contract/preflight.ts';

/** What parts of the window ask of each other without knowing who answers. The main process sends some of them too. */
export interface PageEvents {
  /**
   * `section`: a heading or label on the page, in English, that is shown and opened. `box`: the label of what the
   * streamer comes to fill in there.
   */
  'sendaro:open-tab': { tab: string; section?: string; box?: string };
  'sendaro:open-account': undefined;
  'sendaro:whats-new': undefined;
  /** Home opens the setup. */
  'sendaro:open-setup': undefined;
  'sendaro:close-setup': undefined;
  'sendaro:run-preflight': undefined;
  /** Shows what is to mend. */
  'sendaro:show-preflight': undefined;
  /** One that somebody else had made. */
  'sendaro:preflight-report': PreflightReport;
  /** The search didn't find what it leads to: it may be in a folded card. */
  'sendaro:look-inside': undefined;
  /** A platform's own view, "more" for those that are rarely used, or the whole list. */
  'sendaro:open-connections': { platform?: string } | undefined;
  /** The page with every choice about notices, at one kind of them. */
  'notifications:focus': { kind: string | null };
  /** Adds a place to stream to: that platform, or one from the whole list. */
  'sendaro:add-platform': { platform?: string } | undefined;
  /** Opens the help chat: at a question by its id, at "new", or at the list of all. */
  'sd-inbox': string | number | undefined;
  'sendaro:report-bug': undefined;
  /** A bug report has been sent. */
  'sd-bug-sent': undefined;
  /** A notice that leads to one action, whose id is kept under this name. */
  'actions:open': undefined;
  /** One stream of the analytics, whose id is kept too. */
  'analytics:session-target': { sessionId: number };
  'analytics:open-viewer': { platform: string; user: string; userId?: string | null };
}
type Name = keyof PageEvents;

export const tell = <Event extends Name>(
  event: Event,
  ...[detail]: undefined extends PageEvents[Event]
    ? [detail?: PageEvents[Event]]
    : [detail: PageEvents[Event]]
) => void window.dispatchEvent(new CustomEvent(event, { detail }));

/** Answers what stops listening. The detail may come from outside the pages. */
export function listen<Event extends Name>(event: Event, listener: (detail: PageEvents[Event]) => void) {
  const passOn = (sent: globalThis.Event) => listener((sent as CustomEvent<PageEvents[Event]>).detail);
  window.addEventListener(event, passOn);
  return () => window.removeEventListener(event, passOn);
}

export const openTab = (tab: string, section?: string, box?: string) =>
  tell('sendaro:open-tab', { tab, section, box });
