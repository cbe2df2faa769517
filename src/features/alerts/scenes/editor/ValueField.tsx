/*
 * Shows a number as text and holds what is being typed apart from the real value. `typed` is null
 * until the text is edited, and the input then falls back to `shown`. Both Enter and Escape end in
 * a blur, so `leave` is the one place that reports a change.
 */
import { type ReactNode, useId, useState } from 'react';
import { flushSync } from 'react-dom';
import { clamp, numberIn } from '../../../../components/controls/numbers.ts';
import { t } from '../../../../i18n/index.ts';

interface ValueFieldProps {
  label: string;
  unit?: string;
  value: number;
  min: number;
  max: number;
  onChange: (value: number) => void;
  /** Beside the label. */
  extra?: ReactNode;
}

/** A number that counts once it is typed to its end: a layer shouldn't jump with every digit. */
export function ValueField({ label, unit, value, min, max, onChange, extra }: ValueFieldProps) {
  const id = useId();
  const [typed, setTyped] = useState<string | null>(null);
  // Two decimals at most, without trailing zeros: 480.00 becomes 480.
  const shown = String(Number(value.toFixed(2)));

  function leave() {
    const number = numberIn(typed ?? '');
    setTyped(null);
    // Text equal to `shown` is skipped, or retyping 33.33 would overwrite a stored 33.3333.
    if (number && typed !== shown) onChange(clamp(Number(number), min, max));
  }

  return (
    <div className="value-field">
      <span>
        <label htmlFor={id} className="ui-label">
          {label}
        </label>
        {extra}
      </span>
      <input
        id={id}
        type="text"
        inputMode="decimal"
        autoComplete="off"
        className="ui-input"
        title={unit ? t('Edit value ({unit})', { unit }) : t('Edit value')}
        value={typed ?? shown}
        onFocus={event => event.target.select()}
        onChange={event => setTyped(event.target.value)}
        onBlur={leave}
        onKeyDown={event => {
          // While an input method is composing, Enter confirms its text and must not leave the
          // field.
          if (event.nativeEvent.isComposing || !['Enter', 'Escape'].includes(event.key)) return;
          // `blur()` runs `leave` at once. Without the flush it would still see the typed text and
          // save what Escape should discard.
          if (event.key === 'Escape') flushSync(() => setTyped(null));
          event.currentTarget.blur();
        }}
      />
    </div>
  );
}
