import { searchLetters } from '#shared/searchLetters.ts';
import { SuggestInput } from './SuggestInput.tsx';

const MOST = 30;

interface ComboInputProps {
  value: string;
  /** Every typed text as well as a chosen one. */
  onChange: (text: string) => void;
  options: readonly string[];
  placeholder?: string;
  ariaLabel?: string;
  disabled?: boolean;
  maxLength?: number;
}

/** A text of one's own, or one of those that were used before. */
export function ComboInput({ onChange, options, ...box }: ComboInputProps) {
  const typed = searchLetters(box.value);
  // One that has been chosen leads to the others, not to itself alone.
  const isChosen = options.includes(box.value);
  return (
    <SuggestInput
      {...box}
      onType={onChange}
      items={options.filter(option => isChosen || searchLetters(option).includes(typed)).slice(0, MOST)}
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
