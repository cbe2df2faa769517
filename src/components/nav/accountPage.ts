import { placeOf } from './index.ts';
import { openTabAt } from './openTabAt.ts';

const TAB = 'account';

/** Whether this build has the page on which a streamer signs in to their Sendaro account. */
export const canSignInToAccount = () => placeOf(TAB) !== undefined;

export function openAccountSignIn() {
  openTabAt(TAB, 'sendaro-account');
}
