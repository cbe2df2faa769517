import type { WheelEntry } from '#shared/settings/wheel.ts';

// Angles are degrees, clockwise from the top.

/** For entries without a colour of their own, by their place. */
const SLICE_COLORS = [
  ...['#8b5cf6', '#38bdf8', '#f472b6', '#34d399', '#fbbf24'],
  ...['#fb7185', '#a3e635', '#22d3ee', '#c084fc', '#fb923c'],
] as const;

export const sliceColor = (index: number) => SLICE_COLORS[index % SLICE_COLORS.length]!;

export interface Slice {
  label: string;
  color: string;
  start: number;
  end: number;
}

export function slicesOf(items: readonly WheelEntry[]): Slice[] {
  const weights = items.map(({ weight }) => Number(weight) || 1);
  const total = weights.reduce((sum, weight) => sum + weight, 0);
  let before = 0;
  return items.map(({ label, color }, index) => {
    const start = (before / total) * 360;
    before += weights[index]!;
    return { label, color: color || sliceColor(index), start, end: (before / total) * 360 };
  });
}

export const middleOf = ({ start, end }: Slice) => (start + end) / 2;

export const isUpsideDown = (angle: number) => Math.cos((angle / 180) * Math.PI) < -1e-6;

const TURNS = 5;

/** Where a wheel that stands at `from` comes to rest, with the winner's middle at the top. */
export function endAngle(from: number, slices: readonly Slice[], winnerIndex: number) {
  const winner = slices[Math.min(winnerIndex, slices.length - 1)]!;
  const target = 360 - middleOf(winner);
  const rest = (((target - from) % 360) + 360) % 360;
  return from + 360 * TURNS + rest;
}

const point = (angle: number, radius: number) => {
  const radians = (angle / 180) * Math.PI;
  return `${(Math.sin(radians) * radius).toFixed(2)} ${(-Math.cos(radians) * radius).toFixed(2)}`;
};

/** Round the middle of the drawing. A slice that is the whole wheel has no corners. */
export function slicePath({ start, end }: Slice, radius: number) {
  const far = end - start > 180 ? 1 : 0;
  if (end - start >= 360)
    return `M0 ${-radius}A${radius} ${radius} 0 1 1 0 ${radius}A${radius} ${radius} 0 1 1 0 ${-radius}Z`;
  return `M0 0L${point(start, radius)}A${radius} ${radius} 0 ${far} 1 ${point(end, radius)}Z`;
}

const LETTER = 0.6;
const SMALLEST = 9;
/** From here on, signs are as wide as they are high: those of East Asia, and emoji. */
const FIRST_WIDE = 0x2e80;

/** In sizes of the text. */
function widthOf(letters: readonly string[]) {
  const wide = letters.filter(letter => letter.codePointAt(0)! >= FIRST_WIDE).length;
  return (letters.length - wide) * LETTER + wide;
}

export interface FittedLabel {
  text: string;
  size: number;
}

/** A label as it has room in its slice: written smaller first where the streamer wants that, then cut. */
export function fitLabel(label: string, size: number, radius: number, shrinks: boolean): FittedLabel {
  const room = 0.72 * radius;
  const letters = [...label];
  const needed = widthOf(letters);
  const fitted = shrinks && needed * size > room ? Math.max(SMALLEST, room / needed) : size;
  // A size that was made to fit must not lose a letter to rounding.
  const most = room / fitted + 1e-6;
  if (letters.length <= 3 || needed <= most) return { text: label, size: fitted };
  let kept = letters.slice(0, -1);
  while (kept.length > 2 && widthOf(kept) + LETTER > most) kept = kept.slice(0, -1);
  return { text: `${kept.join('').trimEnd()}…`, size: fitted };
}

/** How far from the middle the labels stand. */
export const LABEL_AT = 0.62;

/** A sliver has no room for letters: they would lie on its neighbours'. */
export const hasRoomFor = ({ size }: FittedLabel, { start, end }: Slice, radius: number) =>
  ((end - start) / 180) * Math.PI * LABEL_AT * radius >= 0.7 * size;

/** Whether labels can lie across their slices. In a wheel with a longer one all stand along the radius. */
export const fitAcross = (slices: readonly Slice[], labels: readonly FittedLabel[], radius: number) =>
  slices.every(({ start, end }, index) => {
    const { text, size } = labels[index]!;
    const half = Math.min(90, (end - start) / 2);
    const width = 2 * LABEL_AT * radius * Math.tan((Math.min(half, 60) / 180) * Math.PI);
    return widthOf([...text]) * size <= width;
  });
