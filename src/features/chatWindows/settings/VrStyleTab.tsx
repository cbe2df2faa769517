/*
 * Makes a tab of the style cards by way of vrTab.
 */
import { StyleCards } from './StyleCards.tsx';
import { vrTab } from './tabs.tsx';

export default vrTab(StyleCards);
