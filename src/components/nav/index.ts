export { CountBadge, countText, NewBadge, type NewsKind } from './badges.tsx';
export { ICONS, type IconKey } from './icons.ts';
export { NavRail } from './NavRail.tsx';
export { HOME_TAB, isFullWidthTab, NAV_ITEMS, navSections, type Place, placeOf, tabsOf } from './pages.ts';
export type { ModuleTab, NavItem, NavSection } from './sections.ts';
export { TUTORIALS } from './tutorials.ts';
export { type Rail, useRail } from './useRail.ts';
