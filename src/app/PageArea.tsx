/*
 * Shows the page that PAGES holds for the open tab, with notes on profiles above it where the
 * overlay or music settings are concerned. On a full-width speech tab the setup wizard takes the
 * page's place for as long as its prompt is open.
 */
import { type Ref, Suspense } from 'react';
import { LogoMark } from '../components/motion/index.ts';
import { isFullWidthTab, placeOf } from '../components/nav/index.ts';
import { useReadAloudPrompt } from '../components/onboarding/index.ts';
import { SafeArea } from '../components/topbar/index.ts';
import { useLive } from '../live/index.tsx';
import { onDemand } from '../services/onDemand.ts';
import { ProfileOverridesCard, SharedMusicNote } from './ProfileOverridesCard.tsx';
import { PAGES } from './pages.ts';

const Loading = () => (
  <div className="app-loading">
    <LogoMark size={32} />
  </div>
);

const loadSpeechSetup = onDemand('speechSetup', () => import('../features/speech/setup/SetupWizard.tsx'));

function TabPage({ tab }: { tab: string }) {
  // Before that a page would show the defaults as if the streamer had chosen them.
  const isReady = useLive('loaded');
  // Called before the check below, so that it is not held back until the settings are there. A tab
  // that PAGES does not know draws nothing.
  const Page = PAGES.get(tab)?.component();
  if (!isReady) return <Loading />;
  return Page && <Page tab={tab} />;
}

/** The page of the open tab. */
export function PageArea({ tab, ref }: { tab: string; ref: Ref<HTMLElement> }) {
  const item = placeOf(tab)?.item.key;
  const onSpeechTab = item === 'tts' && isFullWidthTab(tab);
  const setup = useReadAloudPrompt(onSpeechTab);
  const SpeechSetup = loadSpeechSetup();
  // The key of the main element decides what React keeps: tabs with the same key in PAGES share
  // one page and its state, any other change of tab starts afresh.
  return (
    <main ref={ref} key={PAGES.get(tab)?.key ?? tab} className="app-page">
      <SafeArea name={`page ${tab}`} resetKey={tab}>
        {item === 'overlay' && <ProfileOverridesCard tab={tab} />}
        {item === 'music' && <SharedMusicNote tab={tab} />}
        <Suspense fallback={<Loading />}>
          {onSpeechTab && setup.isOpen ? <SpeechSetup onClose={setup.close} /> : <TabPage tab={tab} />}
        </Suspense>
      </SafeArea>
    </main>
  );
}
