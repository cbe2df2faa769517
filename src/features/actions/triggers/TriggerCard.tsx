/*
 * Draws one trigger of an action as a card that opens and closes. PartCard gets a short control
 * for the main parameter as its brief, and the full parameters with the limits as its content.
 * Both edit the same trigger: each change builds a new one and goes up through onChange, so the
 * parent owns the data and the card remembers only whether it is open. Three checks look for
 * something that keeps the trigger from working as meant, and at most one result is shown.
 */
import { useState } from 'react';
import type { TriggerParam, TriggerTypeId } from '#shared/actions/triggerTypes.ts';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import { toText } from '#shared/settings/rules.ts';
import { Field, InlineInput, SegmentedControl, StatusPill } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { useTriggerObstacle } from '../editor/obstacles.ts';
import { type CardPlace, PartCard } from '../editor/PartCard.tsx';
import { triggerLabel, triggerType } from '../sentences.ts';
import { doubledCommand } from './doubledCommand.ts';
import { HotkeyRecorder } from './HotkeyRecorder.tsx';
import { Limits } from './Limits.tsx';
import { RewardTrigger } from './RewardTrigger.tsx';
import { lostReward, namesReward, useRewards } from './rewardList.ts';
import { shortLabel } from './shortLabel.ts';
import { GoalSelect, TriggerField } from './TriggerField.tsx';
import { LinkPill, WebhookLink } from './WebhookLink.tsx';

interface TriggerProps {
  trigger: ActionTrigger;
  onChange: (trigger: ActionTrigger) => void;
}

/**
 * Copies both the trigger and its params instead of writing to them, so the other parameters stay
 * and React sees a changed object. An existing value under the same key is replaced.
 */
const withParam = (trigger: ActionTrigger, key: string, value: unknown): ActionTrigger => ({
  ...trigger,
  params: { ...trigger.params, [key]: value },
});

/**
 * Shown both on the card's line and among the opened parameters.
 */
const WhenSessionEnds = () => (
  <span className="sd-hint">
    {t(
      "Runs 3 minutes after your stream ends, because it may still come back until then. It doesn't run if you close Sendaro before that.",
    )}
  </span>
);

/** What matters most, to be changed without opening the card. */
function Brief({ trigger, onChange }: TriggerProps) {
  const { type, params } = trigger;
  if (type === 'hotkey') {
    return (
      <HotkeyRecorder
        compact
        hotkey={toText(params.accelerator)}
        onChange={hotkey => onChange(withParam(trigger, 'accelerator', hotkey))}
      />
    );
  }
  // The line only tells which reward is stored, by the title in the params. Picking another takes
  // the opened card, where RewardTrigger is.
  if (type === 'twitch_redeem') {
    return params.rewardTitle ? (
      <b translate="no">{toText(params.rewardTitle)}</b>
    ) : (
      <StatusPill tone="warning">{t('Any reward')}</StatusPill>
    );
  }
  if (type === 'stream_session_end') return <WhenSessionEnds />;
  // The remaining types offer their first declared parameter, so the order in the type's
  // definition decides what can be edited here. A type that is unknown or has no parameters gives
  // undefined, and nothing is drawn.
  const [first] = triggerType(type)?.params ?? [];
  return (
    first && (
      <>
        <FirstParam trigger={trigger} onChange={onChange} param={first} />
        {type === 'webhook_in' && <LinkPill trigger={trigger} />}
      </>
    )
  );
}

/**
 * Edits a single parameter within the card's line. The same parameter appears again in the opened
 * card through TriggerField, and both write to the same key.
 */
function FirstParam({ trigger, onChange, param }: TriggerProps & { param: TriggerParam }) {
  const { key, type, label, placeholder } = param;
  // Until something is stored, the default is shown without being saved. Because of ??, a stored 0
  // or empty text wins over the default.
  const value = toText(trigger.params[key] ?? param.default);
  const set = (next: unknown) => onChange(withParam(trigger, key, next));
  // Comes before the general input, since a goal is stored by its id, which nobody could type.
  if (key === 'goalId') return <GoalSelect value={value} onChange={set} ariaLabel={t(label)} />;
  // Numbers are stored as numbers, not as text: "500" becomes 500. An emptied field becomes 0, and
  // so does text that Number() can't read, because NaN falls back to 0.
  return (
    <InlineInput
      label={shortLabel(param)}
      title={t(label)}
      type={type === 'number' ? 'number' : 'text'}
      min={0}
      // The "5" on the way to "500" would run the action for nearly every gift.
      deferred
      placeholder={placeholder && t(placeholder)}
      value={value}
      onChange={({ target }) => set(type === 'number' ? Number(target.value) || 0 : target.value)}
    />
  );
}

