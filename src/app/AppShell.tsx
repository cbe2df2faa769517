/*
 * Puts the main window together: it works out the open tab, hands rail, top bar, preview and page
 * to Frame, and lays the search palette, the news and the messages over them. The tab and whether
 * the page is shown come from the stores in navigation, and everything that moves the user goes
 * back through navigation. The window's own state is just whether the search is open. Heavy parts
 * are fetched through onDemand and wait in a Suspense of their own, so the rest of the window
 * stands meanwhile.
 */
import {
  type RefObject,
  Suspense,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { isCommandKey } from '../components/controls/keys.ts';
import {
  ConfirmDialog,
  closeMenus,
  keepFocus,
  Toaster,
  TooltipLayer,
  toast,
} from '../components/layers/index.ts';
import { HOME_TAB, NavRail, navSections, placeOf, useRail } from '../components/nav/index.ts';
import { useUnreadCount } from '../components/notifications/index.ts';
import { CommandPalette, useTabSwitchAnimation } from '../components/palette/index.ts';
import { useNewsBadges, useUpdatesFeed, WhatsNew } from '../components/updates/index.ts';
import { isSourceRun, SOURCE_RUN_TABS } from '../experimental.ts';
import { ProfileChip } from '../features/chat/profiles/ProfileChip.tsx';
import { SetupChecklist, useSetupChecklist } from '../features/setup/index.ts';
import { StreamerModeBar } from '../features/streamerMode/index.ts';
import { t } from '../i18n/index.ts';
import { useFrame } from '../live/index.tsx';
import { useStreamAppWords } from '../live/useStreamAppWords.ts';
import { isRemoteMode } from '../services/address.ts';
import { useAppInfo } from '../services/appInfo.ts';
import { pressNothingTwice } from '../services/doubleClicks.ts';
import { onDemand } from '../services/onDemand.ts';
import { listen } from '../services/pageEvents.ts';
import { useLatest } from '../services/useLatest.ts';
import { Frame } from './Frame.tsx';
import type { Navigation } from './navigation.ts';
import { PageArea } from './PageArea.tsx';
import { Swatches } from './Swatches.tsx';
import { selectPageOnly } from './selectPage.ts';
import type { StageProps } from './stage/Stage.tsx';
import { TopBar } from './TopBar.tsx';

/**
 * Made outside the component, so that the rail gets the same function at every drawing.
 */
const profileChip = (item: string) => <ProfileChip item={item} />;

/** With every chat style and its fonts, it is the heaviest part of the window. */
const loadStage = onDemand('stage', () => import('./stage/Stage.tsx'));

const loadHelp = onDemand('helpBubble', () => import('../features/help/HelpBubble.tsx'));

/**
 * The loader is called while this is drawn, so a remote window, which leaves Help out, never calls
 * it.
 */
function Help() {
  const HelpBubble = loadHelp();
  return <HelpBubble />;
}

const loadBugReport = onDemand('bugReport', () => import('../features/bugReport/BugReportForm.tsx'));

/** Loaded with the first report, and kept: it remembers what was typed. */
function BugReport() {
  // Null means that no report was asked for yet. Closing sets false and never null, because null
  // would take the form out of the tree and lose what was typed.
  const [open, setOpen] = useState<boolean | null>(null);
  // What listen returns goes to React as the clean-up of the effect.
  useEffect(() => listen('sendaro:report-bug', () => setOpen(true)), []);
  if (open === null) return null;
  const BugReportForm = loadBugReport();
  return <BugReportForm open={open} onClose={() => setOpen(false)} />;
}

/**
 * A component of its own, so that the loader is called below the Suspense and only for a tab that
 * has a preview.
 */
function Preview(props: StageProps) {
  const Stage = loadStage();
  return <Stage {...props} />;
}

/**
 * The listener is added once, but calls the toggle of the latest drawing. Bound to the first one,
 * it would go on seeing the search as closed.
 */
function useSearchKey(toggle: () => void) {
  const latest = useLatest(toggle);
  useEffect(() => {
    function onKey(event: KeyboardEvent) {
      // A shortcut that is being recorded may be this very one.
      const isRecorded = event.target instanceof Element && event.target.closest('[data-recording]');
      if (!isCommandKey(event, 'k') || isRecorded) return;
      event.preventDefault();
      // A held key repeats and would flicker the search open and shut. The default is prevented
      // before this check, so the browser does not act on the repeats either.
      if (!event.repeat) latest.current();
    }
    // On the way down: menus and dialogs keep their keys to themselves.
    window.addEventListener('keydown', onKey, true);
    // The third argument must be the same as when adding: without it the capturing listener would
    // stay.
    return () => window.removeEventListener('keydown', onKey, true);
  }, []);
}

/** Nothing interrupts somebody's first steps. */
function News(props: { tab: string; openTab: (tab: string) => void }) {
  // AppShell draws SetupChecklist itself, so a hook called there would run above it; here it runs
  // below.
  const { showStage } = useSetupChecklist();
  return <WhatsNew {...props} isHeld={showStage} />;
}

/** Past the page list and the top bar: there are some forty stops in them. Seen only by whoever gets there by keyboard. */
const SkipLink = ({ page }: { page: RefObject<HTMLElement | null> }) => (
  <button
    type="button"
    className="skip-link ui-btn"
    onClick={() => {
      // Empty while the page is hidden and the preview has the window to itself.
      if (!page.current) return;
      // A main element takes no focus by itself. With -1 a script may focus it, without one more
      // stop for the Tab key.
      page.current.tabIndex = -1;
      page.current.focus();
    }}
  >
    {t('Skip to the page')}
  </button>
);

/** The main window. It draws itself anew when another page opens, never for what the server sends. */
export function AppShell({ navigation }: { navigation: Navigation }) {
  const info = useAppInfo();
  const sourceRun = isSourceRun(info);
  const opened = useSyncExternalStore(navigation.tab.subscribe, navigation.tab.shown);
  // A build that was run from source may have left its tab behind.
  const tab = info.packaged && SOURCE_RUN_TABS.has(opened) ? HOME_TAB : opened;
  const pageShown = useSyncExternalStore(navigation.pageShown.subscribe, navigation.pageShown.shown);
  const { Sources: obsSources } = useStreamAppWords();
  const sections = navSections(sourceRun, { obsSources });
  const rail = useRail(tab, navigation.open);
  // Undefined for a tab without a preview; Frame then gives the page the whole width.
  const preview = placeOf(tab)?.tab.preview;
  const [searching, setSearching] = useState(false);
  const newFor = useNewsBadges();
  const unreadStreams = useUnreadCount('analytics');
  useUpdatesFeed();
  const shell = useRef<HTMLDivElement>(null);
  const page = useRef<HTMLElement>(null);
  useTabSwitchAnimation(shell);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tab begins at its top, also of the same page.
  useLayoutEffect(() => {
    // Tabs that share a key in PageArea keep the same main element, and with it the scroll
    // position of the tab before. A layout effect sets it back before the browser paints, so no
    // jump is seen.
    page.current?.scrollTo(0, 0);
    // In a low window, page and preview scroll together.
    page.current?.parentElement?.scrollTo(0, 0);
  }, [tab]);
  useEffect(keepFocus, []);
  // An alert goes straight to a toast and is kept in no state here.
  useFrame('relayAlert', ({ text, tone }) => toast(text, tone));
  useEffect(selectPageOnly, []);
  useEffect(pressNothingTwice, []);
  // An open search is simply closed. Otherwise closeMenus runs first and its result becomes the
  // new state, so the search stays shut when that is false.
  useSearchKey(() => setSearching(!searching && closeMenus()));

  // Help and the bug report are left out in remote mode. Their Suspense has no fallback: nothing
  // stands in their place until they are there.
  return (
    <Swatches>
      <SetupChecklist>
        <SkipLink page={page} />
        <Frame
          ref={shell}
          tab={tab}
          rail={
            pageShown && (
              <NavRail
                rail={rail}
                sections={sections}
                newFor={newFor}
                profileChip={profileChip}
                unreadFor={item => (item === 'analyticsStreams' ? unreadStreams : 0)}
              />
            )
          }
          notice={<StreamerModeBar />}
          topBar={
            <TopBar
              tab={tab}
              navigation={navigation}
              withLogo={!pageShown}
              onSearch={() => setSearching(true)}
            />
          }
          preview={
            preview && (
              <Suspense>
                <Preview
                  tab={tab}
                  preview={preview}
                  pageShown={pageShown}
                  onTogglePage={navigation.togglePage}
                />
              </Suspense>
            )
          }
          page={pageShown && <PageArea ref={page} tab={tab} />}
        />
        <CommandPalette
          open={searching}
          onClose={() => setSearching(false)}
          sections={sections}
          sourceRun={sourceRun}
        />
        <News tab={tab} openTab={navigation.open} />
      </SetupChecklist>
      {!isRemoteMode && (
        <Suspense>
          <Help />
        </Suspense>
      )}
      {!isRemoteMode && (
        <Suspense>
          <BugReport />
        </Suspense>
      )}
      <Toaster />
      <ConfirmDialog />
      <TooltipLayer />
    </Swatches>
  );
}
