/*
 * Fills in the user of a stored Twitch sign-in by a lookup with its own key, and saves the answer
 * only if the tokens are still the same afterwards.
 */
import type { Store } from '../../store/index.ts';
import { watchTokens } from '../lateAnswer.ts';
import type { readNewSignIn } from './newSignIn.ts';

const ASK_EVERY_MS = 5 * 60_000;

interface Deps {
  store: Pick<Store, 'twitchAuth' | 'updateTwitchAuth'>;
  whose(token: string): ReturnType<typeof readNewSignIn>;
}

/**
 * Asks Twitch who a saved sign-in belongs to, where its record doesn't say or has another name than `login`. Never
 * throws.
 */
export function createEnsureUser({ store, whose }: Deps) {
  // Lets the first call through at once; starting from 0 would block it while performance.now() is
  // below five minutes.
  let askedAt = Number.NEGATIVE_INFINITY;

  return async function ensureTwitchUser(login = '') {
    const { tokens, user } = store.twitchAuth;
    const isKnown = user?.user_id && (login ? user.login === login : user.login || user.display_name);
    if (!tokens?.access_token || isKnown || performance.now() - askedAt < ASK_EVERY_MS) return;
    // Set before the request, so overlapping calls don't ask twice and a failed lookup also waits
    // five minutes.
    askedAt = performance.now();
    const isSame = watchTokens(() => store.twitchAuth);
    try {
      const found = await whose(tokens.access_token);
      if (isSame()) store.updateTwitchAuth({ user: found.user });
    } catch (error) {
      console.warn('[twitch] could not look up the channel name:', (error as Error).message);
    }
  };
}
