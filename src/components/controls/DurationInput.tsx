/*
 * Edits a length of time as a number and a unit, while the owner holds it in minutes. A typed
 * number within the bounds is reported at once; one outside them waits until the box is left, and
 * is then moved to the nearest bound with a message. Unit, message and last typed number live
 * here, so that a unit chosen afterwards can apply to what was typed.
 */
import { useState } from 'react';
import { msg, t } from '../../i18n/index.ts';
import { Collapse } from '../motion/index.ts';
import { NumberBox } from './NumberBox.tsx';
import { clamp, numberIn } from './numbers.ts';
import { SegmentedControl } from './SegmentedControl.tsx';

type DurationUnit = 'seconds' | 'minutes' | 'hours' | 'days';

const UNITS: Record<DurationUnit, { minutes: number; name: string }> = {
  seconds: { minutes: 1 / 60, name: msg('seconds') },
  minutes: { minutes: 1, name: msg('minutes') },
  hours: { minutes: 60, name: msg('hours') },
  days: { minutes: 1440, name: msg('days') },
};

const rounded = (value: number, decimals: number) => Number(value.toFixed(decimals));

/** The largest unit that shows the length as a whole number. */
function unitFor(minutes: number, units: readonly DurationUnit[]): DurationUnit {
  // 1440 minutes with hours and days fit both, and the last one wins: 1 day. 90 minutes fit
  // neither and get the first unit, as 1.5 hours. The tolerance is there because 1/60 has no exact
  // binary form.
  const fits = (unit: DurationUnit) => {
    const count = minutes / UNITS[unit].minutes;
    return minutes > 0 && Math.abs(count - Math.round(count)) < 1e-9;
  };
  return units.findLast(fits) ?? units[0] ?? 'minutes';
}

interface DurationInputProps {
  minutes: number;
  onChange: (minutes: number) => void;
  min?: number;
  max?: number;
  /**
   * From the smallest to the largest: `unitFor` takes the last that fits and falls back to the
   * first.
   */
  units?: readonly DurationUnit[];
}

export function DurationInput({
  minutes,
  onChange,
  min = 0,
  max,
  units = ['hours', 'days'],
}: DurationInputProps) {
  // Chosen once. A new length from the owner is shown in the unit that is already set.
  const [unit, setUnit] = useState(() => unitFor(minutes, units));
  const [message, setMessage] = useState('');
  /** Null while the box shows a length that was there before. */
  const [typed, setTyped] = useState<number | null>(null);
  const size = UNITS[unit].minutes;
  const shown = rounded(minutes / size, 2);

  function type(number: string) {
    const wanted = Number(number) * size;
    setTyped(number ? Number(number) : null);
    // An empty box reports nothing, rather than a length of 0.
    if (!number || clamp(wanted, min, max) !== wanted) return;
    setMessage('');
    onChange(wanted);
  }

  function limitText(limit: number) {
    const own = unitFor(limit, units);
    return `${rounded(limit / UNITS[own].minutes, 2)} ${t(UNITS[own].name)}`;
  }

  /** The nearest length within the bounds. A minute would be 0 days. */
  function set(wanted: number) {
    const kept = clamp(wanted, min, max);
    const limit = limitText(kept);
    if (kept > wanted) setUnit(unitFor(kept, units));
    const outside =
      kept < wanted ? t('The most is {limit}.', { limit }) : t('The least is {limit}.', { limit });
    setMessage(kept === wanted ? '' : outside);
    onChange(kept);
  }

  /** What lies outside the bounds was not reported while typing. */
  function leave(text: string) {
    // Without NaN an empty text would become 0 and be raised to the least length.
    const number = Number(numberIn(text) || Number.NaN);
    if (Number.isNaN(number)) return;
    // An untouched box must not count as a new entry: 80 minutes show as 1.33 hours, which is 79.8
    // again and would miss a minimum of 80.
    if (number === shown || clamp(number * size, min, max) === number * size) setMessage('');
    else set(number * size);
  }

  /** "2", then "hours", means 2 hours. A length that was there before stays, and is shown in the other unit. */
  function choose(next: DurationUnit) {
    setUnit(next);
    // `shown` is still in the old unit here. With a maximum of 2880 minutes, "48" days is cut to 2
    // days with a message; choosing hours then makes it 48 hours, which fits.
    if (typed !== null && (rounded(typed, 2) === shown || message)) set(typed * UNITS[next].minutes);
  }

  return (
    <div>
      <div className="sd-duration">
        <NumberBox
          min={0}
          step="any"
          value={shown}
          onChange={event => type(event.target.value)}
          onBlur={event => leave(event.currentTarget.value)}
          onKeyDown={event => {
            if (event.key === 'Enter' && !event.nativeEvent.isComposing) event.currentTarget.blur();
          }}
        />
        <SegmentedControl
          oneRow
          ariaLabel={t('Unit')}
          value={unit}
          options={units.map(value => ({ value, label: t(UNITS[value].name) }))}
          onChange={choose}
        />
      </div>
      <Collapse show={Boolean(message)} gap={6}>
        <span className="sd-hint" role="status">
          {message}
        </span>
      </Collapse>
    </div>
  );
}
