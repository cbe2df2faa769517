import { useRef, useState } from 'react';
import { useControlName } from './fieldLabel.tsx';
import type { ComboInputProps } from './props.ts';
import { Suggestions, useSuggestions } from './suggestions.tsx';

const MOST = 30;

/** A text of one's own, or one of those that were used before. */
export function ComboInput({
  value,
  onChange,
  options,
  placeholder,
  ariaLabel,
  disabled,
  maxLength,
}: ComboInputProps) {
  const box = useRef<HTMLInputElement>(null);
  const [isOpen, setOpen] = useState(false);
  const name = useControlName(ariaLabel);
  const typed = value.toLowerCase();
  const list = useSuggestions({
    items: isOpen ? options.filter(option => option.toLowerCase().includes(typed)).slice(0, MOST) : [],
    onPick(option) {
      onChange(option);
      setOpen(false);
    },
  });

  function open() {
    list.restart();
    setOpen(true);
  }

  return (
    <>
      <input
        ref={box}
        {...name}
        {...list.box}
        role="combobox"
        aria-expanded={list.isOpen}
        type="text"
        className="ui-input"
        autoComplete="off"
        disabled={disabled}
        maxLength={maxLength}
        placeholder={placeholder}
        value={value}
        onChange={({ target }) => {
          onChange(target.value);
          open();
        }}
        onFocus={open}
        onBlur={() => setOpen(false)}
        onKeyDown={event => {
          if (event.nativeEvent.isComposing || list.takesKey(event)) return;
          if (event.key === 'ArrowDown') open();
          if (event.key !== 'Enter' || list.chosen === undefined) return;
          event.preventDefault();
          list.onPick(list.chosen);
        }}
      />
      <Suggestions of={list} anchor={box} onClose={() => setOpen(false)}>
        {option => (
          <span className="sd-option-text" translate="no">
            {option}
          </span>
        )}
      </Suggestions>
    </>
  );
}
