import { useEffect } from 'react';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import { toText } from '#shared/settings/rules.ts';
import { t } from '../../../i18n/index.ts';
import { useConnected } from '../../../live/useConnected.ts';
import { apiRequest } from '../../../services/api.ts';
import { createAnswer, useKeptAnswer } from '../../../services/useAnswer.ts';
import type { Obstacle } from '../editor/obstacles.ts';

/** The channel-point rewards on Twitch, one list for all cards. */
export const rewardList = createAnswer(() => apiRequest('GET /api/twitch/rewards'));

/** A trigger knows its reward by the id, and one that was deleted and made anew has another. */
export function useLostReward(
  { type, params }: ActionTrigger,
  bind: (reward: { rewardId: string; rewardTitle: string }) => void,
): Obstacle | null {
  const rewardId = type === 'twitch_redeem' ? toText(params.rewardId) : '';
  const isAsked = useConnected().includes('twitch') && rewardId !== '';
  const { value, error, isAsking } = useKeptAnswer(rewardList);
  useEffect(() => {
    if (isAsked && !rewardList.now().isAsking) void rewardList.ask();
  }, [isAsked]);

  if (!isAsked || !value || error || isAsking) return null;
  const rewards = [...value.all, ...value.manageable];
  if (rewards.some(({ id }) => id === rewardId)) return null;
  const text = t("This reward isn't on your channel any more.");
  const words = toText(params.rewardTitle).trim().toLowerCase();
  const twin = rewards.find(({ title }) => title.trim().toLowerCase() === words);
  if (!twin) return { text };
  return {
    text,
    mend: t('Use the new “{title}”', { title: twin.title }),
    onMend: () => bind({ rewardId: twin.id, rewardTitle: twin.title }),
  };
}
