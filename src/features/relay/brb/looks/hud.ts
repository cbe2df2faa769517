/*
 * Draws a control panel: a drifting grid and a slanted light behind, a centred box with title and
 * progress, the subtitle below it and readouts in the corners. The title is fitted first, the box
 * is built around its measured width, and that box is handed to the parts drawn inside it. All
 * motion follows from phase, and the glitch strips take their seed from it too, so a loop repeats
 * exactly.
 */
import { msg, verbatim } from '#shared/msg.ts';
import { between, type Frame, fadeColor, fract, measureTextWidth, seededRandom, TURN } from '../kit/index.ts';
import { BRB_LOOP_SECONDS, type BrbTemplate, RESUME } from './template.ts';

const TITLE = { family: 'Rajdhani', weight: 700, spacing: 0.3 };
const SMALL = { family: 'Rajdhani', weight: 600 };
const PALE = '#cfe9ee';
const GLITCHES = [
  [0.31, 0.335],
  [0.71, 0.728],
] as const;
const SEGMENTS = 12;

interface Panel {
  x: number;
  y: number;
  width: number;
  height: number;
}

function drawGrid({ context, w, h, u, phase, accent }: Frame) {
  const step = 64 * u;
  context.strokeStyle = fadeColor(accent, 0.05);
  context.lineWidth = u;
  context.beginPath();
  // In one loop the grid moves by exactly one step, so the end matches the start. With u 1 and
  // phase 0.25 the lines stand at 16, 80, 144 and so on.
  for (let x = fract(phase) * step; x < w; x += step) {
    context.moveTo(x, 0);
    context.lineTo(x, h);
  }
  for (let y = fract(phase) * step; y < h; y += step) {
    context.moveTo(0, y);
    context.lineTo(w, y);
  }
  // One stroke for the whole path: separate strokes in a see-through colour would leave brighter
  // dots at the crossings.
  context.stroke();
}

function drawScanner({ context, w, h, u, phase, accent, linear }: Frame) {
  // Begins and ends beyond the sides: at 1920 by 1080 the light starts centred on -864, and even
  // its slanted top reaches no further than -517.
  const at = between(-0.45 * w, 1.45 * w, phase);
  context.save();
  // Moves each point left by 0.42 of its y. The shift of 0.21 h keeps the middle of the height in
  // place, so the top leans right as far as the bottom leans left.
  context.transform(1, 0, -0.42, 1, 0.21 * h, 0);
  context.fillStyle = linear(
    ...([at - 120 * u, 0, at + 120 * u, 0] as const),
    [0, fadeColor(accent, 0)],
    [0.38, fadeColor(accent, 0.08)],
    [0.47, fadeColor(accent, 0.4)],
    [0.5, 'rgba(230, 255, 255, 0.6)'],
    [0.53, fadeColor(accent, 0.4)],
    [0.62, fadeColor(accent, 0.08)],
    [1, fadeColor(accent, 0)],
  );
  context.fillRect(at - 120 * u, 0, 240 * u, h);
  context.restore();
}

function drawPanel({ context, u, accent, wave }: Frame, { x, y, width, height }: Panel) {
  context.fillStyle = 'rgba(3, 12, 16, 0.84)';
  context.fillRect(x, y, width, height);
  context.strokeStyle = fadeColor(accent, 0.3);
  context.lineWidth = 1.5 * u;
  context.strokeRect(x, y, width, height);
  // The brackets float 4 to 16 units outside the panel, in and out twice per loop.
  const out = (10 + 6 * wave(2)) * u;
  const arm = 42 * u;
  context.strokeStyle = accent;
  context.lineWidth = 3.5 * u;
  // Each corner comes with the directions in which its two arms run back along the panel.
  for (const [cx, cy, dx, dy] of [
    [x - out, y - out, 1, 1],
    [x + width + out, y - out, -1, 1],
    [x - out, y + height + out, 1, -1],
    [x + width + out, y + height + out, -1, -1],
  ] as const) {
    context.beginPath();
    context.moveTo(cx + dx * arm, cy);
    context.lineTo(cx, cy);
    context.lineTo(cx, cy + dy * arm);
    context.stroke();
  }
}

function drawTitle({ context, w, u, phase, accent, title, write }: Frame, y: number, size: number) {
  if (GLITCHES.some(([from, to]) => phase > from && phase < to)) {
    // The seed holds for a 400th of the loop, so the strips jump in steps.
    const random = seededRandom(Math.floor(400 * phase));
    for (let slice = 0; slice < 3; slice++) {
      const top = y - size / 2 + random() * size;
      const height = (0.12 + 0.2 * random()) * size;
      // Without save and restore each clip would narrow the one before, and the whole title below
      // would be cut as well.
      context.save();
      context.beginPath();
      context.rect(0, top, w, height);
      context.clip();
      const fill = slice === 1 ? '#ff3df2' : accent;
      write(title, w / 2 + (random() - 0.5) * 40 * u, y, { ...TITLE, size, fill });
      context.restore();
    }
  }
  const glow = { shadow: fadeColor(accent, 0.55), blur: 18 * u };
  write(title, w / 2, y, { ...TITLE, size, fill: '#f2feff', ...glow });
}

