import { placeOf } from './index.ts';
import { openTabAt } from './openTabAt.ts';

const TAB = 'account';

/** Whether this build has the page on which a streamer signs in to their Sendaro account. */
export const canSignInToAccount = () => placeOf(TAB) !== undefined;

let goOn: (() => void) | undefined;

/** `next`: where the streamer wanted to go, once they have signed in. */
export function openAccountSignIn(next?: () => void) {
  goOn = next;
  openTabAt(TAB, 'sendaro-account');
}

/** For the page itself: they have, or they went elsewhere. */
export function endAccountSignIn(isSignedIn: boolean) {
  const next = goOn;
  goOn = undefined;
  if (isSignedIn) next?.();
}
