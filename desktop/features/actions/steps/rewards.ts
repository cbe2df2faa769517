/*
 * Reads the fields of a reward step into a patch and sends it to Twitch. The title is resolved
 * first, then readPatch works on the same call. A null patch ends the step after its failure line
 * and an empty one ends it as skipped, so neither reaches updateReward. What was sent comes back
 * as one line for the run's history.
 */
import type { RewardPatch, TwitchActions } from '../../../adapters/index.ts';
import { type Call, orError, type Steps } from './step.ts';

/** Each with its field at Twitch. */
const SWITCHES = {
  enabled: 'is_enabled',
  paused: 'is_paused',
  skipQueue: 'should_redemptions_skip_request_queue',
  requireInput: 'is_user_input_required',
} as const;
const LIMITS = {
  maxPerStream: 'max_per_stream',
  maxPerUserPerStream: 'max_per_user_per_stream',
  globalCooldownSec: 'global_cooldown_seconds',
} as const;

/** A whole number of at least 0, or NaN. */
function wholeOf(text: string) {
  // Number('') is 0, so blank text becomes NaN by hand, or a token that fills in to nothing would
  // lift a limit. "2.9" gives 2, while "-0.5" is floored to -1 and gives NaN.
  const number = text.trim() === '' ? Number.NaN : Math.floor(Number(text));
  return Number.isFinite(number) && number >= 0 ? number : Number.NaN;
}

/** Only what is filled in: the rest stays as it is. 0 lifts a limit. Null where the cost can't be read. */
function readPatch({ stored, fill, choice, failed }: Call): RewardPatch | null {
  const patch: RewardPatch = {};
  if (stored('cost')) {
    const cost = fill('cost');
    if (Number.isNaN(wholeOf(cost))) {
      failed(`reward update: invalid cost "${cost}"`);
      return null;
    }
    // Twitch takes no less.
    patch.cost = Math.max(1, wholeOf(cost));
  }
  for (const [field, name] of Object.entries(SWITCHES)) {
    const value = choice(field);
    // Any other word, such as "maybe", leaves the switch as it is without a line.
    if (value === 'true' || value === 'false') patch[name] = value === 'true';
  }
  for (const [field, name] of Object.entries(LIMITS)) {
    if (!stored(field)) continue;
    const limit = wholeOf(fill(field));
    // A bad limit is reported and left out while the rest still goes, unlike a bad cost, which
    // gives up the whole patch.
    if (Number.isNaN(limit)) failed(`reward update: invalid ${name} "${stored(field)}"`);
    else patch[name] = limit;
  }
  return patch;
}

/** As the history tells it. */
function changes(patch: RewardPatch): string {
  // A limit of 0 is falsy, so a lifted one reads "off".
  const orOff = (value: unknown, unit = '') => (value ? `${value}${unit}` : 'off');
  const words: [keyof RewardPatch, (value: unknown) => string][] = [
    ['cost', cost => `cost=${cost}`],
    ['is_enabled', on => `enabled=${on}`],
    ['is_paused', on => `paused=${on}`],
    ['max_per_stream', most => `maxPerStream=${orOff(most)}`],
    ['max_per_user_per_stream', most => `maxPerUser=${orOff(most)}`],
    ['global_cooldown_seconds', seconds => `cooldown=${orOff(seconds, 's')}`],
  ];
  return words
    .filter(([name]) => patch[name] !== undefined)
    .map(([name, say]) => say(patch[name]))
    .join(', ');
}

export const createRewardSteps = (
  twitch: Pick<TwitchActions, 'updateReward' | 'findRewardByTitle'>,
): Steps => ({
  twitch_reward_update: orError('reward update error', async call => {
    const rewardTitle = await call.name('rewardTitle', twitch.findRewardByTitle);
    const patch = readPatch(call);
    if (!patch) return;
    if (Object.keys(patch).length === 0) return call.skipped('reward update: nothing to change');
    const answer = await twitch.updateReward({ rewardTitle, patch });
    call.log(`reward "${rewardTitle}" updated (${changes(patch)})${'noop' in answer ? ' [noop]' : ''}`);
  }),
});
