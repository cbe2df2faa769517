/*
 * Draws one moment of an arcade screen: sky, stars, moving grid, title, scores and blinking text,
 * with scan lines and vignette last because they lie over everything. Motion comes from phase
 * alone, and stars, grid and blinking run whole cycles per loop, so they end where they began.
 * Sizes given to write are pixels, as sizeFor answers them, while writeFitted takes units.
 */
import { msg, verbatim } from '#shared/msg.ts';
import {
  BLACK,
  drawPerspectiveGrid,
  drawScanLines,
  drawVignette,
  type Frame,
  fadeColor,
  fract,
  mixColor,
  seededRandom,
  WHITE,
} from '../kit/index.ts';
import { type BrbTemplate, RESUME } from './template.ts';

const PIXELS = { family: 'Press Start 2P' };
const STARS = [WHITE, '#7fdcff', '#ff7ad9'];
const RED = '#ff3b3b';
const GOLD = '#ffd84a';

function drawStars({ w, u, phase, fill }: Frame, horizon: number) {
  // Each star takes five values in a fixed order, so one more or less inside the loop would move
  // the stars after it.
  const random = seededRandom(9);
  const step = 4 * u;
  for (let star = 0; star < 150; star++) {
    const x = Math.floor((random() * w) / step) * step;
    // Either 1 or 2: a whole number of falls per loop brings the star back to its start.
    const speed = 1 + Math.floor(2 * random());
    const y = fract(random() + speed * phase) * horizon;
    const size = (random() < 0.2 ? 6 : 3) * u;
    fill(fadeColor(STARS[star % STARS.length]!, 0.35 + 0.65 * random()), x, y, size, size);
  }
}

function drawTitle({ w, u, accent, title, linear, write }: Frame, y: number, size: number) {
  const style = { ...PIXELS, size, spacing: 0.05 };
  write(title, w / 2 + 8 * u, y + 8 * u, { ...style, fill: mixColor(accent, BLACK, 0.55) });
  const middle = mixColor(accent, WHITE, 0.55);
  // Two stops at one place make a hard edge. With y 300 and size 100 the gradient runs from 250 to
  // 350: white down to 295, the pale tint to 320, then the accent.
  const bands = linear(
    ...([0, y - size / 2, 0, y + size / 2] as const),
    [0, WHITE],
    [0.45, WHITE],
    [0.45, middle],
    [0.7, middle],
    [0.7, accent],
    [1, accent],
  );
  write(title, w / 2, y, { ...style, fill: bands });
}

function drawScores({ w, u, phase, handle, writeFitted }: Frame) {
  const style = { ...PIXELS, size: 22 };
  // Climbs in steps of 25: phase 0.5 gives 2000 * 25, shown as 050000.
  const score = String(Math.floor(4000 * phase) * 25).padStart(6, '0');
  const [left, right] = [
    { ...style, align: 'left' },
    { ...style, align: 'right' },
  ] as const;
  writeFitted(verbatim('1UP'), 50 * u, 50 * u, { ...left, fill: RED }, w);
  writeFitted(score, 50 * u, 88 * u, left, w);
  writeFitted(verbatim('HI-SCORE'), w / 2, 50 * u, { ...style, fill: RED }, w);
  writeFitted('999950', w / 2, 88 * u, style, w);
  writeFitted(handle.toUpperCase(), w - 50 * u, 50 * u, { ...right, fill: GOLD }, 0.3 * w);
}

export const arcade: BrbTemplate = {
  id: 'arcade',
  name: msg('Arcade'),
  blurb: msg('8-bit stars and grid'),
  accent: '#2f6bff',
  subtitle: RESUME,
  fonts: ['400 64px "Press Start 2P"'],
  draw(frame) {
    const { context, w, h, u, phase, accent, title, subtitle } = frame;
    const { linear, fill, sizeFor, writeFitted } = frame;
    const horizon = 0.64 * h;
    fill(BLACK);
    fill(linear(0, 0, 0, horizon, [0, BLACK], [1, mixColor(accent, BLACK, 0.78)]), 0, 0, w, horizon);
    drawStars(frame, horizon);
    drawPerspectiveGrid(context, w, h, horizon, phase, {
      color: accent,
      lineWidth: 3 * u,
      rows: 10,
      columns: 18,
    });
    const size = sizeFor(title, { ...PIXELS, spacing: 0.05 }, 92, 0.84 * w);
    const y = 0.56 * horizon;
    drawTitle(frame, y, size);
    const second = { ...PIXELS, size: 28, spacing: 0.08 };
    // Placed by the title's fitted size, so it moves up when a long title has been made smaller.
    writeFitted(frame.capitals(subtitle), w / 2, y + 0.85 * size + 40 * u, second, 0.84 * w);
    drawScores(frame);
    // Five blinks per loop, each lit for the first 55 percent of its time.
    if (fract(5 * phase) < 0.55) {
      const coin = { ...PIXELS, size: 26, spacing: 0.08, fill: GOLD };
      writeFitted(verbatim('INSERT COIN'), w / 2, h - 80 * u, coin, w);
    }
    const start = { ...PIXELS, size: 16, fill: fadeColor(WHITE, 0.7), align: 'left' as const };
    writeFitted(verbatim('PRESS START'), 50 * u, h - 50 * u, start, w);
    drawScanLines(context, w, h, 0.22, 2 * u, 4 * u);
    drawVignette(context, w, h, 0.5);
  },
};
