/*
 * Makes a tab of the layout cards by way of vrTab.
 */
import { LayoutCards } from './LayoutCards.tsx';
import { vrTab } from './tabs.tsx';

export default vrTab(LayoutCards);