/**
 * Everything that the opened card shows above the limits. Rewards and hotkeys have editors of
 * their own and return early; other types get one TriggerField for each declared parameter,
 * followed by what their type needs in addition.
 */
function Params({ trigger, onChange }: TriggerProps) {
  const { type, params } = trigger;
  if (type === 'twitch_redeem') return <RewardTrigger trigger={trigger} onChange={onChange} />;
  if (type === 'hotkey') {
    return (
      <Field label={t('Shortcut')}>
        <HotkeyRecorder
          hotkey={toText(params.accelerator)}
          onChange={hotkey => onChange(withParam(trigger, 'accelerator', hotkey))}
        />
      </Field>
    );
  }
  // A type without declared parameters maps over an empty list, so just the additions below can
  // appear. A chat command without a stored matchMode is shown as 'start'.
  return (
    <>
      {(triggerType(type)?.params ?? []).map(param => (
        <TriggerField
          key={param.key}
          trigger={trigger}
          param={param}
          onChange={value => onChange(withParam(trigger, param.key, value))}
        />
      ))}
      {type === 'webhook_in' && <WebhookLink trigger={trigger} onChange={onChange} />}
      {type === 'stream_session_end' && <WhenSessionEnds />}
      {type === 'chat_command' && (
        <Field label={t('Match mode')}>
          <SegmentedControl
            value={toText(params.matchMode) || 'start'}
            onChange={mode => onChange(withParam(trigger, 'matchMode', mode))}
            options={[
              { value: 'start', label: t('Starts with it') },
              { value: 'anywhere', label: t('Anywhere') },
              { value: 'exact', label: t('Exact match') },
            ]}
          />
        </Field>
      )}
    </>
  );
}

/** The others work as they are, or with what their line shows. */
const OPENS_AT_ONCE: ReadonlySet<string> = new Set<TriggerTypeId>(['twitch_redeem', 'webhook_in', 'timer']);

/** One of the things that set an action off. */
export function TriggerCard({ trigger, onChange, ...place }: TriggerProps & CardPlace) {
  // Evaluated on mount only. Afterwards the toggle alone decides, even if the card stops being
  // new.
  const [isOpen, setOpen] = useState(place.isNew && OPENS_AT_ONCE.has(trigger.type));
  const missing = useTriggerObstacle(trigger);
  // The callback merges the given reward fields over the params, so keys that they don't contain
  // keep their values. useRewards runs for every type, because a hook can't be called
  // conditionally; what namesReward returns is its argument.
  const lost = lostReward(trigger, useRewards(namesReward(trigger)), reward =>
    onChange({ ...trigger, params: { ...trigger.params, ...reward } }),
  );
  const doubled = doubledCommand(trigger, { sendaroBot: useSetting('sendaroBot') });
  // The first obstacle found wins: the trigger's own, then the lost reward, then the doubled
  // command. Once one is mended, the next may come to light.
  return (
    <PartCard
      {...place}
      obstacle={missing ?? lost ?? doubled}
      label={triggerLabel(trigger.type)}
      isOpen={isOpen}
      onToggle={() => setOpen(!isOpen)}
      words={{
        up: t('Move trigger up'),
        down: t('Move trigger down'),
        open: t('Expand trigger options'),
        close: t('Collapse trigger options'),
        delete: t('Delete trigger'),
        confirm: t('Click again to delete this trigger'),
      }}
      brief={<Brief trigger={trigger} onChange={onChange} />}
    >
      <Params trigger={trigger} onChange={onChange} />
      {/* The streamer's own hand never has to wait. */}
      {trigger.type !== 'manual' && <Limits trigger={trigger} onChange={onChange} />}
    </PartCard>
  );
}
