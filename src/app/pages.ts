import type { ComponentType } from 'react';
import { NAV_ITEMS, tabsOf } from '../components/nav/index.ts';
import { onDemand } from '../services/onDemand.ts';

/** What each tab of the navigation draws. */
export const PAGES: ReadonlyMap<string, () => ComponentType> = new Map(
  NAV_ITEMS.flatMap(tabsOf).flatMap(({ key, load }) => (load ? [[key, onDemand(key, load)]] : [])),
);
