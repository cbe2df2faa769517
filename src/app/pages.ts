import type { ComponentType } from 'react';
import { onDemand } from '../boot/onDemand.ts';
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

export const PAGES: ReadonlyMap<string, () => ComponentType> = new Map(
  Object.entries(LOADERS).map(([tab, load]) => [tab, onDemand(tab, load)]),
);
