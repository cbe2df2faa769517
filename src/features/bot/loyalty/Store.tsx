/*
 * Draws the list of rewards that viewers can redeem, with a row of controls for each one's name,
 * cost, message and switch. Store reads the list and hands each Reward its own object. Additions,
 * changes and removals all go through useRewardEdits, which applies a function to the newest list,
 * so edits made in quick succession build on one another.
 */
import { memo } from 'react';
import { changeById, removeById } from '#shared/byId.ts';
import { newId } from '#shared/settings/rules.ts';
import { type Redemption, redemptions } from '#shared/settings/sendaroBot/index.ts';
import {
  CollapsibleCard,
  howMany,
  MutedText,
  Switch,
  tellIfFull,
} from '../../../components/controls/index.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { RemoveButton } from '../parts/EntryCard.tsx';
import { NeedsCurrency } from '../parts/NeedsCurrency.tsx';
import { ReplyInput } from '../parts/ReplyInput.tsx';
import { BotRow, NumberRow } from '../parts/rows.tsx';
import { VIEWER_TOKENS } from '../parts/tokens.ts';
import { useBotEdits } from '../useBot.ts';

/**
 * A new reward is enabled from the start and costs 100. Its name and message come from
 * viewerWords, not from the panel's own `t`, because viewers read them in chat.
 */
const newReward = (): Redemption => ({
  id: newId('rd_'),
  name: viewerWords.t('Reward'),
  cost: 100,
  message: viewerWords.t('@{user} redeemed a reward!'),
  enabled: true,
});

/**
 * Turns the newest list into the next one. The input is readonly, so an edit must return a new
 * array and not alter the old.
 */
type Next = (newest: readonly Redemption[]) => Redemption[];

/**
 * Uses useBotEdits alone, so a reward row can write without reading the settings. The function it
 * returns is a new one on each call.
 */
function useRewardEdits() {
  const { patchIn } = useBotEdits();
  return (next: Next) => patchIn('loyaltyStore', newest => ({ redemptions: next(newest.redemptions) }));
}

/** There may be a hundred: a letter typed in one draws no other. */
const Reward = memo(({ reward }: { reward: Redemption }) => {
  // Taken from the hook here and not passed down as a prop: a new function on each draw of the
  // Store would defeat `memo`, which compares props by reference. For the same reason, a reward
  // that didn't change has to keep its object.
  const edit = useRewardEdits();
  // Finds the reward by id in the newest list, so the edit still hits the right one if others were
  // added or removed meanwhile.
  const onChange = (fields: Partial<Redemption>) => edit(newest => changeById(newest, reward.id, fields));
  // `|| undefined` leaves the `data-off` attribute out for an enabled reward. React would write a
  // plain `false` as the text "false", and a selector that tests for the attribute would still
  // match.
  return (
    <li className="bot-entry" data-open data-off={!reward.enabled || undefined}>
      <div className="bot-entry-head">
        <Switch
          checked={reward.enabled}
          ariaLabel={reward.name || t('Reward')}
          onChange={enabled => onChange({ enabled })}
        />
        <input
          className="ui-input bot-name"
          maxLength={50}
          aria-label={t('Reward name')}
          placeholder={t('Reward name')}
          value={reward.name}
          onChange={({ target }) => onChange({ name: target.value })}
        />
        <RemoveButton
          title={t('Remove reward')}
          onRemove={() => edit(newest => removeById(newest, reward.id))}
        />
      </div>
      <div className="sd-stack">
        <NumberRow
          label={t('Cost')}
          min={0}
          max={100_000}
          step={10}
          value={reward.cost}
          onChange={cost => onChange({ cost })}
        />
        <BotRow wide label={t('Message')}>
          <ReplyInput
            value={reward.message}
            tokens={VIEWER_TOKENS}
            maxLength={300}
            onChange={message => onChange({ message })}
          />
        </BotRow>
      </div>
    </li>
  );
});

/** What viewers can spend their points on. */
export function Store() {
  const rewards = useSetting('sendaroBot').loyaltyStore.redemptions;
  const edit = useRewardEdits();
  // The reminder about the currency appears when at least one reward is both enabled and costs
  // more than 0; a free or disabled one doesn't call it up. In the add button, tellIfFull runs
  // first, and a truthy answer at the limit skips the edit.
  return (
    <CollapsibleCard
      id="loyaltyStore"
      title={t('Loyalty store (!redeem)')}
      summary={howMany(rewards.length)}
      hintInline={t('Viewers spend currency with !redeem <name>, and the message posts in chat.')}
    >
      {rewards.length === 0 && <MutedText>{t('No rewards yet. Add one for viewers to !redeem.')}</MutedText>}
      {rewards.some(({ enabled, cost }) => enabled && cost > 0) && <NeedsCurrency />}
      <ul className="sd-list">
        {rewards.map(reward => (
          <Reward key={reward.id} reward={reward} />
        ))}
      </ul>
      <button
        type="button"
        className="ui-btn-secondary"
        onClick={() => tellIfFull(rewards, redemptions.most) || edit(newest => [...newest, newReward()])}
      >
        {t('+ Add reward')}
      </button>
    </CollapsibleCard>
  );
}
