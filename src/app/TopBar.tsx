/*
 * Draws the row above the page: title and guide link at the left, the tools at the right. The open
 * tab is looked up with placeOf, which gives the page and the part of it that the title, the
 * tutorial and the song watch go by. Opening a tab also has effects outside the row: the view is
 * reported, the document gets its title and the new page is announced. Tools that need more than
 * the tab fetch it in small components of their own.
 */
import { CirclePlay, Search } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { LogoTile } from '../components/motion/index.ts';
import { HOME_TAB, placeOf } from '../components/nav/index.ts';
import { NotificationCenter } from '../components/notifications/index.ts';
import { TestMode } from '../components/testMode/index.ts';
import {
  AccountButton,
  ObsScriptRestartNotice,
  ProblemsPopover,
  SetupChecklistPopover,
  UpdateReadyBanner,
} from '../components/topbar/index.ts';
import { useCloudLink } from '../features/account/cloudLink.ts';
import { PlatformsPanel } from '../features/platforms/index.ts';
import { openSetup, useSetupChecklist } from '../features/setup/index.ts';
import { useMask } from '../features/streamerMode/index.ts';
import { englishOf, t } from '../i18n/index.ts';
import { useLive, useSetting } from '../live/index.tsx';
import { useAccounts } from '../live/useAccounts.ts';
import { useSongWatch } from '../live/useSongWatch.ts';
import { useStreamAppWords } from '../live/useStreamAppWords.ts';
import { sayAgain } from '../services/say.ts';
import { sitePageUrl } from '../services/siteApi.ts';
import { isMac } from '../services/system.ts';
import { trackPageView } from '../services/usageReports.ts';
import { whenCalm } from '../services/whenCalm.ts';
import type { Navigation } from './navigation.ts';
import { useProblems } from './useProblems.ts';

interface TopBarProps {
  tab: string;
  navigation: Navigation;
  /** The rail, which carries the logo, is away. */
  withLogo: boolean;
  onSearch: () => void;
}

function usePageTitle(tab: string) {
  const place = placeOf(tab);
  const { Sources } = useStreamAppWords();
  useEffect(() => {
    // A page and its tab may bear the same name; the Set then leaves it once in the report. A tab
    // without a place is reported with an empty title.
    const labels = place ? [place.item.label, place.tab.label] : [];
    trackPageView(tab, [...new Set(labels.map(englishOf))].join(' · '));
  }, [tab, place]);
  // The name of this page comes from useStreamAppWords rather than from its label.
  const title = tab === 'obsSources' ? Sources : t(place?.item.label);
  // Empty for a page without tabs, which would otherwise show a second name beside its title.
  const part = place?.item.tabs ? t(place.tab.label) : '';
  const isFirst = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page is told as it opens.
  useEffect(() => {
    // With a part it reads "part - title - Sendaro"; an empty part is filtered out, together with
    // its dash.
    document.title = [part, title, 'Sendaro'].filter(Boolean).join(' - ');
    const wasFirst = isFirst.current;
    isFirst.current = false;
    // The page that the window starts with is not announced, only later ones. What whenCalm
    // returns becomes the clean-up, which React runs when the next tab opens.
    return wasFirst ? undefined : whenCalm(() => sayAgain(part || title));
  }, [tab]);
  return { title, part };
}

function Account() {
  const { link } = useCloudLink();
  // Empty unless signed in; the button then has the name of a connected account to fall back on,
  // Twitch first.
  const email = link?.signedIn ? link.email : '';
  const mask = useMask('email');
  const twitch = useLive('twitchAuth', ({ user }) => user?.display_name || user?.login);
  const { youtube, kick, instagram } = useAccounts();
  return (
    <AccountButton
      email={email}
      shownEmail={mask(email)}
      fallbackName={twitch || youtube || kick || instagram}
    />
  );
}

function SetupPill({ navigation }: Pick<TopBarProps, 'navigation'>) {
  const checklist = useSetupChecklist();
  // Ends on the home tab, whichever page was open when the setup was taken up again.
  function resume() {
    checklist.resume();
    openSetup();
    navigation.open(HOME_TAB);
  }
  return <SetupChecklistPopover checklist={checklist} onResume={resume} onOpenTab={navigation.open} />;
}

/** The first setup sends its own test, and sees to the lock by itself. Tests that are unlocked otherwise always show. */
function Tests({ tab }: Pick<TopBarProps, 'tab'>) {
  const { showStage } = useSetupChecklist();
  const isSetupsOwn = useSetting('setupTestUnlock');
  // Tests count as locked in production mode, and also when it was the setup that unlocked them.
  // With both settings off they were unlocked by other means, and the button shows even during the
  // setup.
  const isLocked = useSetting('productionMode') || isSetupsOwn;
  return showStage && tab === HOME_TAB && isLocked ? null : <TestMode />;
}

/** The row above the page: where the streamer is, what needs them, and what they reach from everywhere. */
export function TopBar({ tab, navigation, withLogo, onSearch }: TopBarProps) {
  const { title, part } = usePageTitle(tab);
  const place = placeOf(tab);
  // A hook may not be called conditionally, so the condition goes in as its argument: true on
  // music tabs that have a preview.
  useSongWatch(place?.item.key === 'music' && place.tab.preview !== undefined);
  // A tutorial of the tab itself goes before that of its page.
  const tutorial = place?.tab.tutorial ?? place?.item.tutorial;
  // useProblems is called within the markup below. That works because nothing around it is
  // conditional, and it must stay so. The guide link is left out along with the rail, as the page
  // it explains is hidden then.
  return (
    <header className="app-bar">
      {withLogo && <LogoTile size={32} />}
      <div className="app-bar-title">
        <h1>{title}</h1>
        {part && <span className="app-bar-part">{part}</span>}
        {tutorial && !withLogo && (
          <a
            className="app-bar-guide"
            href={sitePageUrl(`/tutorials/${tutorial}`)}
            target="_blank"
            rel="noopener"
          >
            <CirclePlay size={14} aria-hidden="true" />
            {t('How to use this')}
          </a>
        )}
      </div>
      <div className="app-bar-tools">
        <ProblemsPopover problems={useProblems(navigation.open)} />
        <SetupPill navigation={navigation} />
        <ObsScriptRestartNotice />
        <UpdateReadyBanner />
        <button
          type="button"
          className="ui-topbtn"
          aria-label={t('Search')}
          title={t('Search features, settings and sections ({keys})', { keys: isMac ? '⌘K' : 'Ctrl+K' })}
          onClick={onSearch}
        >
          <Search size={14} aria-hidden="true" />
          <span className="bar-spare">{t('Search')}</span>
        </button>
        <PlatformsPanel />
        <Tests tab={tab} />
        <NotificationCenter onNavigate={navigation.follow} />
        {placeOf('account') && <Account />}
      </div>
    </header>
  );
}
