/*
 * Picks the control for one declared trigger parameter and reports the new value, leaving it to
 * the caller to store it. A bool becomes a switch row and returns early, as that row carries its
 * own label; the other controls are wrapped in a Field. The order of the tests matters: choices,
 * number, goal, known names, and a plain text input for what is left.
 */
import type { TriggerParam } from '#shared/actions/triggerTypes.ts';
import { platformIds } from '#shared/platforms/list.ts';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import { toText } from '#shared/settings/rules.ts';
import {
  ComboInput,
  Field,
  NumberBox,
  SegmentedControl,
  SelectMenu,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useRecords } from '../editor/records.ts';
import { useObsNames } from '../useObs.ts';

interface TriggerFieldProps {
  trigger: ActionTrigger;
  param: TriggerParam;
  onChange: (value: unknown) => void;
}

interface GoalSelectProps {
  value: string;
  onChange: (id: string) => void;
  ariaLabel?: string;
}

/**
 * The empty value stands for any goal, so a trigger without a goalId shows that entry. Also used
 * on the closed card.
 */
export const GoalSelect = (props: GoalSelectProps) => (
  <SelectMenu size="md" {...props} options={[{ value: '', label: t('Any goal') }, ...useRecords('goals')]} />
);

/**
 * 'main' gives just the main scenes and 'vertical' just the vertical ones. Any other value gives
 * both, main scenes first.
 */
const scenesOn = (canvas: string, { scenes, verticalScenes }: ReturnType<typeof useObsNames>) => [
  ...(canvas === 'vertical' ? [] : scenes),
  ...(canvas === 'main' ? [] : verticalScenes),
];

/** One parameter of a trigger. Names that the app knows are offered while typing. */
export function TriggerField({ trigger, param, onChange }: TriggerFieldProps) {
  const obs = useObsNames();
  // With ??, a stored false stays false even if the default is true.
  const stored = trigger.params[param.key] ?? param.default;
  const text = toText(stored);
  const label = t(param.label);
  const placeholder = param.placeholder && t(param.placeholder);
  // Suggestions by parameter key; a further text parameter gets its own by an entry here. Scenes
  // follow the trigger's canvas parameter, and without one those of 'main' are offered.
  const known: Record<string, readonly string[]> = {
    platform: platformIds({ kind: 'streaming', order: 'chat' }),
    scene: scenesOn(toText(trigger.params.canvas) || 'main', obs),
  };

  if (param.type === 'bool') {
    // The text 'true' counts as on, too, not just the boolean.
    const isOn = stored === true || text === 'true';
    return <SwitchRow label={label} onChange={onChange} checked={isOn} />;
  }
  function control() {
    // Comes before the number test, so a parameter with choices gets buttons even if its type is
    // number.
    if (param.choices) {
      return (
        <SegmentedControl
          value={text}
          onChange={onChange}
          options={param.choices.map(([value, name]) => ({ value, label: t(name) }))}
        />
      );
    }
    if (param.type === 'number') {
      return (
        <NumberBox
          // As on the trigger's own line.
          deferred
          min={0}
          value={text}
          onChange={({ target }) => onChange(target.valueAsNumber)}
        />
      );
    }
    if (param.key === 'goalId') return <GoalSelect value={text} onChange={onChange} />;
    const options = known[param.key];
    // An empty list still gives the combo input, for instance when there are no scene names. Only
    // a key without an entry in known goes on to the plain input.
    if (options)
      return <ComboInput options={options} placeholder={placeholder} onChange={onChange} value={text} />;
    return (
      <input
        className="ui-input"
        placeholder={placeholder}
        value={text}
        onChange={({ target }) => onChange(target.value)}
      />
    );
  }
  return <Field label={label}>{control()}</Field>;
}
