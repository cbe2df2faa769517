import { openTab } from '../../services/pageEvents.ts';
import { scrollToAnchor } from '../widgets/navigation.ts';
import { placeOf } from './index.ts';

const TAB = 'account';

/** Whether this build has the page on which a streamer signs in to their Sendaro account. */
export const canSignInToAccount = () => placeOf(TAB) !== undefined;

export function openAccountSignIn() {
  openTab(TAB);
  void scrollToAnchor('sendaro-account');
}
