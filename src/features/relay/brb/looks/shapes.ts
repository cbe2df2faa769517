/*
 * Draws glossy shapes drifting on a dark ground, with a title whose last word has a tint of its
 * own. The shapes come from a fixed list, and an index into that list sets both how far a shape is
 * tilted and how far its movement is shifted against the others. Depth ties the rest together: a
 * far shape moves less, is blurred and paler, and casts no shadow.
 */
import { msg } from '#shared/msg.ts';
import {
  drawGlossyShape,
  type Frame,
  fadeColor,
  measureTextWidth,
  mixColor,
  type ShapeKind,
  splitLastWord,
  TURN,
  WHITE,
} from '../kit/index.ts';
import { type BrbTemplate, RESUME } from './template.ts';

interface Floating {
  /** Fractions of the frame. */
  x: number;
  y: number;
  /**
   * Times 90 * u gives the radius.
   */
  scale: number;
  kind: ShapeKind;
  /**
   * An index into the palette built in draw, which has four entries, so it must be from 0 to 3.
   */
  color: number;
  /** Below 1 it is further away. */
  depth: number;
}
const floating = (
  x: number,
  y: number,
  scale: number,
  kind: ShapeKind,
  color: number,
  depth: number,
): Floating => ({ x, y, scale, kind, color, depth });

/**
 * Drawn in this order, so the far shapes come first and lie behind the near ones. Moving an entry
 * also changes its tilt and timing.
 */
const FLOATING_SHAPES: readonly Floating[] = [
  floating(0.3, 0.13, 0.42, 'ball', 1, 0.5),
  floating(0.66, 0.1, 0.4, 'cube', 0, 0.5),
  floating(0.42, 0.9, 0.42, 'pill', 2, 0.5),
  floating(0.6, 0.9, 0.5, 'ring', 0, 0.5),
  floating(0.12, 0.25, 1.25, 'ball', 0, 1),
  floating(0.86, 0.25, 1.05, 'ring', 2, 1),
  floating(0.8, 0.78, 0.95, 'pill', 1, 1),
  floating(0.18, 0.77, 0.85, 'cube', 3, 1),
  floating(0.05, 0.53, 0.3, 'ball', 3, 0.8),
  floating(0.94, 0.55, 0.36, 'ball', 2, 0.8),
];

function drawShape({ context, w, h, u, wave, radial }: Frame, shape: Floating, i: number, color: string) {
  const { scale, kind, depth } = shape;
  // Movement shrinks with distance: at depth 0.5 a shape strays 9 * u sideways and 15 * u up or
  // down, at depth 1 twice that.
  const x = shape.x * w + 18 * u * depth * wave(1, 0.37 * i);
  const y = shape.y * h + 30 * u * depth * wave(1, 0.21 * i);
  const radius = 90 * u * scale;
  // Only the nearest shapes get a shadow, a circle flattened to a quarter of its height below
  // them.
  if (depth === 1) {
    context.save();
    context.translate(x, y + 1.3 * radius);
    context.scale(1, 0.25);
    context.fillStyle = radial(0, 0, 0, radius, [0, 'rgba(0, 0, 0, 0.35)'], [1, 'rgba(0, 0, 0, 0)']);
    context.beginPath();
    context.arc(0, 0, radius, 0, TURN);
    context.fill();
    context.restore();
  }
  context.save();
  context.translate(x, y);
  // The remainder spreads the tilts between -0.6 and 0.6: index 1 gets 0.3, index 2 gets 0. A ball
  // has no tilt of its own but rocks with the rest, which moves its gloss.
  context.rotate((kind === 'ball' ? 0 : ((0.9 * i) % 1.2) - 0.6) + 0.18 * wave(1, 0.29 * i));
  if (depth < 1) {
    // At depth 0.5 and u = 1 this is 4 pixels, at 0.8 it is 2. The restore below clears the filter
    // and the alpha before the next shape.
    context.filter = `blur(${Math.round((1 - depth) * 8 * u)}px)`;
    context.globalAlpha = 0.75;
  }
  drawGlossyShape(context, kind, radius, color);
  context.restore();
}

export const shapes: BrbTemplate = {
  id: 'shapes',
  name: msg('Floating Shapes'),
  blurb: msg('Glossy 3D shapes'),
  accent: '#8b5cff',
  subtitle: RESUME,
  fonts: ['italic 900 64px "Montserrat"', '600 32px "Montserrat"'],
  draw(frame) {
    const { context, w, h, u, diagonal, accent, title, subtitle, handle } = frame;
    const { radial, fill, sizeFor, write, writeFitted } = frame;
    fill(radial(w / 2, h / 2, 0, 0.62 * diagonal, [0, mixColor(accent, '#0b0820', 0.72)], [1, '#06041a']));
    const palette = [accent, '#ff4fd8', '#2ee6ff', '#ffc23f'];
    for (const [i, shape] of FLOATING_SHAPES.entries()) drawShape(frame, shape, i, palette[shape.color]!);

    const face = { family: 'Montserrat', weight: 900, style: 'italic', spacing: -0.01 } as const;
    const size = sizeFor(title, face, 132, 0.62 * w);
    const [first, last] = splitLastWord(title);
    // Must measure with the face and size used for writing, as the place of the last word depends
    // on it.
    const widthOf = (text: string) => measureTextWidth(context, text, { ...face, size });
    const style = {
      ...face,
      size,
      align: 'left' as const,
      shadow: 'rgba(0, 0, 0, 0.4)',
      blur: 30 * u,
      oy: 12 * u,
    } as const;
    // The two parts are written separately but centred as one line. Both are aligned left, so the
    // second starts where the first ends.
    const left = w / 2 - (widthOf(first) + widthOf(last)) / 2;
    const y = h / 2 - 0.1 * size;
    write(first, left, y, style);
    write(last, left + widthOf(first), y, { ...style, fill: mixColor(accent, WHITE, 0.25) });
    const small = { family: 'Montserrat', weight: 600 };
    const second = { ...small, size: 34, spacing: 0.24, fill: '#d2cef7' };
    writeFitted(frame.capitals(subtitle), w / 2, y + 0.8 * size, second, 0.6 * w);
    const third = { ...small, size: 32, spacing: 0.08, fill: fadeColor(WHITE, 0.85) };
    writeFitted(handle, w / 2, h - 70 * u, third, 0.3 * w);
  },
};
