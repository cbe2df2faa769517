import { ChevronDown, ChevronUp, type LucideIcon } from 'lucide-react';
import { type ClipboardEvent, type InputHTMLAttributes, type KeyboardEvent, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { useControlName } from './fieldLabel.tsx';
import { clamp, isTyped, isWhole, numberIn, stepped, wholeIn } from './numbers.ts';
import type { NumberChange } from './props.ts';

interface SteppersProps {
  onStep: (direction: 1 | -1) => void;
  disabled?: boolean;
}

/** For the pointer alone: the keyboard has the keys Up and Down. Pressing them leaves the focus where it is. */
export function Steppers({ onStep, disabled }: SteppersProps) {
  const stepper = (direction: 1 | -1, label: string, Icon: LucideIcon) => (
    <button
      type="button"
      tabIndex={-1}
      disabled={disabled}
      aria-label={label}
      onMouseDown={event => event.preventDefault()}
      onClick={() => onStep(direction)}
    >
      <Icon size={11} strokeWidth={2.5} aria-hidden="true" />
    </button>
  );
  return (
    <span className="ui-num-steps">
      {stepper(1, t('Increase'), ChevronUp)}
      {stepper(-1, t('Decrease'), ChevronDown)}
    </span>
  );
}

const report = (text: string) => ({
  target: { value: text, valueAsNumber: text === '' ? Number.NaN : Number(text) },
  currentTarget: { value: text },
});

interface NumberBoxProps extends Omit<InputHTMLAttributes<HTMLInputElement>, 'value' | 'onChange' | 'type'> {
  value: string | number | null | undefined;
  /** Typed values come as typed, also outside the bounds: the caller decides about them. */
  onChange: (change: NumberChange) => void;
  /**
   * Reports once when the box is left, or at a stepper, and within the bounds. For a value that acts at once: the "5" on
   * the way to "500" is none.
   */
  deferred?: boolean;
  /** What a step does, where the next number isn't one more. */
  onStep?: (from: number, direction: 1 | -1) => void;
}

/**
 * A number box without the system's spinners. Unless it is `deferred` it reports what is typed, and bounds hold for its
 * steppers only. It is a text field, because the browser changes a number field by the wheel while the page scrolls under the pointer.
 */
export function NumberBox({
  value,
  onChange,
  min,
  max,
  step = 1,
  deferred = false,
  onStep,
  disabled,
  className = '',
  style,
  title,
  onKeyDown,
  onPaste,
  onBlur,
  ...rest
}: NumberBoxProps) {
  const [typed, setTyped] = useState<string | null>(null);
  const name = useControlName(rest['aria-label']);
  const decimals = !isWhole(step);
  const negative = !isTyped(min) || Number(min) < 0;
  const numberOf = decimals ? numberIn : wholeIn;
  const takes = (text: string) =>
    [...text].every(key => (decimals ? /[\d.]/ : /[\d.,'’\s]/).test(key) || (key === '-' && negative));

  function moveBy(direction: 1 | -1) {
    setTyped(null);
    const from = (deferred && numberOf(typed ?? '')) || value;
    if (onStep) onStep(Number(from), direction);
    else onChange(report(stepped(from, direction, { min, max, step })));
  }

  function leave() {
    setTyped(null);
    const number = numberOf(typed ?? '');
    if (!deferred || !number) return;
    const kept = clamp(Number(number), min, max);
    if (kept !== Number(value)) onChange(report(String(kept)));
  }

  function pressed(event: KeyboardEvent<HTMLInputElement>) {
    onKeyDown?.(event);
    if (event.defaultPrevented || event.ctrlKey || event.metaKey || event.altKey) return;
    if (event.key === 'Enter' && !event.nativeEvent.isComposing) {
      if (deferred) event.currentTarget.blur();
      // From here on it shows what its owner makes of the number.
      else setTyped(null);
    }
    const arrow = { ArrowUp: 1, ArrowDown: -1 }[event.key] as 1 | -1 | undefined;
    if (arrow) moveBy(arrow);
    // Only a typed comma is a decimal point: a pasted one may part thousands.
    const key = event.key === ',' ? '.' : event.key;
    if (arrow || (key.length === 1 && !takes(key))) event.preventDefault();
  }

  function pasted(event: ClipboardEvent<HTMLInputElement>) {
    onPaste?.(event);
    if (!takes(event.clipboardData.getData('text').trim())) event.preventDefault();
  }

  return (
    <span
      className={`ui-num ${className}`.trim()}
      style={style}
      title={title}
      data-disabled={disabled || undefined}
    >
      <input
        // As in the box of a slider.
        onFocus={event => event.target.select()}
        {...name}
        {...rest}
        type="text"
        role="spinbutton"
        inputMode={decimals ? 'decimal' : 'numeric'}
        autoComplete="off"
        className="ui-num-input"
        disabled={disabled}
        aria-valuenow={isTyped(value) ? Number(value) || 0 : undefined}
        aria-valuemin={isTyped(min) ? Number(min) : undefined}
        aria-valuemax={isTyped(max) ? Number(max) : undefined}
        value={typed ?? value ?? ''}
        onChange={event => {
          setTyped(event.target.value);
          if (!deferred) onChange(report(numberOf(event.target.value)));
        }}
        onKeyDown={pressed}
        onPaste={pasted}
        onBlur={event => {
          leave();
          onBlur?.(event);
        }}
      />
      <Steppers onStep={moveBy} disabled={disabled} />
    </span>
  );
}
