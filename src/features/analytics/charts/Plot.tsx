import './charts.css';
import { type PointerEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { formatNumber } from '../../../i18n/index.ts';
import { gridValues } from './scale.ts';

const SIDES = { left: 48, right: 12, above: 12 };
/** Before the place is measured, and where there is hardly any. */
const USUAL_WIDTH = 760;
const LEAST_WIDTH = 280;

/** Where things stand in the drawing. */
export interface Place {
  left: number;
  width: number;
  floor: number;
  yOf: (value: number) => number;
}

interface PlotProps {
  /** What a screen reader says of it. */
  label: string;
  height: number;
  /** Room under the floor, for names. */
  below: number;
  top: number;
  /** How many parts the lines divide the height into. */
  parts?: number;
  onPoint?: (share: number | null) => void;
  children: (place: Place) => ReactNode;
  /** Laid over the drawing. */
  over?: (place: Place) => ReactNode;
}

function useWidth() {
  const box = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState(USUAL_WIDTH);
  useLayoutEffect(() => {
    const { current } = box;
    if (!current) return;
    const measure = () => setWidth(Math.max(LEAST_WIDTH, current.clientWidth));
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(current);
    return () => sizes.disconnect();
  }, []);
  return { box, width };
}

/** The ground of every chart with a scale. */
export function Plot({ label, height, below, top, parts = 4, onPoint, children, over }: PlotProps) {
  const { box, width } = useWidth();
  const { left, right, above } = SIDES;
  const place: Place = {
    left,
    width: width - left - right,
    floor: height - below,
    yOf: value => above + (height - above - below) * (1 - value / top),
  };
  function point({ clientX, currentTarget }: PointerEvent) {
    const share = (clientX - currentTarget.getBoundingClientRect().left - left) / place.width;
    onPoint?.(Math.min(1, Math.max(0, share)));
  }
  return (
    <div
      ref={box}
      className="stats-plot"
      onPointerMove={onPoint && point}
      onPointerLeave={onPoint && (() => onPoint(null))}
    >
      <svg role="img" aria-label={label} width={width} height={height} viewBox={`0 0 ${width} ${height}`}>
        {gridValues(top, parts).map(value => (
          <g key={value} className="stats-grid-line">
            <line x1={left} x2={width - right} y1={place.yOf(value)} y2={place.yOf(value)} />
            <text x={left - 8} y={place.yOf(value)} textAnchor="end" dominantBaseline="central">
              {formatNumber(value, { notation: value < 10_000 ? 'standard' : 'compact' })}
            </text>
          </g>
        ))}
        {children(place)}
      </svg>
      {over?.(place)}
    </div>
  );
}
