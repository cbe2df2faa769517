/*
 * Shows a moment as a button that opens a calendar with boxes for the time, and reports each
 * change to the owner at once. There is no draft: `working` is worked out anew from `value` on
 * every render, and each control derives a new date from it. Those dates go through `commit`,
 * which applies the lower bound, and the owner's new `value` then redraws button and calendar.
 * Only whether the popover is open and which month is turned to are kept here.
 */
import { CalendarDays, ChevronLeft, ChevronRight } from 'lucide-react';
import { type KeyboardEvent, useId, useRef, useState } from 'react';
import { formatDate, formatDateTime, t } from '../../i18n/index.ts';
import { Popover } from '../layers/Popover.tsx';
import {
  atHour,
  atMinute,
  halfDay,
  hourBeside,
  isSameDay,
  monthDays,
  nextFullHour,
  onDay,
  startOfDay,
} from './calendar.ts';
import { useControlName } from './fieldLabel.tsx';
import { IconButton } from './IconButton.tsx';
import { NumberBox } from './NumberBox.tsx';
import type { Styled } from './props.ts';
import { SegmentedControl } from './SegmentedControl.tsx';

/** The least room under the button that the calendar opens into. */
const ROOM_BELOW = 416;
/**
 * By how many day buttons the focus moves. A row holds seven days, so up and down go a week.
 */
const MOVES: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };

interface CalendarProps {
  /** The picked day. */
  value: number | null;
  /** Its time of day is kept. */
  working: Date;
  /**
   * Days are compared with the start of its day, so the day of the bound itself can still be
   * picked; `commit` then lifts a time that is too early.
   */
  min: number;
  onPick: (at: Date) => void;
}

/**
 * `value` only decides whether a day is marked as picked. The new date is built from `working`, so
 * a first pick without a value already has a time of day.
 */
function Calendar({ value, working, min, onPick }: CalendarProps) {
  // Read on the first render only. A day picked from a neighbouring month changes the value, but
  // the month on show stays until it is turned.
  const [shown, setShown] = useState(() => (value === null ? new Date() : working));
  const [year, month] = [shown.getFullYear(), shown.getMonth()];
  const days = monthDays(year, month);
  const today = new Date();
  // Month -1 or 12 rolls over into the neighbouring year. Day 1 matters: 31 January with the month
  // raised by one would be 31 February, which is a day in March.
  const turn = (by: number) => setShown(new Date(year, month + by, 1));

  function moveFocus(event: KeyboardEvent<HTMLElement>) {
    const buttons = [...event.currentTarget.querySelectorAll('button')];
    const step = MOVES[event.key];
    // Past either end there is no button and the focus stays: from the first day, ArrowLeft looks
    // up index -1 and gets undefined.
    const next = step && buttons[buttons.indexOf(event.target as HTMLButtonElement) + step];
    // Other keys keep their usual effect, so Tab and Enter still work on the days.
    if (!step) return;
    // Also where there is no next button, or the arrow would scroll the page.
    event.preventDefault();
    if (next) next.focus();
  }

  return (
    <>
      <div className="sd-calendar-head">
        <IconButton icon={ChevronLeft} title={t('Previous month')} onClick={() => turn(-1)} />
        <strong aria-live="polite">{formatDate(shown, { month: 'long', year: 'numeric' })}</strong>
        <IconButton icon={ChevronRight} title={t('Next month')} onClick={() => turn(1)} />
      </div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only moves the focus among its buttons. */}
      <div className="sd-calendar-days" onKeyDown={moveFocus}>
        {days.slice(0, 7).map(day => (
          <span key={day.getDay()} aria-hidden="true">
            {formatDate(day, { weekday: 'short' })}
          </span>
        ))}
        {days.map(day => (
          <button
            key={day.getTime()}
            type="button"
            aria-label={formatDate(day, { weekday: 'long', day: 'numeric', month: 'long' })}
            aria-pressed={value !== null && isSameDay(day, working)}
            aria-current={isSameDay(day, today) ? 'date' : undefined}
            data-outside={day.getMonth() !== month || undefined}
            disabled={day < startOfDay(new Date(min))}
            onClick={() => onPick(onDay(working, day))}
          >
            {day.getDate()}
          </button>
        ))}
      </div>
    </>
  );
}

