/*
 * Binds a trigger to a Twitch channel-point reward and lets that reward be created, changed or
 * deleted in the same place. The list, the form's draft, the progress flags and the problem come
 * from useReward; this component draws them and passes clicks back to it. The menu picks an
 * existing reward, while the form edits the draft. If the hook reports an own reward, the buttons
 * save or delete it by its id, otherwise there is one button that creates a new reward from the
 * draft.
 */
import { RefreshCw } from 'lucide-react';
import type { TwitchReward } from '#shared/contract/twitch.ts';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import { ConfirmButton, Field, IconButton, Notice, SelectMenu } from '../../../components/controls/index.ts';
import { RewardForm } from '../../../components/rewards/index.ts';
import { t } from '../../../i18n/index.ts';
import { useReward } from './useReward.ts';

interface RewardTriggerProps {
  trigger: ActionTrigger;
  onChange: (trigger: ActionTrigger) => void;
}

/** Which channel-point reward sets the action off, and that reward itself. */
export function RewardTrigger({ trigger, onChange }: RewardTriggerProps) {
  // The hook gets onChange as well, so the trigger can be updated from there and not just from the
  // handlers below.
  const reward = useReward(trigger, onChange);
  const { draft, rewardId, rewards, own, isAsking, isBusy, problem } = reward;

  // Takes the hint first and returns the function for map(), so one hint serves a whole group. A
  // reward "Hydrate" that costs 300 becomes the label "Hydrate (300 pts)".
  const option =
    (hint: string) =>
    ({ id, title, cost }: TwitchReward) => ({
      value: id,
      label: t('{title} ({cost} pts)', { title, cost }),
      hint,
    });
  // As long as there is no list, both are empty and the menu holds just its first entry, the one
  // with the empty value.
  const { manageable = [], all = [] } = rewards ?? {};
  // A reward can be in both lists, so the manageable ones are taken out by id and none is offered
  // twice. With A, B and C in all and B in manageable, the menu shows B first, then A and C.
  const others = all.filter(({ id }) => !manageable.some(one => one.id === id));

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
              // Searches both lists because the menu is filled from both, and a manageable reward
              // need not be in all.
              const chosen = all.concat(manageable).find(one => one.id === id);
              reward.set({ rewardId: id, rewardTitle: chosen?.title || trigger.params.rewardTitle });
            }}
            options={[
              { value: '', label: t('Pick a reward, or create new below') },
              ...manageable.map(option(t('Made here: can be edited'))),
              ...others.map(option(t("Made elsewhere: fires the trigger, can't be edited"))),
            ]}
          />
          <IconButton
            icon={RefreshCw}
            title={t('Refresh reward list')}
            aria-busy={isAsking}
            disabled={isAsking}
            onClick={reward.ask}
          />
        </div>
      </Field>
      {reward.bound && !own && (
        <Notice role="note">
          {t(
            "Made outside this app, so Twitch won't let it be edited here. The trigger still fires on it. To set its cost and color from here, create a new reward below.",
          )}
        </Notice>
      )}
      <RewardForm draft={draft} onChange={reward.setDraft} />
      {problem && <Notice tone="danger">{problem}</Notice>}
      <div className="sd-line">
        {own ? (
          <>
            <button
              type="button"
              className="ui-btn"
              disabled={isBusy || !draft.title.trim()}
              onClick={() => reward.save(own.id)}
            >
              {t('Save changes')}
            </button>
            <ConfirmButton
              className="ui-btn-secondary"
              disabled={isBusy}
              title={t('Delete this reward from Twitch')}
              confirmTitle={t('Click again to delete from the Twitch reward shop')}
              confirmContent={t('Click again to delete')}
              onConfirm={() => reward.remove(own.id)}
            >
              {t('Delete')}
            </ConfirmButton>
          </>
        ) : (
          <button
            type="button"
            className="ui-btn"
            disabled={isBusy || !draft.title.trim()}
            onClick={reward.create}
          >
            {t('Create reward on Twitch')}
          </button>
        )}
      </div>
    </>
  );
}
