/*
 * Makes a tab of the window cards by way of vrTab.
 */
import { vrTab } from './tabs.tsx';
import { WindowCards } from './WindowCards.tsx';

export default vrTab(WindowCards);
