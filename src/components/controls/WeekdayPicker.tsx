/*
 * Draws a toggle button for each weekday and reports the whole new list of day numbers, sorted,
 * while the owner keeps the value.
 */
import { msg, t } from '../../i18n/index.ts';

/**
 * The position is the day number, so the order must stay, Sunday first.
 */
const DAYS = [msg('Sun'), msg('Mon'), msg('Tue'), msg('Wed'), msg('Thu'), msg('Fri'), msg('Sat')];

interface WeekdayPickerProps {
  /** Day numbers, 0 for Sunday; anything but a list is no day. */
  value: unknown;
  onChange: (days: number[]) => void;
  disabled?: boolean;
}

export function WeekdayPicker({ value, onChange, disabled }: WeekdayPickerProps) {
  const days: number[] = Array.isArray(value) ? value : [];
  // Both ways build a new array, so the sort on click never reorders the owner's: [1, 5] with 3
  // becomes [1, 5, 3], then [1, 3, 5].
  const toggled = (day: number) => (days.includes(day) ? days.filter(one => one !== day) : [...days, day]);
  return (
    <fieldset className="sd-weekdays" aria-label={t('Days of the week')} disabled={disabled}>
      {DAYS.map((name, day) => (
        <button
          key={name}
          type="button"
          aria-pressed={days.includes(day)}
          onClick={() => onChange(toggled(day).sort((a, b) => a - b))}
        >
          {t(name)}
        </button>
      ))}
    </fieldset>
  );
}
