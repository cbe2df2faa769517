import type { ReactNode } from 'react';
import { t } from '../../i18n/index.ts';
import { Field, SegmentedControl, SelectMenu, SwitchRow } from '../controls/index.ts';
import { ColorRow } from './ColorRow.tsx';
import { Slider } from './Slider.tsx';

type Named<Look, Value> = {
  [Key in keyof Look]: Look[Key] extends Value ? Key : never;
}[keyof Look];

interface NumberOptions {
  step?: number;
  /** Behind the number; pixels or percent unless it says otherwise. */
  suffix?: string;
  hint?: ReactNode;
  isPart?: true;
}

interface ColorOptions {
  hint?: ReactNode;
  /** What is drawn in place of the look's own colour. */
  shown?: string;
}

export interface Choice {
  value: string;
  label: string;
}
/** More of them stand in a menu. */
const MOST_SEGMENTS = 3;

/** What the chosen one is called, for the line of a folded card. */
export const chosenLabel = (options: readonly Choice[], value: string) =>
  (options.find(option => option.value === value) ?? options[0])?.label;

/**
 * Controls that are each tied to one value of an overlay's settings: `slider('fontSize', t('Text size'), 10, 32)`. Each
 * colour offers those of the `palette` again.
 */
export function lookFields<Look extends object>(
  look: Look,
  edit: (fields: Partial<Look>) => void,
  palette: readonly Named<Look, string>[] = [],
) {
  const set = (name: keyof Look, value: unknown) => edit({ [name]: value } as Partial<Look>);
  const choice = (name: Named<Look, string>, label: string, options: readonly Choice[], hint?: ReactNode) => {
    const row = { options, value: look[name] as string, onChange: (value: string) => set(name, value) };
    const isMenu = options.length > MOST_SEGMENTS || options.length === 1;
    return (
      <Field label={label} hint={hint}>
        {isMenu ? <SelectMenu size="md" {...row} /> : <SegmentedControl {...row} />}
      </Field>
    );
  };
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
    toggle: (name: Named<Look, boolean>, label: string, hint?: ReactNode) => (
      <SwitchRow label={label} hint={hint} checked={look[name] as boolean} onChange={on => set(name, on)} />
    ),
    choice,
    align: (name: Named<Look, string>, label: string) =>
      choice(name, label, [
        { value: 'left', label: t('Left') },
        { value: 'center', label: t('Center') },
        { value: 'right', label: t('Right') },
      ]),
    color: (name: Named<Look, string>, label: string, { hint, shown }: ColorOptions = {}) => (
      <ColorRow
        label={label}
        hint={hint}
        value={shown ?? (look[name] as string)}
        swatches={palette.map(key => look[key] as string).filter(Boolean)}
        onChange={color => set(name, color)}
      />
    ),
  };
}
