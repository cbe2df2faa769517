import { SOURCE_RUN_NAV_ITEMS } from '../../experimental.ts';
import { type ModuleTab, type NavItem, type NavSection, SECTIONS } from './sections.ts';

/**
 * The sections that this build shows. What isn't ready for everyone shows in a source run only. `names` has labels
 * that depend on the streamer's own programs.
 */
export function navSections(
  sourceRun: boolean,
  names: Readonly<Record<string, string>> = {},
): readonly NavSection[] {
  const shown = (item: NavItem) => sourceRun || !SOURCE_RUN_NAV_ITEMS.has(item.key);
  const named = (item: NavItem) => ({ ...item, label: names[item.key] ?? item.label });
  return SECTIONS.map(section => ({ ...section, items: section.items.filter(shown).map(named) })).filter(
    ({ items }) => items.length > 0,
  );
}

export const tabsOf = (item: NavItem): readonly ModuleTab[] => item.tabs ?? [item];

export const NAV_ITEMS: readonly NavItem[] = SECTIONS.flatMap(({ items }) => items);

export interface Place {
  section: NavSection;
  item: NavItem;
  tab: ModuleTab;
}

const PLACES = new Map<string, Place>();
for (const section of SECTIONS) {
  for (const item of section.items) {
    for (const tab of tabsOf(item)) if (!PLACES.has(tab.key)) PLACES.set(tab.key, { section, item, tab });
  }
}

/** Where a tab stands in the navigation; undefined for one that has no page. */
export const placeOf = (tab: string) => PLACES.get(tab);

/** The page that a fresh window opens, and that every unknown key leads to. */
export const HOME_TAB = [...PLACES.values()].find(({ item }) => !item.action)!.tab.key;

/** The page takes the whole width: nothing of it shows in the live preview. */
export const isFullWidthTab = (tab: string) => placeOf(tab)?.tab.preview === undefined;
