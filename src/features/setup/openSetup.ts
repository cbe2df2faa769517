import { tell } from '../../services/pageEvents.ts';

/** Home may not be drawn yet when it is asked for. */
let isAsked = false;

/** Has Home open the setup of what streams and where to. Whoever calls it shows Home, too. */
export function openSetup() {
  isAsked = true;
  tell('sendaro:open-setup');
}

/** True once for each time that somebody asked. */
export function takeOpenSetup() {
  const wasAsked = isAsked;
  isAsked = false;
  return wasAsked;
}
