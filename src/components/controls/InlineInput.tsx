/*
 * Puts a label and an input on one line. The type decides which input: numbers go to `NumberBox`,
 * everything else to a plain input, and both hand their changes to the same `onChange`.
 */
import type { ChangeEvent, ReactNode } from 'react';
import { InlineField } from './layout.tsx';
import { NumberBox } from './NumberBox.tsx';
import type { NumberChange } from './props.ts';

interface InlineInputProps {
  label: ReactNode;
  value: string | number | null | undefined;
  /**
   * Both kinds of change carry `target.value` as text. For a number, `target.valueAsNumber` is NaN
   * when the box is emptied, so a caller has to handle that before storing it.
   */
  onChange: (change: NumberChange | ChangeEvent<HTMLInputElement>) => void;
  type?: 'text' | 'number' | 'password' | 'url' | 'email';
  placeholder?: string;
  title?: string;
  className?: string;
  inputClassName?: string;
  /**
   * The bounds and the step reach the number box only; other types ignore them.
   */
  min?: number;
  max?: number;
  step?: number | 'any';
  /** Of a number, as `NumberBox` has it. */
  deferred?: boolean;
}

export function InlineInput({
  label,
  value,
  onChange,
  type = 'text',
  placeholder,
  title,
  className,
  inputClassName = '',
  min,
  max,
  step,
  deferred,
}: InlineInputProps) {
  return (
    <InlineField label={label} title={title} className={className}>
      {type === 'number' ? (
        <NumberBox
          value={value}
          onChange={onChange}
          min={min}
          max={max}
          step={step}
          deferred={deferred}
          placeholder={placeholder}
          className={inputClassName}
        />
      ) : (
        <input
          type={type}
          placeholder={placeholder}
          onChange={onChange}
          value={value ?? ''}
          className={inputClassName}
        />
      )}
    </InlineField>
  );
}
