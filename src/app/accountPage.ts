import { placeOf } from '../components/nav/index.ts';
import { scrollToAnchor } from '../components/widgets/navigation.ts';
import { openTab } from './pageEvents.ts';

const TAB = 'account';

/** Whether this build has the page on which a streamer signs in to their Sendaro account. */
export const canSignInToAccount = () => placeOf(TAB) !== undefined;

export function openAccountSignIn() {
  openTab(TAB);
  void scrollToAnchor('sendaro-account');
}
