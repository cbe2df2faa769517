/*
 * Makes a tab of the filter cards by way of vrTab.
 */
import { FilterCards } from './FilterCards.tsx';
import { vrTab } from './tabs.tsx';

export default vrTab(FilterCards);
