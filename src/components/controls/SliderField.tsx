import { type ReactNode, useState } from 'react';
import { useControlName } from './fieldLabel.tsx';
import { Steppers } from './NumberBox.tsx';
import { clamp, isTyped, numberIn } from './numbers.ts';

export interface SliderFieldProps {
  value: number | null | undefined;
  onChange: (value: number) => void;
  min?: number;
  max?: number;
  step?: number;
  /** Reports once when the thumb is let go, instead of on every move. */
  deferred?: boolean;
  label: ReactNode;
  suffix?: string;
  /** The larger size of the VR pages. */
  vr?: boolean;
  disabled?: boolean;
  ariaLabel?: string;
}

type BoxProps = Pick<SliderFieldProps, 'value' | 'onChange' | 'min' | 'max' | 'step' | 'disabled'> & {
  decimals: number;
  /** Stands in the box, behind the number. */
  unit?: string;
};

/** The typed side of a slider: applies at once what lies within the bounds, and the rest, cut to them, on leaving. */
function SliderBox({ value, onChange, min, max, step, disabled, decimals, unit, ...name }: BoxProps) {
  const [typed, setTyped] = useState<string | null>(null);
  const shown = typed ?? (isTyped(value) ? Number(value).toFixed(decimals) : '');

  /** As the box will write it; null for what is no number. */
  const read = (text: string) => (numberIn(text) ? Number(Number(numberIn(text)).toFixed(decimals)) : null);

  function type(text: string) {
    setTyped(text);
    const number = read(text);
    if (number !== null && clamp(number, min, max) === number) onChange(number);
  }

  function leave() {
    if (typed === null) return;
    const number = read(typed);
    const next = number === null ? (value ?? 0) : clamp(number, min, max);
    setTyped(null);
    if (next !== value) onChange(next);
  }

  function moveBy(direction: 1 | -1) {
    const next = Number(numberIn(typed ?? '') || value || 0) + direction * (step || 1);
    setTyped(null);
    onChange(clamp(Number(next.toFixed(decimals)), min, max));
  }

  return (
    <span className="ui-num sd-num-input" data-disabled={disabled || undefined}>
      <input
        {...name}
        type="text"
        role="spinbutton"
        className="ui-num-input"
        inputMode="decimal"
        autoComplete="off"
        aria-valuenow={value ?? 0}
        aria-valuemin={min}
        aria-valuemax={max}
        disabled={disabled}
        value={shown}
        onChange={event => type(event.target.value)}
        // "60", typed beside a "30", would quietly become the highest number that it may be.
        onFocus={event => event.target.select()}
        onBlur={leave}
        onKeyDown={event => {
          if (event.key === 'Enter' && !event.nativeEvent.isComposing) event.currentTarget.blur();
          const arrow = { ArrowUp: 1, ArrowDown: -1 }[event.key] as 1 | -1 | undefined;
          if (!arrow) return;
          event.preventDefault();
          moveBy(arrow);
        }}
      />
      {unit && (
        <span className="sd-num-unit" aria-hidden="true">
          {unit}
        </span>
      )}
      <Steppers onStep={moveBy} disabled={disabled} />
    </span>
  );
}

export function SliderField({
  value,
  onChange,
  min,
  max,
  step = 1,
  deferred = false,
  label,
  suffix,
  vr = false,
  disabled = false,
  ariaLabel,
}: SliderFieldProps) {
  // Only while the thumb is held, and only when the move is not reported yet.
  const [held, setHeld] = useState<number | null>(null);
  const name = useControlName(ariaLabel ?? (typeof label === 'string' ? label : undefined));
  const decimals = step < 1 ? 2 : 0;
  const shown = held ?? value ?? min ?? 0;
  const low = min ?? 0;
  const filled = max !== undefined && max > low ? clamp(((shown - low) / (max - low)) * 100, 0, 100) : 0;

  function letGo() {
    if (held === null) return;
    setHeld(null);
    if (held !== value) onChange(held);
  }

  return (
    <div className="sd-slider" data-vr={vr || undefined}>
      <div className="sd-slider-head">
        <span>{label}</span>
        <SliderBox
          value={value}
          onChange={onChange}
          min={min}
          max={max}
          step={step}
          disabled={disabled}
          decimals={decimals}
          unit={suffix}
          {...name}
        />
      </div>
      <input
        {...name}
        type="range"
        min={min}
        max={max}
        step={step}
        disabled={disabled}
        value={shown}
        style={{ '--pct': `${filled}%` }}
        onChange={event => (deferred ? setHeld : onChange)(event.target.valueAsNumber)}
        // Whichever of these comes first reports; the others find nothing held.
        onPointerUp={letGo}
        onMouseUp={letGo}
        onTouchEnd={letGo}
        onKeyUp={letGo}
        onBlur={letGo}
      />
    </div>
  );
}
