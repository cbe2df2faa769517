/*
 * Draws a paused tape: grain, stray bars, a title split into colours, and captions under scan
 * lines. The phase decides whether a glitch is on. One seeded source, jitter, passes from the
 * noise to the bars to the title, so the order of these steps fixes which values each one gets.
 * Grain and title are made on layers of their own and then copied onto the frame.
 */
import { msg, verbatim } from '#shared/msg.ts';
import {
  drawScanLines,
  type Frame,
  fadeColor,
  fract,
  layerCanvas,
  type Random,
  scratchLayer,
  seededRandom,
  WHITE,
} from '../kit/index.ts';
import { BRB_LOOP_SECONDS, type BrbTemplate, RESUME } from './template.ts';

/**
 * Stretches of the loop in which the picture tears: from the first phase up to, but without, the
 * second.
 */
const WINDOWS = [
  [0.12, 0.15],
  [0.47, 0.49],
  [0.5, 0.515],
  [0.83, 0.86],
] as const;
const NOISE = 256;
const SLICES = 9;
const TITLE = { family: 'Bebas Neue', spacing: 0.03 };

/** Grey grains, made once. */
function noiseTile() {
  const { canvas, context, fresh } = layerCanvas('glitch-noise', NOISE, NOISE);
  // A kept canvas already holds its grain, so the costly filling below runs just after the canvas
  // is made.
  if (!fresh) return canvas;
  const random = seededRandom(99);
  const grains = context.createImageData(NOISE, NOISE);
  for (let at = 0; at < grains.data.length; at += 4) {
    const level = Math.floor(random() * 255);
    grains.data.set([level, level, level, 255], at);
  }
  context.putImageData(grains, 0, 0);
  return canvas;
}

function drawNoise({ context, w, h }: Frame, jitter: Random) {
  const tile = noiseTile();
  // Starting up to one tile outside the frame leaves no gap at the left or top, wherever the grain
  // lands.
  const [left, top] = [-NOISE * jitter(), -NOISE * jitter()];
  context.globalAlpha = 0.07;
  for (let y = top; y < h; y += NOISE) {
    for (let x = left; x < w; x += NOISE) context.drawImage(tile, x, y);
  }
  // Set back by hand, since nothing here saves the context and what is drawn next needs full
  // opacity.
  context.globalAlpha = 1;
}

/** The title in three colours that don't quite meet. */
function drawTitle(frame: Frame, size: number, isGlitching: boolean, jitter: Random) {
  const { context, w, h, u, accent, title, wave } = frame;
  // A separate layer lets "lighter" add the three colours to each other and not to the noise
  // behind them.
  const layer = scratchLayer('glitch-title', w, h);
  const split = isGlitching ? 16 * u : (4 + 2 * wave(3)) * u;
  const pen = layer.context;
  pen.globalCompositeOperation = 'lighter';
  // Has to match what sizeFor measured, which is weight 400 by default and the same spacing, or
  // the title would miss its fitted width.
  pen.font = `normal 400 ${size}px "${TITLE.family}"`;
  pen.letterSpacing = `${TITLE.spacing * size}px`;
  pen.textAlign = 'center';
  pen.textBaseline = 'middle';
  const middle = w / 2 + (TITLE.spacing * size) / 2;
  for (const [color, by] of [
    ['#ff1e56', -split],
    [accent, split],
    [fadeColor(WHITE, 0.85), 0],
  ] as const) {
    pen.fillStyle = color;
    pen.fillText(title, middle + by, h / 2);
  }
  if (!isGlitching) return context.drawImage(layer.canvas, 0, 0);
  // The strips cover 1.2 times the size around the middle: at size 180 each is 24 high, from 108
  // above to 108 below. Each then slides up to 30 units sideways.
  const height = (1.2 * size) / SLICES;
  for (let slice = 0; slice < SLICES; slice++) {
    const y = h / 2 - 0.6 * size + slice * height;
    const by = (jitter() - 0.5) * 60 * u;
    context.drawImage(layer.canvas, 0, y, w, height, by, y, w, height);
  }
}

export const glitch: BrbTemplate = {
  id: 'glitch',
  name: msg('Glitch'),
  blurb: msg('VHS pause and RGB split'),
  accent: '#00e5ff',
  subtitle: RESUME,
  fonts: ['400 64px "Bebas Neue"', '600 32px "Rajdhani"', '700 32px "Rajdhani"'],
  draw(frame) {
    const { context, w, h, u, phase, accent, title, subtitle, handle } = frame;
    const { linear, fill, sizeFor, writeFitted } = frame;
    // The seed changes 300 times per loop and depends on phase alone, so a loop repeats its tears
    // exactly: phase 0.5 gives 7 * 150 + 1 = 1051.
    const jitter = seededRandom(7 * Math.floor(300 * phase) + 1);
    const isGlitching = WINDOWS.some(([from, to]) => phase >= from && phase < to);
    fill('#050507');
    drawNoise(frame, jitter);
    for (let bar = 0; isGlitching && bar < 6; bar++) {
      const color = bar % 2 === 0 ? 'rgba(255, 0, 90, 0.3)' : fadeColor(accent, 0.35);
      fill(color, 0, jitter() * h, w, (4 + 40 * jitter()) * u);
    }
    // Runs from 100 units above the frame to 100 below it. The light reaches 60 either way, so it
    // is out of sight when the loop starts over.
    const band = fract(phase) * (h + 200 * u) - 100 * u;
    const light = linear(
      ...([0, band - 60 * u, 0, band + 60 * u] as const),
      [0, fadeColor(WHITE, 0)],
      [0.5, fadeColor(WHITE, 0.05)],
      [1, fadeColor(WHITE, 0)],
    );
    fill(light, 0, band - 60 * u, w, 120 * u);

    const size = sizeFor(title, TITLE, 230, 0.84 * w);
    drawTitle(frame, size, isGlitching, jitter);
    const rajdhani = { family: 'Rajdhani', weight: 700 };
    const second = { family: 'Rajdhani', weight: 600, size: 40, spacing: 0.36, fill: fadeColor(WHITE, 0.8) };
    writeFitted(frame.capitals(subtitle), w / 2, h / 2 + 0.66 * size, second, 0.86 * w);
    if (fract(5 * phase) < 0.6) {
      const paused = { ...rajdhani, size: 38, spacing: 0.1, align: 'left' } as const;
      writeFitted(verbatim('❚❚ PAUSED'), 56 * u, 66 * u, paused, w);
    }
    const seconds = String(Math.floor(phase * BRB_LOOP_SECONDS)).padStart(2, '0');
    const counter = { ...rajdhani, size: 34, spacing: 0.08, align: 'right' } as const;
    writeFitted(`SP  0:00:${seconds}`, w - 56 * u, 66 * u, counter, w);
    const third = {
      ...rajdhani,
      size: 36,
      spacing: 0.1,
      align: 'left',
      fill: fadeColor(WHITE, 0.9),
    } as const;
    writeFitted(handle, 56 * u, h - 56 * u, third, 0.5 * w);
    drawScanLines(context, w, h, 0.25, u, 3 * u);
  },
};
