/*
 * Joins a text box to a suggestion list, with the text held by the caller and only the open state
 * held here. Typing, focus and clicks open the list; leaving the box or picking an item closes it.
 * Keys go to the list first, and the box handles what it doesn't take.
 */
import { type ReactNode, useRef, useState } from 'react';
import { useControlName } from './fieldLabel.tsx';
import { type SuggestionOptions, Suggestions, useSuggestions } from './suggestions.tsx';

interface SuggestInputProps<Item>
  extends Pick<SuggestionOptions<Item>, 'items' | 'onPick' | 'first' | 'isSearching'> {
  value: string;
  onType: (text: string) => void;
  placeholder?: string;
  ariaLabel?: string;
  disabled?: boolean;
  maxLength?: number;
  /** How an item is drawn. */
  children: (item: Item) => ReactNode;
}

/** A box for any text, with a list of what may be meant. */
export function SuggestInput<Item>({
  onType,
  items,
  onPick,
  first,
  isSearching,
  ariaLabel,
  children,
  ...box
}: SuggestInputProps<Item>) {
  const anchor = useRef<HTMLInputElement>(null);
  const [isOpen, setOpen] = useState(false);
  const name = useControlName(ariaLabel);
  function pick(item: Item) {
    onPick(item);
    setOpen(false);
  }
  // While closed it is given no items, whatever the caller still passes.
  const list = useSuggestions({
    items: isOpen ? items : [],
    onPick: pick,
    first,
    isSearching,
    // Enter without an item picks nothing and leaves the typed text as it is.
    onEnter: item => item !== undefined && pick(item),
  });

  function open() {
    list.restart();
    setOpen(true);
  }

  return (
    <>
      <input
        ref={anchor}
        {...name}
        {...list.box}
        {...box}
        role="combobox"
        aria-expanded={list.isOpen}
        type="text"
        className="ui-input"
        autoComplete="off"
        onChange={({ target }) => {
          onType(target.value);
          open();
        }}
        onFocus={open}
        // It keeps the focus after a choice.
        onClick={open}
        onBlur={() => setOpen(false)}
        onKeyDown={event => {
          // An Enter that confirms a word in an input method must not pick an item.
          if (event.nativeEvent.isComposing || list.takesKey(event)) return;
          if (event.key === 'ArrowDown') open();
          // With nothing chosen and no search running, Enter keeps its usual effect, such as
          // sending a form.
          if (event.key !== 'Enter' || !(list.chosen !== undefined || isSearching)) return;
          event.preventDefault();
          list.enter();
        }}
      />
      <Suggestions of={list} anchor={anchor} onClose={() => setOpen(false)}>
        {children}
      </Suggestions>
    </>
  );
}
