/** All settings of a chat window, for a window that shows them at once. */
export { GiftAlertCards } from './settings/AlertsTab.tsx';
export { ChatWindowSource } from './settings/ChatWindowSource.tsx';
export { FilterCards } from './settings/FilterCards.tsx';
export { LayoutCards } from './settings/LayoutCards.tsx';
export { StyleCards } from './settings/StyleCards.tsx';
export type { WindowKey } from './settings/section.ts';
export { WindowCards } from './settings/WindowCards.tsx';
