import { InlineField } from './layout.tsx';
import { NumberBox } from './NumberBox.tsx';
import type { InlineInputProps } from './props.ts';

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
}: InlineInputProps) {
  return (
    <InlineField label={label} title={title} className={className}>
      {type === 'number' ? (
        <NumberBox {...{ value, onChange, min, max, step, placeholder }} className={inputClassName} />
      ) : (
        <input {...{ type, placeholder, onChange }} value={value ?? ''} className={inputClassName} />
      )}
    </InlineField>
  );
}