/** The loading bar, and the light that passes over the panel. */
function drawProgress({ w, u, phase, accent, linear, fill }: Frame, { x, y, width, height }: Panel) {
  const bar = width / 2;
  // One more step than there are segments, so that the full bar is seen too: phase 0.5 lights 6,
  // and the last thirteenth of the loop lights all 12.
  const lit = Math.floor(fract(phase) * (SEGMENTS + 1));
  for (let k = 0; k < SEGMENTS; k++) {
    const left = w / 2 - bar / 2 + k * (bar / SEGMENTS);
    const color = k < lit ? accent : fadeColor(accent, 0.16);
    fill(color, left, y + height - 46 * u, bar / SEGMENTS - 5 * u, 10 * u);
  }
  const edge = y + fract(2 * phase) * height;
  // Cut at the panel's top, while the gradient keeps its 30 units. With the edge 10 units down,
  // the strip is 10 high and begins two thirds into the gradient.
  const top = Math.max(y, edge - 30 * u);
  const shine = linear(0, edge - 30 * u, 0, edge, [0, fadeColor(accent, 0)], [1, fadeColor(accent, 0.22)]);
  fill(shine, x, top, width, edge - top);
}

/** What stands in the four corners. */
function drawCorners({ context, w, h, u, phase, accent, handle, wave, fill, writeFitted }: Frame) {
  const margin = 54 * u;
  context.fillStyle = fract(5 * phase) < 0.6 ? '#ff3b4e' : 'rgba(255, 59, 78, 0.25)';
  context.beginPath();
  context.arc(margin + 7 * u, margin + 9 * u, 7 * u, 0, TURN);
  context.fill();
  const bold = { family: 'Rajdhani', weight: 700, fill: PALE };
  const paused = { ...bold, size: 26, spacing: 0.25, align: 'left' as const };
  writeFitted(verbatim('FEED PAUSED'), margin + 24 * u, margin + 10 * u, paused, w);

  const two = (part: number) => String(Math.floor(part)).padStart(2, '0');
  const seconds = phase * BRB_LOOP_SECONDS;
  const code = { ...SMALL, size: 26, spacing: 0.2, fill: fadeColor(accent, 0.8), align: 'right' as const };
  // The last pair counts thirtieths of a second, 00 to 29: 3.5 seconds end in 03:15.
  writeFitted(`00:${two(seconds)}:${two(fract(seconds) * 30)}`, w - margin, margin + 10 * u, code, w);
  const third = { ...bold, size: 30, spacing: 0.16, align: 'left' as const };
  writeFitted(handle, margin, h - margin, third, 0.5 * w);

  // At least two bars stay lit; at wave 0, round(1.5) is 2 and all four are.
  const bars = 2 + Math.round(1.5 + 1.5 * wave(2));
  for (let k = 0; k < 4; k++) {
    const height = (10 + 7 * k) * u;
    const color = k < bars ? accent : fadeColor(accent, 0.2);
    // Subtracting the height puts all the bars on one bottom line, while they grow from 10 to 31
    // units.
    fill(color, w - margin - (4 - k) * 12 * u, h - margin + 8 * u - height, 8 * u, height);
  }
}

export const hud: BrbTemplate = {
  id: 'hud',
  name: msg('Cyber HUD'),
  blurb: msg('Sci-fi panel and scanner'),
  accent: '#22e4ff',
  subtitle: RESUME,
  fonts: ['700 64px "Rajdhani"', '600 32px "Rajdhani"'],
  draw(frame) {
    const { context, w, h, u, diagonal, accent, title, subtitle } = frame;
    const { radial, fill, sizeFor, writeFitted } = frame;
    fill(radial(w / 2, h / 2, 0, 0.6 * diagonal, [0, '#0a1a20'], [1, '#03080b']));
    drawGrid(frame);
    drawScanner(frame);
    const size = sizeFor(title, TITLE, 96, 0.62 * w);
    // 200 units are at most 0.19 of w and the title is fitted to 0.62 w, so the limit counts only
    // when a title at its smallest size is still too wide.
    const width = Math.min(0.9 * w, measureTextWidth(context, title, { ...TITLE, size }) + 200 * u);
    const height = size + 150 * u;
    const panel = { x: (w - width) / 2, y: (h - height) / 2, width, height };
    drawPanel(frame, panel);
    const status = {
      ...SMALL,
      size: 16,
      spacing: 0.3,
      fill: fadeColor(accent, 0.85),
      align: 'left' as const,
    };
    writeFitted(verbatim('STATUS // STANDBY'), panel.x + 18 * u, panel.y + 22 * u, status, width);
    // The title begins 70 units below the panel's top. Of the 150 units added to its size, 80 are
    // left under it for the loading bar.
    drawTitle(frame, panel.y + 70 * u + size / 2, size);
    drawProgress(frame, panel);
    const second = { ...SMALL, size: 36, spacing: 0.32, fill: '#9cc3cc' };
    writeFitted(frame.capitals(subtitle), w / 2, panel.y + height + 66 * u, second, 0.86 * w);
    drawCorners(frame);
  },
};
