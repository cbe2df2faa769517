import { completed } from '#shared/completed.ts';
import type { TwitchReward } from '#shared/contract/twitch.ts';
import { rewardRefusal } from '#shared/plainError/index.ts';
import { own } from '#shared/settings/rules.ts';
import { TwitchRefusal } from '../../adapters/index.ts';
import { reply } from '../router.ts';

const REWARD = { id: '', title: '', cost: 0, prompt: '' };

/** The rewards in an answer of Twitch. */
export const rewardsOf = (answer: unknown): TwitchReward[] => completed(own(answer, 'data'), [REWARD]);

/** In words that say what to do: most refusals need another kind of channel or a new sign-in. Throws all others. */
export function rewardRefused(error: unknown) {
  if (!(error instanceof TwitchRefusal) || (error.status !== 401 && error.status !== 403)) throw error;
  return reply(403, rewardRefusal(error));
}
