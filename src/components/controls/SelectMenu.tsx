/*
 * Draws a button that opens a list of options below it and reports the value of the one that is
 * picked. The focus stays on the button throughout, so its key handler drives the list, and
 * `active` marks the option that Enter would take, apart from the one that `value` selects.
 * Opening starts `active` at the selected option. Arrows, the pointer and typed letters then move
 * it, and `onChange` is called only when an option is chosen.
 */
import { Check, ChevronDown } from 'lucide-react';
import {
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { searchLetters } from '#shared/searchLetters.ts';
import { t } from '../../i18n/index.ts';
import { Popover } from '../layers/Popover.tsx';
import { useControlName } from './fieldLabel.tsx';
import type { Styled } from './props.ts';
import { hasText } from './tips.tsx';

export interface SelectOption<Value extends string | number> {
  value: Value;
  label: ReactNode;
  hint?: ReactNode;
  icon?: ReactNode;
  /**
   * Letters, arrows and the pointer can still make it the active one, but `choose` refuses it.
   */
  disabled?: boolean;
}

/** The least room under the button that the list opens into. */
const ROOM_BELOW = 220;
/** After such a rest, the next letter begins another name. */
const TYPING_MS = 800;

/** The option that typed letters mean: by the start of its text, else of a word in it. */
function findTyped(list: HTMLElement, typed: string) {
  // Each text gets a leading space, so that a space before the wanted letters marks the start of a
  // word. With "yo" typed, "new york" fails the first pass, which compares from position 1, and is
  // found by the second through " yo". The result is a position among the rendered options, or -1.
  const wanted = searchLetters(typed);
  const texts = [...list.querySelectorAll('.sd-option-text')].map(
    one => ` ${searchLetters(one.textContent)}`,
  );
  const first = texts.findIndex(text => text.startsWith(wanted, 1));
  return first >= 0 ? first : texts.findIndex(text => text.includes(` ${wanted}`));
}

interface SelectMenuProps<Value extends string | number> extends Styled {
  /** Compared as text, so a stored number finds its option. */
  value: string | number | null | undefined;
  options?: readonly SelectOption<Value>[];
  /**
   * Gets the option's own value, so a number arrives as a number even where `value` was its text.
   */
  onChange: (value: Value) => void;
  placeholder?: string;
  disabled?: boolean;
  size?: 'sm' | 'md';
  align?: 'left' | 'right';
  ariaLabel?: string;
}

export function SelectMenu<Value extends string | number>({
  value,
  options = [],
  onChange,
  placeholder,
  disabled = false,
  size = 'sm',
  align = 'left',
  className = '',
  style,
  ariaLabel,
}: SelectMenuProps<Value>) {
  const button = useRef<HTMLButtonElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const [open, setOpen] = useState(false);
  const [active, setActive] = useState(0);
  const [width, setWidth] = useState(0);
  // The letters typed in one go; empty again after a rest of `TYPING_MS`.
  const [typed, setTyped] = useState('');
  const id = useId();
  const name = useControlName(ariaLabel);
  // A stored 5 finds the option "5". Null and undefined count as the empty text, so an option with
  // that value is selected by them; without a match the index is -1 and the placeholder shows.
  const index = options.findIndex(option => String(option.value) === String(value ?? ''));
  const chosen = options[index];
  const optionId = (at: number) => `${id}${at}`;

  function show() {
    // With nothing selected, -1 becomes 0 and the first option is active.
    setActive(Math.max(0, index));
    // Measured at each opening: a button of 340 pixels gets a list of 340, one of 180 a list of
    // 260.
    setWidth(button.current?.offsetWidth ?? 0);
    setOpen(true);
  }

  function choose(at: number) {
    const option = options[at];
    // Also covers an empty list, where no option stands at the active position. The list stays
    // open then.
    if (!option || option.disabled) return;
    setOpen(false);
    button.current?.focus({ preventScroll: true });
    onChange(option.value);
  }

  useEffect(() => {
    // Counts on the options being the direct children of the list, in the order of `options`.
    if (open) list.current?.children[active]?.scrollIntoView({ block: 'nearest' });
  }, [open, active]);

  // Some lists hold hundreds of voices. Found before the next key, which may be Enter.
  useLayoutEffect(() => {
    if (!typed) return;
    // Without a match the active option stays where it was. Each new letter clears the timer of
    // the one before, so the rest is counted from the last letter.
    const found = open && list.current ? findTyped(list.current, typed) : -1;
    if (found >= 0) setActive(found);
    const timer = setTimeout(setTyped, TYPING_MS, '');
    return () => clearTimeout(timer);
  }, [open, typed]);

  function onKeyDown(event: KeyboardEvent) {
    const { key, ctrlKey, metaKey, altKey } = event;
    const last = options.length - 1;
    // Named keys such as "Enter" are longer than one character. A space counts as a letter only
    // once something is typed, as in "new y"; before that it opens the list or chooses. Shortcuts
    // with a modifier pass through.
    if (key.length === 1 && (key !== ' ' || typed) && !ctrlKey && !metaKey && !altKey) {
      event.preventDefault();
      if (!open) show();
      return setTyped(typed + key);
    }
    if (!open) {
      if (!['ArrowDown', 'ArrowUp', 'Enter', ' '].includes(key)) return;
      // Without this, the browser would follow Enter with a click on the button, which toggles the
      // list again.
      event.preventDefault();
      return show();
    }
    // The list is no stop of its own: the focus moves on from the button.
    if (key === 'Tab') return setOpen(false);
    // The arrows stop at both ends instead of going round: with three options, ArrowDown at 2
    // stays at 2.
    const moves: Record<string, () => void> = {
      ArrowDown: () => setActive(Math.min(active + 1, last)),
      ArrowUp: () => setActive(Math.max(active - 1, 0)),
      Home: () => setActive(0),
      End: () => setActive(last),
      Enter: () => choose(active),
      ' ': () => choose(active),
    };
    // Other keys keep what the browser does with them.
    if (!Object.hasOwn(moves, key)) return;
    event.preventDefault();
    moves[key]?.();
  }

  return (
    <>
      <button
        ref={button}
        type="button"
        role="combobox"
        className={`sd-select ${className}`.trim()}
        style={style}
        data-size={size}
        data-empty={!chosen || undefined}
        disabled={disabled}
        aria-haspopup="listbox"
        aria-expanded={open}
        aria-controls={open ? id : undefined}
        aria-activedescendant={open ? optionId(active) : undefined}
        onClick={() => (open ? setOpen(false) : show())}
        onKeyDown={onKeyDown}
        {...name}
      >
        {chosen?.icon}
        <span className="sd-select-label">{chosen?.label ?? (placeholder || t('Select…'))}</span>
        <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
      </button>
      <Popover
        open={open}
        onClose={() => setOpen(false)}
        anchor={button}
        align={align === 'right' ? 'end' : 'start'}
        room={ROOM_BELOW}
        className="sd-select-list"
        style={{ width: Math.max(width, 260) }}
      >
        <div ref={list} id={id} role="listbox" {...name}>
          {options.map((option, at) => (
            // biome-ignore lint/a11y/useFocusableInteractive: the button keeps the focus and names the active one.
            // biome-ignore lint/a11y/useKeyWithClickEvents: the button takes the keys.
            <div
              key={option.value}
              id={optionId(at)}
              role="option"
              className="sd-option"
              aria-selected={at === index}
              aria-disabled={option.disabled || undefined}
              data-active={at === active || undefined}
              onPointerMove={({ movementX, movementY }) => {
                // A list that scrolls under a resting pointer doesn't choose.
                if (movementX || movementY) setActive(at);
              }}
              onClick={() => choose(at)}
            >
              <span className="sd-option-check">
                {at === index && <Check size={14} aria-hidden="true" />}
              </span>
              {option.icon}
              <span className="sd-option-text">
                <span>{option.label}</span>
                {hasText(option.hint) && <span className="sd-option-hint">{option.hint}</span>}
              </span>
            </div>
          ))}
        </div>
      </Popover>
    </>
  );
}

type DockSelectProps<Value extends string | number> = Pick<
  SelectMenuProps<Value>,
  'value' | 'options' | 'onChange' | 'placeholder' | 'disabled' | 'ariaLabel'
>;

/**
 * `size` comes after the spread props, so it is fixed here.
 */
export const DockSelect = <Value extends string | number>(props: DockSelectProps<Value>) => (
  <SelectMenu {...props} size="sm" />
);
