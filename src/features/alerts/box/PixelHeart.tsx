/**
 * Draws a heart as SVG from a grid of ten by nine cells, where "1" is filled. The paths are
 * computed once, when the module loads, and all hearts share them; only size and colours differ.
 * The outline is painted first, the fill over it, and the lights last.
 */
const ROWS = [
  '0011001100',
  '0111111110',
  '1111111111',
  '1111111111',
  '1111111111',
  '0111111110',
  '0011111100',
  '0001111000',
  '0000110000',
];

/**
 * Beyond the grid this is false rather than an error, so filled cells at its border count as edge.
 */
const isFilled = (x: number, y: number) => ROWS[y]?.[x] === '1';
const CELLS = ROWS.flatMap((row, y) => [...row].flatMap((cell, x) => (cell === '1' ? [{ x, y }] : [])));
const isEdge = ({ x, y }: { x: number; y: number }) =>
  !(isFilled(x, y - 1) && isFilled(x, y + 1) && isFilled(x - 1, y) && isFilled(x + 1, y));

/**
 * One closed square per cell, grown by `around` on each side: the cell at 2, 0 with 0.1 gives
 * "M1.9 -0.1h1.2v1.2h-1.2z".
 */
const squares = (cells: readonly { x: number; y: number }[], around = 0) => {
  const side = 1 + 2 * around;
  return cells.map(({ x, y }) => `M${x - around} ${y - around}h${side}v${side}h-${side}z`).join('');
};

const FILL = squares(CELLS);
/** A little larger than the squares above it: what looks out is the outline. */
const EDGE = squares(CELLS.filter(isEdge), 0.1);

/**
 * Each light lies on a filled cell; elsewhere it would show as a loose square beside the heart.
 */
const LIGHTS = [
  { x: 2, y: 3, color: '#fff', opacity: 0.95 },
  { x: 3, y: 2, color: '#fff', opacity: 0.7 },
  { x: 4, y: 1, color: '#fff', opacity: 0.45 },
  { x: 7, y: 4, color: '#000', opacity: 0.08 },
  { x: 6, y: 5, color: '#000', opacity: 0.08 },
];

interface PixelHeartProps {
  size: number;
  color: string;
  edge: string;
}

/** What an alert shows until the streamer picks a picture of their own. */
export const PixelHeart = ({ size, color, edge }: PixelHeartProps) => (
  <svg
    className="pixel-heart"
    viewBox="0 0 10 9"
    width={size}
    height={size * 0.9}
    shapeRendering="crispEdges"
    aria-hidden="true"
  >
    <path d={EDGE} fill={edge} />
    <path d={FILL} fill={color} />
    {LIGHTS.map(({ x, y, color: light, opacity }) => (
      <rect key={`${x}${y}`} x={x} y={y} width={1} height={1} fill={light} opacity={opacity} />
    ))}
  </svg>
);
