import type { ReactNode } from 'react';
import { InfoTip, SliderField, type SliderFieldProps } from '../controls/index.ts';

export interface SliderProps
  extends Pick<SliderFieldProps, 'value' | 'onChange' | 'min' | 'max' | 'step' | 'suffix'> {
  label: string;
  hint?: ReactNode;
  /** Stored as a part of 1, and shown in percent: so are `min`, `max` and `step`. */
  isPart?: boolean;
}

/** A number of an overlay's look, with its label and what it does. */
export const Slider = ({ label, hint, isPart, value, onChange, ...rest }: SliderProps) => (
  <SliderField
    suffix={isPart ? '%' : undefined}
    {...rest}
    value={isPart ? Math.round((value ?? 0) * 100) : value}
    onChange={isPart ? percent => onChange(percent / 100) : onChange}
    ariaLabel={label}
    label={
      <span className="sd-with-tip">
        <span className="ui-label">{label}</span>
        <InfoTip text={hint} />
      </span>
    }
  />
);
