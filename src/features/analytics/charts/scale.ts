/** In pixels, from the top left. */
export type Point = readonly [x: number, y: number];

/** Where the points of a line stand: the first and the last at its ends, and one alone in the middle. */
export const spread = (index: number, count: number, width: number) =>
  count > 1 ? (index * width) / (count - 1) : width / 2;

export const lineThrough = (points: readonly Point[]) =>
  points.map(([x, y], index) => `${index ? 'L' : 'M'}${x.toFixed(1)} ${y.toFixed(1)}`).join('');

/** The same line, closed along the floor. */
export function areaUnder(points: readonly Point[], floor: number) {
  const [first, last] = [points[0], points.at(-1)];
  return first && last
    ? `${lineThrough(points)}L${last[0].toFixed(1)} ${floor}L${first[0].toFixed(1)} ${floor}Z`
    : '';
}

/** The next number that is easy to read, with room for as little above the highest as that allows. */
export function roundUp(value: number) {
  const unit = 10 ** Math.floor(Math.log10(Math.max(1, value)));
  return [1, 2, 3, 4, 5, 6, 8, 10].map(step => step * unit).find(step => step >= value)!;
}

/** The lines of a chart: no two of them have the same name. */
export const gridValues = (top: number, parts: number) => [
  ...new Set(Array.from({ length: parts + 1 }, (_, index) => Math.round((top * index) / parts))),
];

const LABELS = 5;
/** Which of many points are named. */
export const labelled = (count: number) =>
  count <= LABELS
    ? Array.from({ length: count }, (_, index) => index)
    : [0, 0.25, 0.5, 0.75].map(share => Math.floor(count * share)).concat(count - 1);

/** The first of the highest. */
export const peakOf = (values: readonly number[]) => values.indexOf(Math.max(...values));
