import { useEffect } from 'react';
import type { TwitchReward } from '#shared/contract/twitch.ts';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import { toText } from '#shared/settings/rules.ts';
import { t } from '../../../i18n/index.ts';
import { useConnected } from '../../../live/useConnected.ts';
import { apiRequest } from '../../../services/api.ts';
import { createAnswer, useKeptAnswer } from '../../../services/useAnswer.ts';
import type { Obstacle } from '../editor/obstacles.ts';

/** The channel-point rewards on Twitch, one list for all cards. */
export const rewardList = createAnswer(() => apiRequest('GET /api/twitch/rewards'));

/** A trigger knows its reward by the id, and one that was deleted and made anew has another. Older ones know the title. */
const rewardOf = ({ type, params }: ActionTrigger) =>
  type === 'twitch_redeem' ? { id: toText(params.rewardId), title: plain(toText(params.rewardTitle)) } : null;
const plain = (title: string) => title.trim().toLowerCase();
export const namesReward = (trigger: ActionTrigger) => {
  const reward = rewardOf(trigger);
  return Boolean(reward?.id || reward?.title);
};

/** All that the channel has. Null while that isn't known, or nobody asks. */
export function useRewards(isWanted: boolean): readonly TwitchReward[] | null {
  const isAsked = useConnected().includes('twitch') && isWanted;
  const { value, error, isAsking } = useKeptAnswer(rewardList);
  useEffect(() => {
    if (isAsked && !rewardList.now().isAsking) void rewardList.ask();
  }, [isAsked]);
  return isAsked && value && !error && !isAsking ? [...value.all, ...value.manageable] : null;
}

export function lostReward(
  trigger: ActionTrigger,
  rewards: readonly TwitchReward[] | null,
  bind?: (reward: { rewardId: string; rewardTitle: string }) => void,
): Obstacle | null {
  const wanted = rewardOf(trigger);
  if (!wanted || !rewards || !namesReward(trigger)) return null;
  const twin = rewards.find(({ title }) => plain(title) === wanted.title);
  if (!wanted.id) return twin ? null : { text: t('Your channel has no reward of this name.') };
  if (rewards.some(({ id }) => id === wanted.id)) return null;
  const text = t("This reward isn't on your channel any more.");
  if (!twin || !bind) return { text };
  return {
    text,
    mend: t('Use the new “{title}”', { title: twin.title }),
    onMend: () => bind({ rewardId: twin.id, rewardTitle: twin.title }),
  };
}
