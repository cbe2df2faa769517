/*
 * Draws a gradient with slanted stripes, streaks flying left, swaying corner wedges, a beating
 * title and a name tag, each layer over the one before. All movement comes from phase and wave,
 * with whole numbers of passes, so the loop closes without a jump. Steps that move or turn the
 * canvas do it inside apart, which keeps this from the next layer.
 */
import { msg } from '#shared/msg.ts';
import {
  apart,
  BLACK,
  type Frame,
  fadeColor,
  fract,
  measureTextWidth,
  mixColor,
  polygonPath,
  seededRandom,
  TURN,
  WHITE,
  within,
} from '../kit/index.ts';
import { type BrbTemplate, RESUME } from './template.ts';

const DARK = '#0b0b0d';
const RUSSO = { family: 'Russo One' };

function drawStripes({ context, w, h, u, phase, diagonal }: Frame) {
  apart(context, () => {
    context.translate(w / 2, h / 2);
    context.rotate((-30 / 360) * TURN);
    context.fillStyle = 'rgba(0, 0, 0, 0.11)';
    const period = 192 * u;
    // Starts a full period early, so no bare strip opens at the edge while the stripes slide. They
    // move two periods per loop: at phase 0.25 the shift is half a period, 96 * u, and at 0.5 the
    // picture is the same as at 0.
    const start = -diagonal / 2 - period + fract(2 * phase) * period;
    for (let x = start; x < diagonal / 2; x += period) {
      // A diagonal in length, so the turned stripes still reach the corners.
      context.fillRect(x, -diagonal / 2, period / 2, diagonal);
    }
  });
}

function drawStreaks({ w, h, u, phase, linear, fill }: Frame) {
  const random = seededRandom(5);
  for (let streak = 0; streak < 26; streak++) {
    const length = (180 + 520 * random()) * u;
    const y = random() * h;
    // 2, 3 or 4. It must be whole, or the streak would jump when the loop starts again.
    const passes = 2 + Math.floor(3 * random());
    // Goes from w + length down to -length, so a streak is out of sight when it wraps. Its bright
    // end is on the left, which is the way it flies.
    const x = w + length - fract(random() + passes * phase) * (w + 2 * length);
    const color = linear(x, 0, x + length, 0, [0, fadeColor(WHITE, 0.55)], [1, fadeColor(WHITE, 0)]);
    fill(color, x, y, length, (1 + 2.5 * random()) * u);
  }
}

function drawWedges({ context, w, h, u, wave }: Frame) {
  // Added in the lower left and subtracted in the upper right, so the two corners grow and shrink
  // in opposite directions. The outer points lie 10 pixels outside the frame to keep the edges of
  // the wedges from showing.
  const sway = 24 * u * wave();
  const wedges = [
    {
      color: DARK,
      points: [
        [-10, 0.62 * h + sway],
        [0.36 * w + sway, h + 10],
        [-10, h + 10],
      ],
    },
    {
      color: fadeColor(WHITE, 0.92),
      points: [
        [0.36 * w + sway + 14 * u, h + 10],
        [0.36 * w + sway + 40 * u, h + 10],
        [-10, 0.62 * h + sway - 41.6 * u],
        [-10, 0.62 * h + sway - 8 * u],
      ],
    },
    {
      color: DARK,
      points: [
        [w + 10, 0.3 * h - sway],
        [0.72 * w - sway, -10],
        [w + 10, -10],
      ],
    },
  ] as const;
  for (const { color, points } of wedges) {
    context.fillStyle = color;
    polygonPath(context, points);
    context.fill();
  }
}

/** Slanted, and beating twice in a loop. */
function drawTitle({ context, w, h, u, title, subtitle, wave, capitals, sizeFor, fill, write }: Frame) {
  apart(context, () => {
    // Grows to 1.025 at most. The negative half of the wave is cut to 0, so the title rests
    // between beats.
    const beat = 1 + 0.025 * within(wave(2));
    context.translate(w / 2, h / 2);
    context.scale(beat, beat);
    // Slants about the middle of the frame, as it follows the translate: a point 100 above the
    // centre moves 18 to the right. The subtitle and its bars are slanted along.
    context.transform(1, 0, -0.18, 1, 0, 0);
    const face = { ...RUSSO, spacing: 0.02 };
    const size = sizeFor(title, face, 140, 0.8 * w);
    write(title, 0, 0, { ...face, size, shadow: 'rgba(0, 0, 0, 0.55)', ox: 9 * u, oy: 9 * u });
    // Leaves just the callback; without a subtitle the bars beside it are left out too.
    if (!subtitle) return;
    const text = capitals(subtitle);
    const small = { ...RUSSO, spacing: 0.3 };
    const smallSize = sizeFor(text, small, 32, 0.62 * w);
    const y = -0.86 * size;
    write(text, 0, y, { ...small, size: smallSize });
    const half = measureTextWidth(context, text, { ...small, size: smallSize }) / 2;
    // Both bars are 66 * u long and stay 24 * u clear of the text: the left one runs from -half -
    // 90 * u to -half - 24 * u.
    for (const x of [-half - 90 * u, half + 24 * u]) fill(WHITE, x, y - 1.5 * u, 66 * u, 3 * u);
  });
}

function drawTag({ context, w, h, u, handle, write }: Frame) {
  const style = { ...RUSSO, size: 30 * u, spacing: 0.08 };
  // The padding of 32 * u on either side leaves room for the slanted ends, which lean by 16 * u.
  const width = measureTextWidth(context, handle, style) + 64 * u;
  const [x, y] = [w - width - 60 * u, h - 124 * u];
  context.fillStyle = DARK;
  polygonPath(context, [
    [x + 16 * u, y],
    [x + width + 16 * u, y],
    [x + width - 16 * u, y + 62 * u],
    [x - 16 * u, y + 62 * u],
  ]);
  context.fill();
  write(handle, x + width / 2, y + 32 * u, style);
}

export const rush: BrbTemplate = {
  id: 'rush',
  name: msg('Red Rush'),
  blurb: msg('Bold gaming stripes'),
  accent: '#e8112d',
  subtitle: RESUME,
  fonts: ['400 64px "Russo One"'],
  draw(frame) {
    const { w, h, accent, handle, linear, fill } = frame;
    fill(linear(0, 0, w, h, [0, mixColor(accent, BLACK, 0.15)], [1, mixColor(accent, BLACK, 0.72)]));
    drawStripes(frame);
    drawStreaks(frame);
    drawWedges(frame);
    drawTitle(frame);
    // An empty handle would still give a dark tag 64 * u wide.
    if (handle) drawTag(frame);
  },
};
