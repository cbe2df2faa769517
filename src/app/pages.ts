import { type ComponentType, lazy } from 'react';
import { retryChunkLoad } from '../boot/chunks.ts';
import type { LoadPage } from '../boot/pages.ts';

/** What each tab of the navigation draws. Pages that are one module with several tabs read the tab themselves. */
const LOADERS: Record<string, LoadPage> = {
  about: () => import('../settings/panels/AboutPage.tsx'),
  language: () => import('../settings/panels/LanguagePage.tsx'),
  streamerMode: () => import('../privacy/StreamerModePage.tsx'),
};

export const PAGES: ReadonlyMap<string, ComponentType> = new Map(
  Object.entries(LOADERS).map(([tab, load]) => [tab, lazy(() => retryChunkLoad(tab, load))]),
);
