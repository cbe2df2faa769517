import { type Ref, Suspense } from 'react';
import { LogoMark } from '../components/motion/index.ts';
import { placeOf } from '../components/nav/index.ts';
import { ProfileOverridesCard } from './ProfileOverridesCard.tsx';
import { PAGES } from './pages.ts';
import { useLive } from './state/index.tsx';

const Loading = () => (
  <div className="app-loading">
    <LogoMark size={32} />
  </div>
);

/** The page of the open tab. */
export function PageArea({ tab, ref }: { tab: string; ref: Ref<HTMLElement> }) {
  // Before that a page would show the defaults as if the streamer had chosen them.
  const loaded = useLive('loaded');
  const Page = PAGES.get(tab);
  return (
    <main ref={ref} key={tab} className="app-page">
      {placeOf(tab)?.item.key === 'overlay' && <ProfileOverridesCard />}
      <Suspense fallback={<Loading />}>{loaded ? Page && <Page /> : <Loading />}</Suspense>
    </main>
  );
}
