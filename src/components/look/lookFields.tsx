import { SwitchRow } from '../controls/index.ts';
import { ColorRow } from './ColorRow.tsx';
import { Slider } from './Slider.tsx';

type Named<Look, Value> = {
  [Key in keyof Look]: Look[Key] extends Value ? Key : never;
}[keyof Look];

interface NumberOptions {
  step?: number;
  /** Behind the number; pixels unless it says otherwise. */
  suffix?: string;
  hint?: string;
  /** Stored as a part of 1, and shown in percent. */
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
      { isPart, step = 1, suffix = 'px', hint }: NumberOptions = {},
    ) {
      const value = look[name] as number;
      return (
        <Slider
          label={label}
          hint={hint}
          min={min}
          max={max}
          step={step}
          suffix={suffix}
          value={isPart ? Math.round(value * 100) : value}
          onChange={next => set(name, isPart ? next / 100 : next)}
        />
      );
    },
    toggle: (name: Named<Look, boolean>, label: string, hint?: string) => (
      <SwitchRow label={label} hint={hint} checked={look[name] as boolean} onChange={on => set(name, on)} />
    ),
    color: (name: Named<Look, string>, label: string) => (
      <ColorRow label={label} value={look[name] as string} onChange={color => set(name, color)} />
    ),
  };
}
