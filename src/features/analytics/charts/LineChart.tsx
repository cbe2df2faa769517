/*
 * Draws one series as a line with a shaded area, optionally over an earlier one, and tells of the
 * point nearest to the pointer. `Plot` measures the room and hands the same `Place` to the drawing
 * and to the layer over it, so both work out equal positions. The pointer comes back as a share of
 * the width, which is kept as state and turned into an index on each render.
 */
import { type ReactNode, useId, useState } from 'react';
import { type Place, Plot } from './Plot.tsx';
import { areaUnder, labelled, lineThrough, type Point, spread } from './scale.ts';

const BELOW = 28;
/** More dots than that would hide the line. */
const DOTS_MAX = 100;

interface LineChartProps {
  label: string;
  values: readonly number[];
  /** Another line behind it, spread over the whole width too. */
  before?: readonly number[];
  color: string;
  height?: number;
  parts?: number;
  /** What stands under a point. */
  nameOf: (index: number) => string;
  /** What is told of the one that is pointed at. */
  children: (index: number) => ReactNode;
}

/**
 * Each series is spread by its own count: three values in a width of 100 stand at 0, 50 and 100
 * from the left, and thirty fill the same room.
 */
const pointsOf = (values: readonly number[], { left, width, yOf }: Place): Point[] =>
  values.map((value, index) => [left + spread(index, values.length, width), yOf(value)]);

/** The first and the last name stay inside the drawing. */
const anchorOf = (index: number, count: number) =>
  count < 2 ? 'middle' : index === 0 ? 'start' : index === count - 1 ? 'end' : 'middle';

/** How something went over time. */
export function LineChart(props: LineChartProps) {
  const { label, values, before = [], color, height = 240, parts, nameOf, children } = props;
  // Several charts can stand on one page, and their gradients must not share an id.
  const fill = useId();
  const [share, setShare] = useState<number | null>(null);
  // A share of 0.4 among 11 values gives index 4. With no pointer, -1 finds no point, so neither
  // the mark nor the text is drawn.
  const pointed = share === null ? -1 : Math.round(share * (values.length - 1));

  function lines(place: Place) {
    const points = pointsOf(values, place);
    const dots = points.length > DOTS_MAX ? [] : points;
    const found = points[pointed];
    return (
      <>
        <linearGradient id={fill} x1="0" x2="0" y1="0" y2="1">
          <stop offset="0" stopColor={color} stopOpacity={0.35} />
          <stop offset="1" stopColor={color} stopOpacity={0} />
        </linearGradient>
        {before.length > 1 && <path className="stats-line-before" d={lineThrough(pointsOf(before, place))} />}
        <path d={areaUnder(points, place.floor)} fill={`url(#${fill})`} />
        <path className="stats-line" d={lineThrough(points)} stroke={color} />
        {found && <line className="stats-pointer" x1={found[0]} x2={found[0]} y1={0} y2={place.floor} />}
        {dots.map(([x, y]) => (
          <circle key={x} cx={x} cy={y} r={2} fill={color} />
        ))}
        {found && <circle cx={found[0]} cy={found[1]} r={5} fill={color} />}
        {labelled(values.length).map(index => (
          <text key={index} x={points[index]![0]} y={height - 8} textAnchor={anchorOf(index, values.length)}>
            {nameOf(index)}
          </text>
        ))}
      </>
    );
  }

  // `top` covers both series, so the one behind can't rise out of the drawing. It is at least 1,
  // since heights are divided by it and a series may be all zeros.
  return (
    <Plot
      label={label}
      height={height}
      parts={parts}
      below={BELOW}
      top={Math.max(1, ...values, ...before)}
      onPoint={setShare}
      over={place => {
        const point = pointsOf(values, place)[pointed];
        return (
          point && (
            <div
              className="stats-pointed"
              style={{ left: point[0] }}
              data-late={pointed > values.length / 2 || undefined}
            >
              {children(pointed)}
            </div>
          )
        );
      }}
    >
      {lines}
    </Plot>
  );
}
