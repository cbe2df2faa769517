import type { ReactNode } from 'react';
import { ColorInput, type ColorInputProps, InfoTip, useLabel } from '../controls/index.ts';

interface ColorRowProps extends Pick<ColorInputProps, 'value' | 'onChange' | 'swatches'> {
  label: string;
  hint?: ReactNode;
}

/** A colour of an overlay's look, in one line with its label as a switch is. */
export function ColorRow({ label: text, hint, ...color }: ColorRowProps) {
  const { label, control } = useLabel(text, { className: 'ui-label' }, <ColorInput {...color} />);
  return (
    <div className="sd-color-row">
      <span className="sd-with-tip">
        {label}
        <InfoTip text={hint} />
      </span>
      {control}
    </div>
  );
}