interface DateTimePickerProps extends Styled {
  /** A moment in milliseconds. */
  value: number | null;
  onChange: (at: number | null) => void;
  /** An earlier choice becomes this one. */
  min?: number;
  placeholder?: string;
  ariaLabel?: string;
}

/** A date and a time of day, as this PC's clock shows them. */
export function DateTimePicker({
  value,
  onChange,
  min = Number.NEGATIVE_INFINITY,
  placeholder,
  ariaLabel,
  className = '',
  style,
}: DateTimePickerProps) {
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  // An empty placeholder falls back to the general text too, so the button has words.
  const label = value === null ? placeholder || t('Pick a date and time') : formatDateTime(value);
  const id = useId();
  const name = useControlName(ariaLabel && `${ariaLabel}: ${label}`, label);
  // With a visible field label the button is named by that label and its own text together, so the
  // chosen date is read out as well. Otherwise `name` is used as it came.
  const field = 'aria-labelledby' in name && name['aria-labelledby'];
  // Without a value this is only a proposal: the boxes show it, but the owner hears of it when
  // something is picked or Done is pressed.
  const working = value === null ? nextFullHour() : new Date(value);
  const { hour, isPm } = halfDay(working);
  // With a bound of 14:30, choosing 14:00 on that day reports 14:30. The default of minus infinity
  // leaves each date as it is.
  const commit = (at: Date) => onChange(Math.max(at.getTime(), min));

  // For the buttons in the foot. The focus returns to the button that opened the popover, without
  // scrolling the page to it.
  function close() {
    setOpen(false);
    button.current?.focus({ preventScroll: true });
  }

  return (
    <>
      <button
        ref={button}
        type="button"
        className={`sd-select sd-date ${className}`.trim()}
        style={style}
        data-size="md"
        data-empty={value === null || undefined}
        aria-haspopup="dialog"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        {...(field ? { 'aria-labelledby': `${field} ${id}` } : name)}
      >
        <CalendarDays size={14} aria-hidden="true" />
        <span id={id} className="sd-select-label">
          {label}
        </span>
      </button>
      <Popover
        open={open}
        onClose={() => setOpen(false)}
        anchor={button}
        takesFocus
        gap={6}
        room={ROOM_BELOW}
        ariaLabel={t('Choose date and time')}
        className="sd-calendar"
      >
        <Calendar value={value} working={working} min={min} onPick={commit} />
        <div className="sd-calendar-time">
          <span>{t('Time')}</span>
          <NumberBox
            aria-label={t('Hour')}
            value={hour}
            min={0}
            max={23}
            deferred
            onStep={(from, direction) => commit(hourBeside(atHour(working, from, isPm), direction))}
            onChange={({ target }) => commit(atHour(working, target.valueAsNumber, isPm))}
          />
          <span aria-hidden="true">:</span>
          <NumberBox
            aria-label={t('Minute')}
            value={String(working.getMinutes()).padStart(2, '0')}
            min={0}
            max={59}
            step={5}
            deferred
            onChange={({ target }) => commit(atMinute(working, target.valueAsNumber))}
          />
          <SegmentedControl
            ariaLabel={t('AM or PM')}
            oneRow
            value={isPm ? 'pm' : 'am'}
            options={[
              { value: 'am', label: t('AM') },
              { value: 'pm', label: t('PM') },
            ]}
            onChange={half => commit(atHour(working, hour, half === 'pm'))}
          />
        </div>
        <div className="sd-calendar-foot">
          <button
            type="button"
            className="ui-btn-ghost ui-btn-sm"
            disabled={value === null}
            onClick={() => {
              // Not through `commit`, which takes a date and reports a number.
              onChange(null);
              close();
            }}
          >
            {t('Clear [value]')}
          </button>
          <button
            type="button"
            className="ui-btn ui-btn-sm"
            onClick={() => {
              // Accepts the proposed time. With a value there is nothing left to report, because
              // each change went out when it was made.
              if (value === null) commit(working);
              close();
            }}
          >
            {t('Done')}
          </button>
        </div>
      </Popover>
    </>
  );
}
