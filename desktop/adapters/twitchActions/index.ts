import { type ActionDeps, createActing } from './acting.ts';
import { createChannel } from './channel.ts';
import { createModeration } from './moderation.ts';
import { createRewards } from './rewards.ts';
import { createVotes } from './votes.ts';

export { type TwitchAccount, TwitchRefusal } from './acting.ts';
export type * from './channel.ts';
export { REWARDS, type RewardPatch } from './rewards.ts';
export * from './saysNo.ts';

/**
 * All that the app does on the streamer's Twitch channel: automations, the bot, moderation, the stream info editor.
 * Every operation fails with Twitch's own reason where it gives one.
 */
export function createTwitchActions(deps: ActionDeps) {
  const { t } = deps;
  const acting = createActing(deps);

  return {
    /** Whatever runs in it acts on this channel alone; null stands for the first one. */
    asChannel: acting.asChannel,
    otherChannels: acting.otherChannels,
    ...createModeration(acting),
    ...createChannel({ acting, t }),
    ...createRewards({ acting, t }),
    ...createVotes({ acting, t }),
  };
}
export type TwitchActions = ReturnType<typeof createTwitchActions>;
