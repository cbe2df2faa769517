/*
 * Renders a length of time as a row of preset chips and a custom entry, in milliseconds. A preset
 * reports its value at once, whereas the custom chip just opens an input that counts in minutes,
 * whose result is multiplied back and rounded. The value itself belongs to the parent; the only
 * state kept here is whether the custom input is open.
 */
import { useState } from 'react';
import { msg } from '#shared/msg.ts';
import { DurationInput, Field } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';

const SECOND = 1000;
const MINUTE = 60 * SECOND;

const PRESETS = [
  [msg('Off'), 0],
  [msg('5s'), 5 * SECOND],
  [msg('15s'), 15 * SECOND],
  [msg('30s'), 30 * SECOND],
  [msg('1m'), MINUTE],
  [msg('5m'), 5 * MINUTE],
  [msg('1h'), 60 * MINUTE],
] as const;

interface DelayPickerProps {
  label: string;
  /** In milliseconds. */
  value: number;
  onChange: (ms: number) => void;
}

/** A length of time: one of the usual ones, or the streamer's own. */
export function DelayPicker({ label, value, onChange }: DelayPickerProps) {
  const isPreset = PRESETS.some(([, ms]) => ms === value);
  // Read on mount only: a stored 45000 matches no preset and opens the custom input, while 0 is a
  // preset and doesn't. Typing a custom value that equals a preset leaves the input open, since
  // only a click on a preset closes it.
  const [isCustom, setCustom] = useState(!isPreset && value > 0);
  return (
    <Field label={label}>
      <div className="delay-chips">
        {PRESETS.map(([name, ms]) => (
          <button
            key={ms}
            type="button"
            className="sd-chip"
            aria-pressed={!isCustom && ms === value}
            onClick={() => {
              setCustom(false);
              onChange(ms);
            }}
          >
            {t(name)}
          </button>
        ))}
        <button type="button" className="sd-chip" aria-pressed={isCustom} onClick={() => setCustom(true)}>
          {t('Custom…')}
        </button>
        {isCustom && (
          <DurationInput
            minutes={value / MINUTE}
            units={['seconds', 'minutes']}
            onChange={minutes => onChange(Math.round(minutes * MINUTE))}
          />
        )}
      </div>
    </Field>
  );
}
