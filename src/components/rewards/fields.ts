import type { RewardFields, TwitchReward } from '#shared/contract/twitch.ts';
import { clamp, own, toNumber, toText } from '#shared/settings/rules.ts';
import { PLATFORM_COLORS } from '../../theme/tokens.ts';

export const TITLE_MAX = 45;
export const PROMPT_MAX = 200;
export const COST_MAX = 1_000_000;

/** A channel-point reward while it is being edited: all that the server takes of one. */
export interface RewardDraft extends Required<RewardFields> {
  /** In the channel's shop, and open to viewers there. */
  isEnabled: boolean;
  isPaused: boolean;
}

export const NEW_REWARD: RewardDraft = {
  title: '',
  cost: 100,
  prompt: '',
  backgroundColor: PLATFORM_COLORS.twitch,
  requireInput: false,
  skipQueue: false,
  maxPerStream: '',
  maxPerUserPerStream: '',
  globalCooldownSec: '',
  isEnabled: true,
  isPaused: false,
};

/** Twitch keeps the number of a limit that is off. */
const limitIn = (setting: unknown, name: string) =>
  (own(setting, 'is_enabled') === true && toNumber(own(setting, name))) || '';

const LIMITS = ['maxPerStream', 'maxPerUserPerStream', 'globalCooldownSec'];

/**
 * What to send of a reward that exists. All else may have changed meanwhile, such as whether it is paused. A limit whose
 * box was emptied is taken off.
 */
export const changedReward = (before: RewardDraft, draft: RewardDraft): Partial<RewardDraft> =>
  Object.fromEntries(
    Object.entries(draft)
      .filter(([name, value]) => value !== before[name as keyof RewardDraft])
      .map(([name, value]) => [name, value === '' && LIMITS.includes(name) ? 0 : value]),
  );

export const draftOf = (reward: TwitchReward): RewardDraft => ({
  title: reward.title,
  cost: reward.cost || NEW_REWARD.cost,
  prompt: toText(reward.prompt),
  backgroundColor: toText(reward.background_color) || NEW_REWARD.backgroundColor,
  requireInput: Boolean(reward.is_user_input_required),
  skipQueue: Boolean(reward.should_redemptions_skip_request_queue),
  maxPerStream: limitIn(reward.max_per_stream_setting, 'max_per_stream'),
  maxPerUserPerStream: limitIn(reward.max_per_user_per_stream_setting, 'max_per_user_per_stream'),
  globalCooldownSec: limitIn(reward.global_cooldown_setting, 'global_cooldown_seconds'),
  isEnabled: reward.is_enabled !== false,
  isPaused: Boolean(reward.is_paused),
});

export const typedCost = (text: string) => clamp(Math.floor(toNumber(text)) || 1, 1, COST_MAX);

/** A blank stays one: it changes nothing of the limit, where 0 takes it off. */
export const typedLimit = (text: string) => (text === '' ? '' : Math.max(0, Math.floor(toNumber(text)) || 0));
