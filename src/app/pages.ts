import { type ComponentType, lazy } from 'react';
import { retryChunkLoad } from '../boot/chunks.ts';
import type { LoadPage } from '../boot/pages.ts';

/** What each tab of the navigation draws. Pages that are one module with several tabs read the tab themselves. */
const LOADERS: Record<string, LoadPage> = {
  obsSources: () => import('../overlay/sources/ObsSourcesPage.tsx'),
  appearance: () => import('../overlay/settings/LookTab.tsx'),
  layout: () => import('../overlay/settings/LayoutTab.tsx'),
  type: () => import('../overlay/settings/TypeTab.tsx'),
  animation: () => import('../overlay/settings/AnimationTab.tsx'),
  events: () => import('../overlay/settings/events/EventsTab.tsx'),
  keywords: () => import('../overlay/settings/WordsTab.tsx'),
  sounds: () => import('../overlay/settings/SoundsTab.tsx'),
  censor: () => import('../overlay/settings/censor/CensorTab.tsx'),

  about: () => import('../settings/panels/AboutPage.tsx'),
  dashboard: () => import('../settings/panels/VrDashboardPanel.tsx'),
  language: () => import('../settings/panels/LanguagePage.tsx'),
  streamerMode: () => import('../privacy/StreamerModePage.tsx'),
};

const loaded = new Map<string, ComponentType>();

/** The page of a tab. One whose script didn't arrive is asked for anew the next time. */
export function pageOf(tab: string): ComponentType | undefined {
  const load = Object.hasOwn(LOADERS, tab) ? LOADERS[tab] : undefined;
  if (!load || loaded.has(tab)) return loaded.get(tab);
  const page = lazy(() =>
    retryChunkLoad(tab, load).catch(error => {
      loaded.delete(tab);
      throw error;
    }),
  );
  loaded.set(tab, page);
  return page;
}
