import { useState } from 'react';
import { useLayer } from '../layers/stack.ts';
import { useControlName } from './fieldLabel.tsx';
import { wholePaste } from './wholePaste.ts';

/** For a text that acts at once, such as an address to connect to: half of it is none. */
interface SavedInputProps {
  value: string;
  /** Called when the box is left, Enter pressed or the whole text pasted, and only with another value. */
  onSave: (value: string) => void;
  /** What is saved of a typed text. */
  clean?: (typed: string) => string;
  placeholder?: string;
  type?: 'text' | 'password';
  translate?: 'no';
  ariaLabel?: string;
  className?: string;
}

/** What is typed belongs to the box until it is left: the saved value may come anew meanwhile. */
export function SavedInput({
  value,
  onSave,
  clean = typed => typed.trim(),
  ariaLabel,
  className = '',
  ...rest
}: SavedInputProps) {
  const name = useControlName(ariaLabel);
  const [typed, setTyped] = useState<string | null>(null);
  function save(text = typed) {
    if (text === null) return;
    const next = clean(text);
    setTyped(null);
    if (next !== value) onSave(next);
  }
  // Escape brings the saved value back, and leaves a dialog around it open.
  useLayer(typed !== null, { parts: () => [], onEscape: () => setTyped(null), isTip: true });
  return (
    <input
      {...name}
      {...rest}
      className={`ui-input ${className}`.trim()}
      spellCheck={false}
      autoComplete="off"
      maxLength={300}
      value={typed ?? value}
      onChange={({ target }) => setTyped(target.value)}
      onBlur={() => save()}
      onPaste={event => {
        const pasted = wholePaste(event);
        if (!pasted) return;
        event.preventDefault();
        save(pasted);
      }}
      onKeyDown={({ key, nativeEvent }) => {
        if (key === 'Enter' && !nativeEvent.isComposing) save();
      }}
    />
  );
}
