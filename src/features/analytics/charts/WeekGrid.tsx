import { Fragment } from 'react';
import { weekdayName } from '../formats.ts';

interface WeekGridProps {
  label: string;
  /** By weekday, Sunday first, and by part of the day. */
  cells: readonly (readonly number[])[];
  /** Above each column; some may be empty. */
  heads: readonly string[];
  tipOf: (day: number, column: number) => string;
  isMarked?: (day: number, column: number) => boolean;
}

export const shadeOf = (share: number) => (0.2 + share * 0.78).toFixed(2);

/** A week of squares, the darker the more happened. */
export function WeekGrid({ label, cells, heads, tipOf, isMarked }: WeekGridProps) {
  const most = Math.max(1, ...cells.flat());
  return (
    <div role="img" aria-label={label} className="stats-week" style={{ '--columns': heads.length }}>
      <span />
      {heads.map((head, column) => (
        <span key={column} className="stats-week-head">
          {head}
        </span>
      ))}
      {cells.map((row, day) => (
        <Fragment key={day}>
          <span className="stats-week-day">{weekdayName(day, 'short')}</span>
          {row.map((value, column) => (
            <i
              key={column}
              title={tipOf(day, column)}
              data-marked={isMarked?.(day, column) || undefined}
              style={value > 0 ? { '--shade': shadeOf(value / most) } : undefined}
            />
          ))}
        </Fragment>
      ))}
    </div>
  );
}
