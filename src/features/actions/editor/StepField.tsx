import type { StepParam } from '#shared/actions/stepTypes.ts';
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
import { type StepField as Described, fieldOf } from './fields.ts';
import { useRecords } from './records.ts';

interface StepFieldProps {
  step: ActionStep;
  param: StepParam;
  onChange: (value: unknown) => void;
}

/** How many of its own unit make one that the box shows. */
const UNITS = { seconds: 1000, percent: 0.01 } as const;

/** Also what the field holds although it is no choice, such as a token or what was deleted since. */
const withStored = (options: { value: string; label: string }[], value: string, none?: string) => {
  const all = none === undefined ? options : [{ value: '', label: none }, ...options];
  return all.some(option => option.value === value) ? all : [...all, { value, label: value }];
};

function RecordField({
  field,
  value,
  onChange,
}: {
  field: Described;
  value: string;
  onChange: (id: string) => void;
}) {
  const records = useRecords(field.records);
  return (
    <SelectMenu
      size="md"
      value={value}
      onChange={onChange}
      options={withStored(records, value, field.none && t(field.none))}
    />
  );
}

/** One field of a step, in the form that suits what it is for. */
export function StepField({ step, param, onChange }: StepFieldProps) {
  const obs = useObsNames();
  const { type, key } = { type: step.type, key: param.key };
  const field = fieldOf(type, param);
  const stored = step[key] ?? param.default;
  const text = isText(stored) ? stored : toText(stored);
  const placeholder =
    (field.placeholder && t(field.placeholder)) || toText(param.default) || t('type { for tokens');

  function control() {
    if (field.choices) {
      const options = field.choices.map(([value, label]) => ({ value, label: t(label) }));
      return <SelectMenu size="md" value={text} onChange={onChange} options={withStored(options, text)} />;
    }
    if (field.records) return <RecordField {...{ field, onChange }} value={text} />;
    if (field.names) {
      return (
        <ComboInput
          value={text}
          onChange={onChange}
          options={obs[field.names]}
          placeholder={obs.isConnected ? t('Pick one or type its name') : t('Its name in OBS')}
        />
      );
    }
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
      const unit = field.look === 'seconds' || field.look === 'percent' ? UNITS[field.look] : 1;
      return (
        <NumberBox
          step={field.look === 'seconds' ? 'any' : 1}
          value={Number(text) / unit || 0}
          onChange={({ target }) => onChange((target.valueAsNumber || 0) * unit)}
        />
      );
    }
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

  return (
    <div className="step-field" data-wide={field.look === 'long' || param.type === 'json' || undefined}>
      <Field label={t(field.label)} hintInline={field.hint && t(field.hint)}>
        {control()}
      </Field>
    </div>
  );
}
