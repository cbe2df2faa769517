import { useState } from 'react';
import { msg } from '#shared/msg.ts';
import { Field, NumberBox, SegmentedControl } from '../../../components/controls/index.ts';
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
  const [isCustom, setCustom] = useState(!isPreset && value > 0);
  const [unit, setUnit] = useState(value >= MINUTE && value % MINUTE === 0 ? MINUTE : SECOND);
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
          <>
            <NumberBox
              min={0}
              aria-label={label}
              value={Math.round(value / unit)}
              onChange={({ target }) => onChange(Math.max(0, target.valueAsNumber || 0) * unit)}
            />
            <SegmentedControl
              ariaLabel={t('Unit')}
              value={String(unit)}
              onChange={next => setUnit(Number(next))}
              options={[
                { value: String(SECOND), label: t('seconds') },
                { value: String(MINUTE), label: t('minutes') },
              ]}
            />
          </>
        )}
      </div>
    </Field>
  );
}
