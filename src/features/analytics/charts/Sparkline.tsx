/*
 * Draws a small line between the lowest and the highest of its own values, so it shows the shape
 * and not the size.
 */
import { lineThrough, spread } from './scale.ts';

const WIDTH = 120;
const HEIGHT = 28;

interface SparklineProps {
  values: readonly number[];
  tone?: 'up' | 'down';
}

/** A series in the room of one line; the numbers beside it say what it is. */
export function Sparkline({ values, tone }: SparklineProps) {
  const lowest = Math.min(...values);
  // A level series has no range; 1 avoids dividing by zero and puts it at the bottom. Otherwise
  // 10, 20, 30 stand at 26, 15 and 4.
  const range = Math.max(...values) - lowest || 1;
  const isEmpty = values.length < 2 || values.every(value => value === 0);
  const points = values.map(
    (value, index) =>
      [spread(index, values.length, WIDTH), HEIGHT - 2 - ((value - lowest) / range) * (HEIGHT - 6)] as const,
  );
  return (
    <svg
      className="stats-sparkline"
      data-tone={tone}
      viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
      preserveAspectRatio="none"
      aria-hidden="true"
    >
      {!isEmpty && <path d={lineThrough(points)} />}
    </svg>
  );
}
