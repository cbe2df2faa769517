/*
 * Builds a lookup once, at load, from each navigation tab that has a loader to the page that draws
 * it.
 */
import type { ComponentType } from 'react';
import { NAV_ITEMS, tabsOf } from '../components/nav/index.ts';
import { onDemand } from '../services/onDemand.ts';

interface DrawnPage {
  /** The first of its tabs. */
  key: string;
  component: () => ComponentType<{ tab: string }>;
}

/** What each tab of the navigation draws. */
export const PAGES: ReadonlyMap<string, DrawnPage> = (() => {
  // Keyed by the loader's identity: two separate functions importing one module would make two
  // pages.
  const pages = new Map<unknown, DrawnPage>();
  const byTab = new Map<string, DrawnPage>();
  for (const { key, load } of NAV_ITEMS.flatMap(tabsOf)) {
    if (!load) continue;
    const page = pages.get(load) ?? { key, component: onDemand(key, load) };
    pages.set(load, page);
    byTab.set(key, page);
  }
  return byTab;
})();
