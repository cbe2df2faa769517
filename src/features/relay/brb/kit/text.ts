export type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** How letters are drawn. Lengths are in pixels. */
export interface TextStyle {
  size: number;
  weight?: number;
  family: string;
  style?: 'normal' | 'italic';
  /** Between letters, as a share of the size. */
  spacing?: number;
  /** Null draws the outline alone. */
  fill?: string | CanvasGradient | null;
  align?: CanvasTextAlign;
  baseline?: CanvasTextBaseline;
  stroke?: string;
  lineWidth?: number;
  shadow?: string;
  blur?: number;
  /** Where the shadow falls. */
  ox?: number;
  oy?: number;
}
type Face = Pick<TextStyle, 'weight' | 'family' | 'style' | 'spacing'>;

/** Nobody could read less. */
const SMALLEST = 8;

export const fontSpec = (weight: number, size: number, family: string, style = 'normal') =>
  `${style} ${weight} ${size}px "${family}"`;

function setFace(context: Context, size: number, { weight = 400, family, style, spacing = 0 }: Face) {
  context.font = fontSpec(weight, size, family, style);
  context.letterSpacing = `${spacing * size}px`;
}

/** With the space behind each letter. */
export function measureTextWidth(context: Context, text: string, style: Face & { size: number }) {
  context.save();
  setFace(context, style.size, style);
  const { width } = context.measureText(text);
  context.restore();
  return width;
}

/** How far its letters stand above the middle of the line. Those that the font lacks come from a taller one. */
export function measureTextTop(context: Context, text: string, style: Face & { size: number }) {
  context.save();
  setFace(context, style.size, style);
  context.textBaseline = 'middle';
  const { actualBoundingBoxAscent } = context.measureText(text);
  context.restore();
  return actualBoundingBoxAscent;
}

/** The size at which a text fits the width: the largest one, or smaller. */
export function fitTextSize(context: Context, text: string, style: Face & { max: number; maxWidth: number }) {
  const { max, maxWidth } = style;
  const width = measureTextWidth(context, text, { ...style, size: max });
  if (width <= maxWidth) return max;
  // In a small preview, even the largest size may be less than what can be read.
  return Math.max(Math.min(SMALLEST, max), (max * maxWidth) / width);
}

/** One line; answers its width. */
export function drawText(context: Context, text: string, x: number, y: number, style: TextStyle): number {
  if (!text) return 0;
  const { size, spacing = 0, fill = '#fff', align = 'center', baseline = 'middle' } = style;
  const { stroke, lineWidth = 0, shadow, blur = 0, ox = 0, oy = 0 } = style;
  context.save();
  setFace(context, size, style);
  context.textAlign = align;
  context.textBaseline = baseline;
  // The last letter has space behind it, which nobody sees.
  const at = align === 'center' ? x + (spacing * size) / 2 : x;
  if (shadow) {
    context.shadowColor = shadow;
    context.shadowBlur = blur;
    context.shadowOffsetX = ox;
    context.shadowOffsetY = oy;
  }
  if (stroke && lineWidth) {
    context.lineJoin = 'round';
    context.strokeStyle = stroke;
    context.lineWidth = lineWidth;
    context.strokeText(text, at, y);
  }
  if (fill) {
    context.fillStyle = fill;
    context.fillText(text, at, y);
  }
  const { width } = context.measureText(text);
  context.restore();
  return width;
}

/** The same, no wider than asked; answers its size. */
export function drawFittedText(
  context: Context,
  text: string,
  x: number,
  y: number,
  style: TextStyle,
  maxWidth: number,
): number {
  if (!text) return 0;
  const size = fitTextSize(context, text, { ...style, max: style.size, maxWidth });
  drawText(context, text, x, y, { ...style, size });
  return size;
}

const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

/** "BE RIGHT " and "BACK". What is read from the right stays whole: side by side, its words would change places. */
export function splitLastWord(text: string): [first: string, last: string] {
  if (RIGHT_TO_LEFT.test(text)) return ['', text.trim()];
  const words = text.trim().split(/\s+/);
  const last = words.pop() ?? '';
  return [words.length > 0 ? `${words.join(' ')} ` : '', last];
}
