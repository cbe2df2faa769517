import type { TwitchReward } from '#shared/contract/twitch.ts';
import { rewardRefusal } from '#shared/plainError/index.ts';
import { itemsOf, own } from '#shared/settings/rules.ts';
import { TwitchRefusal } from '../../adapters/index.ts';
import { reply } from '../router.ts';

/** The rewards in an answer of Twitch. */
export const rewardsOf = (answer: unknown) => itemsOf(own(answer, 'data')) as TwitchReward[];

/** In words that say what to do: most refusals need another kind of channel or a new sign-in. Throws all others. */
export function rewardRefused(error: unknown) {
  if (!(error instanceof TwitchRefusal) || (error.status !== 401 && error.status !== 403)) throw error;
  return reply(403, rewardRefusal(error));
}
