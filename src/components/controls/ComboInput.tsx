import type { ComboInputProps } from './props.ts';
import { SuggestInput } from './SuggestInput.tsx';

const MOST = 30;

/** A text of one's own, or one of those that were used before. */
export function ComboInput({ onChange, options, ...box }: ComboInputProps) {
  const typed = box.value.toLowerCase();
  return (
    <SuggestInput
      {...box}
      onType={onChange}
      items={options.filter(option => option.toLowerCase().includes(typed)).slice(0, MOST)}
      onPick={onChange}
    >
      {option => (
        <span className="sd-option-text" translate="no">
          {option}
        </span>
      )}
    </SuggestInput>
  );
}
