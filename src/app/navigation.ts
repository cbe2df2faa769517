import type { NoticeLink } from '#shared/contract/notifications.ts';
import { HOME_TAB, isFullWidthTab, NAV_ITEMS, placeOf, tabsOf } from '../components/nav/index.ts';
import { revealSearchHit } from '../components/palette/index.ts';
import { openStream } from '../features/analytics/index.ts';
import { openSetup } from '../features/setup/index.ts';
import { createSlices } from '../live/slice.ts';
import { listen, tell } from '../services/pageEvents.ts';
import { keep, recall } from '../services/stored.ts';

const REMEMBERED = 'sendaro.tab';
/** The action that the library opens with: it may not be drawn yet. */
const ACTION = 'actions:open';

/** Names from older versions, which stored notices still carry. */
const RENAMED = new Map([['sendaroHistory', 'analyticsStreams']]);
const currentName = (tab: string) => (RENAMED.get(tab) ?? tab).replace(/^ostrellBot/, 'sendaroBot');

/** Names that open a dialog and leave the page as it is. */
const DIALOGS = new Set(['connections', 'sendaroRelay']);

/** "Settings…" of the Mac's menu opens the languages, which are no page while there is only one. */
const SETTINGS = 'language';

/** The setup of what streams opens on the start page. */
const SETUP = 'sendaroObs';

/** The page that a key leads to: an entry's key means its first page, an unknown one the start page. */
function tabFor(key: string) {
  const name = currentName(key);
  if (placeOf(name)) return name;
  const item = NAV_ITEMS.find(one => one.key === name);
  if (item) return tabsOf(item)[0]!.key;
  return name === SETTINGS ? 'dataManager' : HOME_TAB;
}

/** Which page of the main window is open. */
export function createNavigation() {
  const start = tabFor(recall(REMEMBERED) ?? HOME_TAB);
  const { tab, pageShown } = createSlices({
    tab: placeOf(start)?.item.action ? HOME_TAB : start,
    /** Off while the streamer looks at nothing but the live preview. */
    pageShown: true,
  });

  function show(next: string) {
    pageShown.set(true);
    tab.set(next);
    keep(REMEMBERED, next);
  }

  function open(key: string) {
    const name = currentName(key);
    if (DIALOGS.has(name)) return tell('sendaro:open-connections');
    if (name === SETUP) {
      openSetup();
      return show(HOME_TAB);
    }
    const action = placeOf(name)?.item.action;
    if (action) return action();
    // Whoever presses Home there looks for what the setup stands in front of.
    if (name === HOME_TAB && tab.now() === HOME_TAB) tell('sendaro:close-setup');
    show(tabFor(key));
  }

  const stops = [
    listen('sendaro:open-tab', detail => {
      if (typeof detail?.tab !== 'string' || !detail.tab) return;
      open(detail.tab);
      if (detail.section) revealSearchHit(detail.section, detail.box);
    }),
    listen('sendaro:open-account', () => open('account')),
  ];

  return {
    tab,
    pageShown,
    open,
    /** Where a notice leads. */
    follow(link: NoticeLink) {
      if ('connections' in link) return tell('sendaro:open-connections', { platform: link.connections });
      if (link.sessionId) return openStream(Number(link.sessionId));
      open(link.tab);
      if (link.actionId) {
        keep(ACTION, link.actionId);
        tell(ACTION);
      }
    },
    /** Only pages that stand beside the preview can make way for it. */
    togglePage() {
      if (!isFullWidthTab(tab.now())) pageShown.set(!pageShown.now());
    },
    stop() {
      for (const stop of stops) stop();
    },
  };
}
export type Navigation = ReturnType<typeof createNavigation>;
