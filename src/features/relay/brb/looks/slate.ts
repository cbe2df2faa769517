/*
 * Draws a quiet, left-aligned card: a faint sliding outline of the title behind, the title with a
 * pulsing dot and a breathing bar, and a line at the top with a light running along it. One left
 * margin is shared by all the text in front, and the top line keeps the same margin on the right.
 * The sizes found by fitting the text decide where its neighbours go.
 */
import { msg } from '#shared/msg.ts';
import {
  drawVignette,
  type Frame,
  fadeColor,
  fract,
  measureTextWidth,
  mixColor,
  roundRectPath,
  TURN,
  WHITE,
} from '../kit/index.ts';
import { type BrbTemplate, RESUME } from './template.ts';

const BOLD = { family: 'Montserrat', weight: 800 };
const SMALL = { family: 'Montserrat', weight: 600, size: 28, align: 'left' } as const;

/** The title again, large and faint, sliding by. */
function drawWatermark({ context, w, h, u, phase, title, capitals, write }: Frame) {
  const text = capitals(title);
  const style = {
    ...BOLD,
    size: 400 * u,
    align: 'left',
    fill: null,
    stroke: fadeColor(WHITE, 0.05),
  } as const;
  // The gap keeps this above zero even for an empty title, and the loop below needs that to come
  // to an end.
  const pitch = measureTextWidth(context, text, style) + 280 * u;
  // Slides one pitch to the left per loop. As the copies are a pitch apart, the last moment looks
  // like the first.
  for (let x = -fract(phase) * pitch; x < w; x += pitch)
    write(text, x, 0.84 * h, { ...style, lineWidth: 2 * u });
}

function drawTopLine(
  { w, h, u, phase, accent, handle, linear, fill, writeFitted, context }: Frame,
  left: number,
) {
  const y = 0.11 * h;
  const style = { ...SMALL, spacing: 0.06, fill: 'rgba(225, 230, 238, 0.85)' };
  const size = writeFitted(handle, left, y, style, 0.5 * w);
  // Measured at the size that was really used, as a long handle may have been shrunk. Without a
  // handle the line starts at the margin.
  const start = handle ? left + measureTextWidth(context, handle, { ...style, size }) + 24 * u : left;
  fill(fadeColor(WHITE, 0.14), start, y - u, w - left - start, 2 * u);
  const head = start + fract(phase) * (w - left - start);
  // The light is cut off at the start of the line but its gradient is not squeezed: with the head
  // 50 * u along, just the brightest 50 of its 120 * u show.
  const tail = Math.max(start, head - 120 * u);
  const comet = linear(head - 120 * u, 0, head, 0, [0, fadeColor(accent, 0)], [1, fadeColor(accent, 0.9)]);
  fill(comet, tail, y - 1.5 * u, head - tail, 3 * u);
}

export const slate: BrbTemplate = {
  id: 'slate',
  name: msg('Slate'),
  blurb: msg('Dark and minimal'),
  accent: '#7c6cff',
  subtitle: RESUME,
  fonts: ['800 64px "Montserrat"', '600 32px "Montserrat"'],
  draw(frame) {
    const { context, w, h, u, accent, title, subtitle } = frame;
    const { wave, linear, radial, fill, sizeFor, write, writeFitted } = frame;
    fill(linear(0, 0, w, h, [0, '#17191f'], [1, '#08090b']));
    const glow = fadeColor(accent, 0.2 + 0.05 * wave());
    fill(radial(0.88 * w, 0.95 * h, 0, 0.62 * w, [0, glow], [1, fadeColor(accent, 0)]));
    drawWatermark(frame);
    drawVignette(context, w, h, 0.4);

    const left = 0.09 * w;
    const y = 0.44 * h;
    const face = { ...BOLD, spacing: -0.01 };
    const size = sizeFor(title, face, 128, 0.82 * w);
    const above = y - 0.95 * size;
    context.fillStyle = fadeColor(accent, 0.55 + 0.45 * (0.5 + 0.5 * wave(2)));
    context.beginPath();
    // The dot covers 14 * u from the margin, and the subtitle starts at 30 * u, so 16 * u stay
    // free between them.
    context.arc(left + 7 * u, above, 7 * u, 0, TURN);
    context.fill();
    const second = { ...SMALL, spacing: 0.24, fill: mixColor(accent, WHITE, 0.55) };
    writeFitted(frame.capitals(subtitle), left + 30 * u, above, second, 0.8 * w);
    // Large letters carry some blank space on their left; the small shift, about 5 for a size of
    // 128, sets them nearer to the margin.
    write(title, left - 0.04 * size, y, { ...face, size, align: 'left' });
    context.fillStyle = accent;
    // Its width breathes between 60 * u and 150 * u for a wave between -1 and 1. The radius is
    // half the height, which makes the ends round.
    roundRectPath(context, left, y + 0.72 * size, 150 * u * (0.7 + 0.3 * wave(1, -0.25)), 7 * u, 3.5 * u);
    context.fill();
    drawTopLine(frame, left);
  },
};
