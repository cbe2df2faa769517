import { RefreshCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { TwitchReward } from '#shared/contract/twitch.ts';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import { isText, type Members, toNumber, toText } from '#shared/settings/rules.ts';
import { ConfirmButton, Field, Notice, SelectMenu } from '../../../components/controls/index.ts';
import { draftOf, NEW_REWARD, type RewardDraft, RewardForm } from '../../../components/rewards/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { useLatest } from '../../../services/useLatest.ts';

const limit = (value: unknown) => toNumber(value) || '';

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

interface RewardTriggerProps {
  trigger: ActionTrigger;
  onChange: (trigger: ActionTrigger) => void;
}

/** Which channel-point reward sets the action off, and that reward itself. */
export function RewardTrigger({ trigger, onChange }: RewardTriggerProps) {
  const [draft, setDraft] = useState(() => draftFrom(trigger));
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const {
    value: rewards,
    ask,
    isAsking,
    error: refused,
  } = useAnswer(() => apiRequest('GET /api/twitch/rewards'));
  useEffect(() => {
    ask();
  }, [ask]);

  const rewardId = toText(trigger.params.rewardId);
  const isBound = ({ id }: TwitchReward) => id === rewardId;
  const own = rewards?.manageable.find(isBound);
  const bound = own ?? rewards?.all.find(isBound);
  useEffect(() => {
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
      return { rewardId: '' };
    });

  const option = (hint: string) => (reward: TwitchReward) => ({
    value: reward.id,
    label: t('{title} ({cost} pts)', { title: reward.title, cost: reward.cost }),
    hint,
  });
  const { manageable = [], all = [] } = rewards ?? {};
  const others = all.filter(({ id }) => !manageable.some(reward => reward.id === id));
  const problem = error || refused?.message;

  return (
    <>
      <Field label={t('Existing reward')}>
        <div className="sd-line">
          <SelectMenu
            size="md"
            className="action-grow"
            placeholder={t('Pick a reward, or create new below')}
            value={rewardId}
            onChange={id => {
              const chosen = all.concat(manageable).find(reward => reward.id === id);
              set({ rewardId: id, rewardTitle: chosen?.title || trigger.params.rewardTitle });
            }}
            options={[
              { value: '', label: t('Pick a reward, or create new below') },
              ...manageable.map(option(t('Made here: can be edited'))),
              ...others.map(option(t("Made elsewhere: fires the trigger, can't be edited"))),
            ]}
          />
          <button
            type="button"
            className="ui-btn-icon"
            title={t('Refresh reward list')}
            aria-label={t('Refresh reward list')}
            aria-busy={isAsking}
            disabled={isAsking}
            onClick={ask}
          >
            <RefreshCw size={14} aria-hidden="true" />
          </button>
        </div>
      </Field>
      {bound && !own && (
        <Notice role="note">
          {t(
            "Made outside this app, so Twitch won't let it be edited here. The trigger still fires on it. To set its cost and color from here, create a new reward below.",
          )}
        </Notice>
      )}
      <RewardForm draft={draft} onChange={setDraft} />
      {problem && <Notice tone="danger">{problem}</Notice>}
      <div className="sd-line">
        {own ? (
          <>
            <button
              type="button"
              className="ui-btn"
              disabled={isBusy || !draft.title.trim()}
              onClick={() => save(own.id)}
            >
              {t('Save changes')}
            </button>
            <ConfirmButton
              className="ui-btn-secondary"
              disabled={isBusy}
              title={t('Delete this reward from Twitch')}
              confirmTitle={t('Click again to delete from the Twitch reward shop')}
              confirmContent={t('Click again to delete')}
              onConfirm={() => remove(own.id)}
            >
              {t('Delete')}
            </ConfirmButton>
          </>
        ) : (
          <button type="button" className="ui-btn" disabled={isBusy || !draft.title.trim()} onClick={create}>
            {t('Create reward on Twitch')}
          </button>
        )}
      </div>
    </>
  );
}
