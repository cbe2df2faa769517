import { Plot } from './Plot.tsx';
import { roundUp } from './scale.ts';

const BELOW = 64;
const WIDEST = 40;
/** So much room a leaning name takes along the floor. */
const NAME_WIDTH = 18;
const NAME_LETTERS = 18;

export interface Bar {
  key: string;
  value: number;
  name: string;
  /** What is told when the pointer rests on it. */
  tip: string;
}

interface BarChartProps {
  label: string;
  /** The oldest first. */
  bars: readonly Bar[];
  color: string;
  height?: number;
}

/** What came of each stream, or of each week. */
export function BarChart({ label, bars, color, height = 260 }: BarChartProps) {
  const top = roundUp(Math.max(1, ...bars.map(({ value }) => value)));
  return (
    <Plot
      label={label}
      height={height}
      top={top}
      below={BELOW}
      // A bar of one pixel can't be pointed at: its whole column can.
      over={({ left, width, floor }) =>
        bars.map(({ key, tip }, index) => (
          <i
            key={key}
            className="stats-column"
            title={tip}
            style={{ left: left + (width * index) / bars.length, width: width / bars.length, height: floor }}
          />
        ))
      }
    >
      {({ left, width, floor, yOf }) => {
        const slot = width / bars.length;
        const barWidth = Math.max(2, Math.min(WIDEST, slot - 4));
        const every = Math.ceil(NAME_WIDTH / slot);
        return bars.map(({ key, value, name }, index) => {
          const middle = left + slot * (index + 0.5);
          const barHeight = Math.max(1, floor - yOf(value));
          return (
            <g key={key}>
              <rect
                x={middle - barWidth / 2}
                y={floor - barHeight}
                width={barWidth}
                height={barHeight}
                rx={Math.min(4, barHeight / 2, barWidth / 2)}
                fill={color}
                fillOpacity={0.85}
              />
              {index % every === 0 && (
                <text textAnchor="end" transform={`translate(${middle + 4} ${floor + 14}) rotate(-45)`}>
                  {name.slice(0, NAME_LETTERS)}
                </text>
              )}
            </g>
          );
        });
      }}
    </Plot>
  );
}
