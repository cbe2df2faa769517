import { type Ref, Suspense } from 'react';
import { LogoMark } from '../components/motion/index.ts';
import { placeOf } from '../components/nav/index.ts';
import { SafeArea } from '../components/topbar/index.ts';
import { ProfileOverridesCard } from './ProfileOverridesCard.tsx';
import { PAGES } from './pages.ts';
import { useLive } from './state/index.tsx';

const Loading = () => (
  <div className="app-loading">
    <LogoMark size={32} />
  </div>
);

function TabPage({ tab }: { tab: string }) {
  // Before that a page would show the defaults as if the streamer had chosen them.
  const isReady = useLive('loaded');
  const Page = PAGES.get(tab)?.();
  if (!isReady) return <Loading />;
  return Page && <Page />;
}

/** The page of the open tab. */
export const PageArea = ({ tab, ref }: { tab: string; ref: Ref<HTMLElement> }) => (
  <main ref={ref} key={tab} className="app-page">
    <SafeArea name={`page ${tab}`}>
      {placeOf(tab)?.item.key === 'overlay' && <ProfileOverridesCard />}
      <Suspense fallback={<Loading />}>
        <TabPage tab={tab} />
      </Suspense>
    </SafeArea>
  </main>
);
