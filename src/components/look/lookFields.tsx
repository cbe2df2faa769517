import { t } from '../../i18n/index.ts';
import { Field, SegmentedControl, SwitchRow } from '../controls/index.ts';
import { ColorRow } from './ColorRow.tsx';
import { Slider } from './Slider.tsx';

type Named<Look, Value> = {
  [Key in keyof Look]: Look[Key] extends Value ? Key : never;
}[keyof Look];

interface NumberOptions {
  step?: number;
  /** Behind the number; pixels or percent unless it says otherwise. */
  suffix?: string;
  hint?: string;
  isPart?: true;
}

/** Controls that are each tied to one value of an overlay's settings: `slider('fontSize', t('Text size'), 10, 32)`. */
export function lookFields<Look extends object>(look: Look, edit: (fields: Partial<Look>) => void) {
  const set = (name: keyof Look, value: unknown) => edit({ [name]: value } as Partial<Look>);
  return {
    slider(
      name: Named<Look, number>,
      label: string,
      min: number,
      max: number,
      { isPart, step = 1, suffix = isPart ? '%' : 'px', hint }: NumberOptions = {},
    ) {
      return (
        <Slider
          label={label}
          hint={hint}
          min={min}
          max={max}
          step={step}
          suffix={suffix}
          isPart={isPart}
          value={look[name] as number}
          onChange={value => set(name, value)}
        />
      );
    },
    toggle: (name: Named<Look, boolean>, label: string, hint?: string) => (
      <SwitchRow label={label} hint={hint} checked={look[name] as boolean} onChange={on => set(name, on)} />
    ),
    align: (name: Named<Look, string>, label: string) => (
      <Field label={label}>
        <SegmentedControl
          value={look[name] as string}
          onChange={side => set(name, side)}
          options={[
            { value: 'left', label: t('Left') },
            { value: 'center', label: t('Center') },
            { value: 'right', label: t('Right') },
          ]}
        />
      </Field>
    ),
    color: (name: Named<Look, string>, label: string) => (
      <ColorRow label={label} value={look[name] as string} onChange={color => set(name, color)} />
    ),
  };
}
