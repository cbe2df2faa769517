import type { ReactNode } from 'react';
import { InfoTip, SliderField, type SliderFieldProps } from '../controls/index.ts';

interface SliderProps
  extends Pick<SliderFieldProps, 'value' | 'onChange' | 'min' | 'max' | 'step' | 'suffix'> {
  label: string;
  hint?: ReactNode;
}

/** A number of an overlay's look, with its label and what it does. */
export const Slider = ({ label, hint, ...rest }: SliderProps) => (
  <SliderField
    {...rest}
    ariaLabel={label}
    label={
      <span className="sd-with-tip">
        <span className="ui-label">{label}</span>
        <InfoTip text={hint} />
      </span>
    }
  />
);
