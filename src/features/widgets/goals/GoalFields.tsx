/*
 * Shows the editable fields of one goal and reports each change through `edit` with just the
 * fields that differ. It keeps no copy of its own: the inputs show what is in `goal`, so the
 * parent has to pass edited values back in. The goal's type, display mode and completion action
 * decide which fields appear, and the connected platforms decide which hints do. Hiding a field
 * doesn't clear its value, so switching to countdown and back keeps the bar color.
 */
import { platformLabel } from '#shared/platforms/list.ts';
import type { Goal } from '#shared/settings/goals.ts';
import {
  ColorInput,
  Field,
  NumberBox,
  SegmentedControl,
  SelectMenu,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { useConnected } from '../../../live/useConnected.ts';
import { useStreamStart } from '../page/useStreamStart.ts';
import {
  GOAL_COMPLETE_ACTIONS,
  GOAL_TYPES,
  goalPlatforms,
  mutePlatforms,
  translated,
  usualTitle,
} from './choices.ts';

interface GoalFieldsProps {
  goal: Goal;
  /**
   * Gets a partial goal. Progress and target have been through `whole` by then: an empty target
   * box is NaN and becomes 1, 2.7 becomes 2, and -5 typed as progress becomes 0.
   */
  edit: (fields: Partial<Goal>) => void;
  /** Of the bars that have no colour of their own. */
  barColor: string;
  /** The app, which counts, answers. */
  canCount: boolean;
}

/** An empty box, or half a number, counts as the least that there is. */
const whole = (typed: number, least: number) => Math.max(least, Math.floor(typed) || least);

/** What the streamer can change about a goal. */
export function GoalFields({ goal, edit, barColor, canCount }: GoalFieldsProps) {
  // Offered as something to run when the goal is reached. An action without a name is listed by
  // its id, and the empty value stands for none.
  const actions = useSetting('actions').items;
  // Called on every render, as hooks must be, although the text appears only while starting from 0
  // each stream is switched on.
  const streamStart = useStreamStart();
  // Needed twice: to find the platforms that can't count this goal, and to work out the usual
  // title for a goal type.
  const connected = useConnected();
  // When this list has entries, a hint names those platforms. The line saying that progress
  // follows the viewer count appears only when it is empty, so the two can't contradict each
  // other.
  const mute = mutePlatforms(goal, connected);
  // Viewer goals have no box for progress, and their hint leaves out the advice to use + and −,
  // because `GoalCard` shows those buttons only for other types.
  const isViewers = goal.type === 'viewers';
  // Countdown brings in the texts around the number and takes away the bar color.
  const isCountdown = goal.mode === 'countdown';
  // Builds the shared props of the three text inputs, so that the key which is read and the key
  // which is written are always the same one. The title may have 120 characters, the texts before
  // and after the number 80 each.
  const text = (name: 'title' | 'prefix' | 'suffix', maxLength: number) => ({
    className: 'ui-input',
    value: goal[name],
    maxLength,
    // Runs on every keystroke, unlike the number boxes, which are `deferred`. The input is
    // controlled, so if the new text doesn't come back in `goal`, React puts the old one back.
    onChange: ({ target }: { target: { value: string } }) => edit({ [name]: target.value }),
  });
  return (
    <>
      <Field label={t('Name')}>
        <input {...text('title', 120)} aria-label={t('Goal title')} />
      </Field>
      <div className="item-row">
        <Field label={t('Counts')}>
          <SelectMenu
            size="md"
            ariaLabel={t('Goal type')}
            options={translated(GOAL_TYPES)}
            value={goal.type}
            onChange={type =>
              edit({
                type,
                ...(goal.title === usualTitle(goal.type, connected) && {
                  title: usualTitle(type, connected),
                }),
              })
            }
          />
        </Field>
        {goal.type !== 'custom' && (
          <Field label={t('Platform')}>
            <SelectMenu
              size="md"
              options={goalPlatforms()}
              value={goal.platform || 'any'}
              onChange={platform => edit({ platform })}
            />
          </Field>
        )}
      </div>
      {mute.length > 0 && (
        <p className="sd-hint">
          {t(
            isViewers
              ? "Sendaro can't count this on {platforms}, so the goal stays where it is. Choose another platform or count something else."
              : "Sendaro can't count this on {platforms}, so the goal stays where it is. Choose another platform, count something else, or use + and − yourself.",
            { platforms: formatList(mute.map(platformLabel)) },
          )}
        </p>
      )}
      <div className="item-row">
        {!isViewers && canCount && (
          <Field label={t('So far')}>
            <NumberBox
              deferred
              aria-label={t('Progress')}
              min={0}
              value={goal.current}
              onChange={({ target }) => edit({ current: whole(target.valueAsNumber, 0) })}
            />
          </Field>
        )}
        <Field label={t('Target')}>
          <NumberBox
            deferred
            min={1}
            value={goal.target}
            onChange={({ target }) => edit({ target: whole(target.valueAsNumber, 1) })}
          />
        </Field>
      </div>
      {isViewers && mute.length === 0 && (
        <p className="sd-hint">{t('Progress follows your live viewer count')}</p>
      )}
      {goal.type === 'donations' && (
        <p className="sd-hint">
          {t('Each tip counts by about what it is worth in US dollars: ¥3,000 counts 20.')}
        </p>
      )}
      <Field label={t('Display')}>
        <SegmentedControl
          value={goal.mode}
          onChange={mode => edit({ mode })}
          options={[
            { value: 'progress', label: t('Progress bar') },
            { value: 'countdown', label: t('Countdown') },
          ]}
        />
      </Field>
      {isCountdown && (
        <div className="item-row">
          <Field label={t('Text before the number')}>
            <input {...text('prefix', 80)} placeholder={t('There are')} />
          </Field>
          <Field label={t('Text after the number')}>
            <input {...text('suffix', 80)} placeholder={t('viewers left')} />
          </Field>
        </div>
      )}
      <div className="item-row">
        <Field label={t("After it's reached")}>
          <SelectMenu
            size="md"
            options={translated(GOAL_COMPLETE_ACTIONS)}
            value={goal.onReached}
            onChange={onReached => edit({ onReached })}
          />
        </Field>
        {goal.onReached === 'increase' && (
          <Field label={t('Raise target by')}>
            <NumberBox
              deferred
              min={1}
              title={t("Raise the target by this much each time it's hit")}
              // The least that a target is raised by, until a number is set.
              value={goal.onReachedValue || 1}
              onChange={({ target }) => edit({ onReachedValue: target.valueAsNumber || 0 })}
            />
          </Field>
        )}
      </div>
      <Field label={t('Also run an action')}>
        <SelectMenu
          size="md"
          value={goal.onReachedActionId}
          onChange={onReachedActionId => edit({ onReachedActionId })}
          options={[
            { value: '', label: t('None') },
            ...actions.map(({ id, name }) => ({ value: id, label: name || id })),
          ]}
        />
      </Field>
      <SwitchRow
        label={t('Show on overlay')}
        checked={goal.showOnOverlay}
        onChange={showOnOverlay => edit({ showOnOverlay })}
      />
      <SwitchRow
        label={t('Start from 0 each stream')}
        hintInline={goal.resetOnStreamOnline && streamStart}
        checked={goal.resetOnStreamOnline}
        onChange={resetOnStreamOnline => edit({ resetOnStreamOnline })}
      />
      {!isCountdown && (
        <Field label={t('Bar color')}>
          <div className="item-color">
            <ColorInput value={goal.barColor || barColor} onChange={color => edit({ barColor: color })} />
            {goal.barColor && (
              <button
                type="button"
                className="ui-btn-ghost ui-btn-sm"
                title={t('Use overlay default color')}
                onClick={() => edit({ barColor: '' })}
              >
                {t('Use default')}
              </button>
            )}
          </div>
        </Field>
      )}
    </>
  );
}
