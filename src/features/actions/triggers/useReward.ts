/*
 * Keeps an editable draft of a channel-point reward beside its trigger, and creates, changes or
 * deletes the reward on Twitch. The trigger's params fill the draft at first; once the list holds
 * a manageable reward with the trigger's id, that one replaces it. The three requests run through
 * one helper, which writes their result into the trigger and then asks for the list again.
 */
import { useEffect, useState } from 'react';
import type { TwitchReward } from '#shared/contract/twitch.ts';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import { isText, type Members, toNumber, toText } from '#shared/settings/rules.ts';
import { draftOf, NEW_REWARD, type RewardDraft } from '../../../components/rewards/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useKeptAnswer } from '../../../services/useAnswer.ts';
import { useLatest } from '../../../services/useLatest.ts';
import { rewardList } from './rewardList.ts';

/**
 * A limit of 0 becomes an empty field, and sentFrom turns an empty field back into 0.
 */
const limit = (value: unknown) => toNumber(value) || '';

/**
 * A cost of 0 counts as missing and becomes 500. Without a stored value, requireInput is on and
 * skipQueue is off.
 */
const draftFrom = ({ params }: ActionTrigger): RewardDraft => ({
  ...NEW_REWARD,
  title: toText(params.rewardTitle) || 'TTS Message',
  cost: toNumber(params.cost) || 500,
  prompt: toText(params.prompt),
  backgroundColor: toText(params.backgroundColor) || NEW_REWARD.backgroundColor,
  requireInput: params.requireInput !== false,
  maxPerStream: limit(params.maxPerStream),
  maxPerUserPerStream: limit(params.maxPerUserPerStream),
  globalCooldownSec: limit(params.globalCooldownSec),
  skipQueue: params.skipQueue === true,
});

/** An emptied limit is taken off: Twitch would keep the one that the reward has. */
const sentFrom = ({ isEnabled: _, isPaused: __, ...draft }: RewardDraft) => ({
  ...draft,
  maxPerStream: draft.maxPerStream || 0,
  maxPerUserPerStream: draft.maxPerUserPerStream || 0,
  globalCooldownSec: draft.globalCooldownSec || 0,
});

/** The reward on Twitch that a trigger is bound to, and what can be done about it. */
export function useReward(trigger: ActionTrigger, onChange: (trigger: ActionTrigger) => void) {
  // Read from the trigger on the first draw only; later changes of its params don't reach the
  // draft.
  const [draft, setDraft] = useState(() => draftFrom(trigger));
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const { value: rewards, ask, isAsking, error: refused } = useKeptAnswer(rewardList);
  useEffect(() => {
    ask();
  }, [ask]);

  const rewardId = toText(trigger.params.rewardId);
  const isBound = ({ id }: TwitchReward) => id === rewardId;
  const own = rewards?.manageable.find(isBound);
  const bound = own ?? rewards?.all.find(isBound);
  useEffect(() => {
    // Runs when the list brings another object for this reward, and then overwrites the whole
    // draft, unsaved edits included.
    if (own) setDraft(draftOf(own));
  }, [own]);

  const set = (params: Members) => onChange({ ...trigger, params: { ...trigger.params, ...params } });
  // Twitch takes its time, and the streamer goes on editing.
  const latest = useLatest(set);

  async function send(request: () => Promise<Members>) {
    setError('');
    setBusy(true);
    try {
      const params = await request();
      // Goes through the newest set, because the one from the start of the request would put back
      // the trigger's old params. A failed request skips this and leaves the trigger as it was.
      latest.current(params);
      ask();
    } catch (failure) {
      setError((failure as Error).message);
    }
    setBusy(false);
  }
  const create = () =>
    send(async () => {
      const { reward } = await apiRequest('POST /api/twitch/rewards', { body: sentFrom(draft) });
      // Title, cost and prompt are taken from the answer, not from the draft. The limits aren't
      // kept in the trigger, here or when saving.
      return {
        rewardId: reward.id,
        rewardTitle: reward.title,
        cost: reward.cost,
        prompt: reward.prompt,
        backgroundColor: isText(reward.background_color) ? reward.background_color : draft.backgroundColor,
        requireInput: reward.is_user_input_required,
      };
    });
  const save = (id: string) =>
    send(async () => {
      await apiRequest('PATCH /api/twitch/rewards/:id', { params: { id }, body: sentFrom(draft) });
      const { title, cost, prompt, backgroundColor, requireInput } = draft;
      return { rewardTitle: title, cost, prompt, backgroundColor, requireInput };
    });
  const remove = (id: string) =>
    send(async () => {
      await apiRequest('DELETE /api/twitch/rewards/:id', { params: { id } });
      // Only the id is emptied. The title stays, so lostReward then looks for the reward by its
      // name.
      return { rewardId: '' };
    });

  return {
    draft,
    setDraft,
    set,
    rewardId,
    rewards,
    /** Undefined for one that was made elsewhere: Twitch lets nobody else edit it. */
    own,
    bound,
    ask,
    isAsking,
    isBusy,
    problem: error || refused?.message,
    create,
    save,
    remove,
  };
}
