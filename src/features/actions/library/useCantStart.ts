import type { Action } from '#shared/settings/actions.ts';
import { useConnected } from '../../../live/useConnected.ts';
import { triggerObstacle } from '../editor/obstacles.ts';
import type { Services } from '../services/useServices.ts';
import { lostReward, namesReward, useRewards } from '../triggers/rewardList.ts';

/** Answers why nothing can start an action. Empty when one of its triggers can, or when it has none. */
export function useCantStart(services: Services, actions: readonly Action[]) {
  const connected = useConnected();
  const rewards = useRewards(actions.some(({ triggers }) => triggers.some(namesReward)));
  return ({ triggers }: Action): string => {
    const obstacles = triggers.map(
      trigger => triggerObstacle(trigger, services, connected) ?? lostReward(trigger, rewards),
    );
    return obstacles.every(Boolean) ? (obstacles[0]?.text ?? '') : '';
  };
}
