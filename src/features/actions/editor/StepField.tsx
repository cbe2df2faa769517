/*
 * Chooses the control for one parameter of a step and passes up the new value. StepField takes the
 * stored value or the default, gets the field's description from fieldOf, and control() returns
 * the first form that fits, from fixed choices down to a plain text box. The order of those checks
 * therefore matters. Select menus also list a stored value that is no longer among their options,
 * so that it stays visible.
 */
import type { StepParam } from '#shared/actions/stepTypes.ts';
import { platformIds } from '#shared/platforms/list.ts';
import type { ActionStep } from '#shared/settings/actions.ts';
import { isText, toText } from '#shared/settings/rules.ts';
import {
  ColorPicker,
  ComboInput,
  Field,
  NumberBox,
  SelectMenu,
  TokenInput,
} from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useObsNames } from '../useObs.ts';
import { type StepField as Described, fieldOf, type Records } from './fields.ts';
import { useRecords } from './records.ts';

interface StepFieldProps {
  step: ActionStep;
  param: StepParam;
  /**
   * Gets the bare value; the caller stores it under the parameter's key.
   */
  onChange: (value: unknown) => void;
}

/** How many of the box's unit make one of its own. */
const UNITS = { seconds: 0.001, percent: 100 } as const;
/** Without the crumbs that fractions leave: 57 % would be 56.99999999999999 %. */
const rounded = (value: number) => Number(value.toFixed(6));

/** Also what the field holds although it is no choice, such as a token or what was deleted since. */
const withStored = (options: { value: string; label: string }[], value: string, label = value) =>
  options.some(option => option.value === value) ? options : [...options, { value, label }];

/** Nobody knows their ids. All else may be named as well. */
const KNOWN_BY_ID: ReadonlySet<Records | undefined> = new Set<Records>([
  'actions',
  'webhooks',
  'customScenes',
]);

/**
 * Names come as one list or as a map from scene to list. Arrays have no get, which is how namesFor
 * tells them apart.
 */
type Names = readonly string[];
/** What stands in the step's scene; of all scenes, while it names none that OBS has. */
const namesFor = (names: Names | ReadonlyMap<unknown, Names>, { scene }: ActionStep): Names =>
  'get' in names ? (names.get(scene) ?? [...new Set([...names.values()].flat())]) : names;

/** What a condition can find out of the viewer by itself. */
export const OF_VIEWER: ReadonlyMap<unknown, readonly string[]> = new Map([
  ['role', ['broadcaster', 'mod', 'vip', 'sub']],
  ['platform', platformIds({ kind: 'streaming', order: 'chat' })],
]);

/**
 * A component of its own because useRecords is a hook: control() reaches it for some fields only,
 * and a hook can't be called conditionally.
 */
function RecordField({
  field,
  value,
  onChange,
}: {
  field: Described;
  value: string;
  onChange: (id: string) => void;
}) {
  const { records, none } = field;
  const options = [...(none ? [{ value: '', label: t(none) }] : []), ...useRecords(records)];
  // Names the label for a value that isn't among the options. A bare id would mean nothing to the
  // streamer, so it reads as deleted. A value with a brace may hold a token, and other kinds may
  // be stored by name, so those are shown as they are.
  const isGone = KNOWN_BY_ID.has(records) && !value.includes('{');
  return (
    <SelectMenu
      size="md"
      value={value}
      onChange={onChange}
      options={withStored(options, value, isGone ? t('Deleted') : value)}
    />
  );
}

/** One field of a step, in the form that suits what it is for. */
export function StepField({ step, param, onChange }: StepFieldProps) {
  // Called for fields that have nothing to do with OBS, too, since hooks can't depend on the kind
  // of field.
  const obs = useObsNames();
  const { type, key } = { type: step.type, key: param.key };
  const field = fieldOf(type, param);
  // The default stands in for null or undefined only. A field that was emptied on purpose stays
  // empty.
  const stored = step[key] ?? param.default;
  const text = isText(stored) ? stored : toText(stored);
  const placeholder =
    (field.placeholder && t(field.placeholder)) || toText(param.default) || t('type { for tokens');

  // Called as a function, not used as a component. Being made anew on each render, it would be a
  // new component type each time, and the input would lose the focus while typing.
  function control() {
    if (field.choices) {
      const options = field.choices.map(([value, label]) => ({ value, label: t(label) }));
      return <SelectMenu size="md" value={text} onChange={onChange} options={withStored(options, text)} />;
    }
    if (field.records) return <RecordField field={field} onChange={onChange} value={text} />;
    if (field.names) {
      return (
        <ComboInput
          value={text}
          onChange={onChange}
          options={namesFor(obs[field.names], step)}
          placeholder={obs.isConnected ? t('Pick one or type its name') : t('Its name in OBS')}
        />
      );
    }
    // Suggests the known roles or platforms as the right side of such a condition. For any other
    // key or op this is falsy, and the checks below go on.
    const compared = key === 'right' && OF_VIEWER.get(step.op);
    if (compared) return <ComboInput value={text} onChange={onChange} options={compared} />;
    // Both controls edit the same value, so that a token can be typed in place of a picked color.
    if (field.look === 'color') {
      return (
        <span className="sd-color-field">
          <ColorPicker
            title={t('Pick a color')}
            value={text}
            fallback={toText(param.default) || '#ffffff'}
            onChange={onChange}
          />
          <TokenInput value={text} onChange={onChange} placeholder={placeholder} className="sd-hex" />
        </span>
      );
    }
    if (param.type === 'number') {
      // The stored value times the unit is what the box shows. With seconds, 1500 shows as 1.5,
      // and typing 2 stores 2 / 0.001 = 2000. With percent, 0.57 shows as 57.
      const unit = field.look === 'seconds' || field.look === 'percent' ? UNITS[field.look] : 1;
      // Stored text that is no number shows as 0 but stays stored until the box is edited. An
      // emptied box gives NaN, which is saved as 0.
      return (
        <NumberBox
          step={field.look === 'seconds' || key === 'by' ? 'any' : 1}
          value={rounded(Number(text) * unit) || 0}
          onChange={({ target }) => onChange(rounded((target.valueAsNumber || 0) / unit))}
        />
      );
    }
    // What is typed is stored as text without parsing, so it may be incomplete in between. A
    // stored list or object is shown as indented JSON and becomes text with the first edit.
    if (param.type === 'json') {
      return (
        <textarea
          className="ui-input step-json"
          rows={2}
          spellCheck={false}
          value={isText(stored) ? stored : JSON.stringify(stored, null, 2)}
          onChange={({ target }) => onChange(target.value)}
        />
      );
    }
    return (
      <TokenInput
        value={text}
        onChange={onChange}
        multiline={field.look === 'long'}
        placeholder={placeholder}
      />
    );
  }

  const isWide = field.look === 'long' || field.look === 'wide' || param.type === 'json';
  return (
    <div data-wide={isWide || undefined}>
      <Field label={t(field.label)} hintInline={field.hint && t(field.hint)}>
        {control()}
      </Field>
    </div>
  );
}
