/*
 * Paints a stage with haze, fans of beams, sparks and a glowing title, back to front, for one
 * moment of a loop. The random numbers are seeded anew for each frame, so haze and sparks keep
 * their places and only phase and wave move them. Both draw from one sequence, so their order and
 * their number of draws are part of the picture.
 */
import { msg } from '#shared/msg.ts';
import {
  BLACK,
  drawVignette,
  type Frame,
  fadeColor,
  fract,
  measureTextWidth,
  mixColor,
  type Random,
  seededRandom,
  TURN,
  WHITE,
} from '../kit/index.ts';
import { type BrbTemplate, RESUME } from './template.ts';

const EMITTERS = [
  { at: 0.12, cycles: 1, offset: 0 },
  { at: 0.5, cycles: 2, offset: 0.25 },
  { at: 0.88, cycles: 1, offset: 0.5 },
];
const ORBITRON = { family: 'Orbitron' };

/**
 * Takes three random numbers per blob, 21 in all, before the sparks take theirs. One draw more or
 * less here would rearrange the sparks.
 */
function drawHaze({ w, h, u, phase, accent, radial, fill }: Frame, random: Random) {
  for (let blob = 0; blob < 7; blob++) {
    const radius = (280 + 320 * random()) * u;
    // Runs from -radius to w + radius, so a blob is wholly outside the frame when it wraps, and a
    // phase of 1 puts it back where it was at 0.
    const x = fract(random() + phase) * (w + 2 * radius) - radius;
    const y = h * (0.35 + 0.65 * random());
    const color = radial(x, y, 0, radius, [0, fadeColor(accent, 0.07)], [1, fadeColor(accent, 0)]);
    fill(color, x - radius, y - radius, 2 * radius, 2 * radius);
  }
}

function drawLasers(
  { context, w, h, u, diagonal, accent, wave, linear, radial, fill }: Frame,
  light: string,
) {
  const length = 1.05 * diagonal;
  const power = 0.8 + 0.2 * wave(4);
  // From wide and faint to thin and bright: laid over each other they look like one hot core in a
  // soft glow.
  const strokes = [
    [30, accent, 0.06 * power],
    [9, accent, 0.24 * power],
    [2.2, light, 0.85 * power],
  ] as const;
  context.save();
  // Overlapping beams add up to brighter light. The restore at the end takes this mode off again,
  // or the sparks and letters would be added to the picture in the same way.
  context.globalCompositeOperation = 'lighter';
  context.lineCap = 'round';
  for (const { at, cycles, offset } of EMITTERS) {
    const [x, y] = [at * w, h + 20 * u];
    for (let beam = 0; beam < 5; beam++) {
      const sweep = 0.32 * wave(cycles, offset + 0.03 * beam);
      // Straight up is -PI / 2, as y grows downwards. The emitter at 0.12 leans right by 0.38 *
      // 0.8 = 0.304, the one at 0.88 leans left by as much, so both point inwards. The five beams
      // then spread from -0.34 to 0.34 around that.
      const angle = -Math.PI / 2 + (0.5 - at) * 0.8 + (beam - 2) * 0.17 + sweep;
      const [endX, endY] = [x + Math.cos(angle) * length, y + Math.sin(angle) * length];
      for (const [width, color, opacity] of strokes) {
        const [seen, gone] = [fadeColor(color, opacity), fadeColor(color, 0)];
        // The colour is gone at three quarters of the length, so the round far end of a stroke is
        // not seen.
        context.strokeStyle = linear(x, y, endX, endY, [0, seen], [0.75, gone], [1, gone]);
        context.lineWidth = width * u;
        context.beginPath();
        context.moveTo(x, y);
        context.lineTo(endX, endY);
        context.stroke();
      }
    }
    const floor = radial(x, h, 0, 160 * u, [0, fadeColor(light, 0.5 * power)], [1, fadeColor(light, 0)]);
    // The upper half of the glow only, as the rest would lie below the frame.
    fill(floor, x - 160 * u, h - 160 * u, 320 * u, 160 * u);
  }
  context.restore();
}

function drawSparks({ context, w, h, u, phase, accent, wave }: Frame, random: Random) {
  for (let spark = 0; spark < 60; spark++) {
    const start = random();
    const direction = random() < 0.5 ? 1 : -1;
    // Phase times 1 or -1 is one whole crossing per loop, so the end of the loop meets its start.
    const x = fract(start + phase * direction) * w;
    const y = random() * h + 12 * u * wave(1, random());
    const radius = (0.8 + 2 * random()) * u;
    context.fillStyle = fadeColor(accent, 0.1 + 0.25 * random());
    context.beginPath();
    context.arc(x, y, radius, 0, TURN);
    context.fill();
  }
}

/** So that the letters stand out from the beams. */
function drawShade({ context, w, h, radial }: Frame) {
  context.save();
  context.translate(w / 2, 0.42 * h);
  // Flattens the circle to an ellipse 0.42 * w to either side and about 0.18 * w up and down.
  context.scale(1, 0.42);
  context.fillStyle = radial(0, 0, 0, 0.42 * w, [0, 'rgba(0, 0, 0, 0.7)'], [1, 'rgba(0, 0, 0, 0)']);
  context.beginPath();
  context.arc(0, 0, 0.42 * w, 0, TURN);
  context.fill();
  context.restore();
}

export const laser: BrbTemplate = {
  id: 'laser',
  name: msg('Red Laser'),
  blurb: msg('Sweeping concert lasers'),
  accent: '#ff2442',
  subtitle: RESUME,
  fonts: ['800 64px "Orbitron"', '500 32px "Orbitron"'],
  draw(frame) {
    const { context, w, h, u, diagonal, accent, title, subtitle, handle } = frame;
    const { wave, linear, radial, fill, sizeFor, write, writeFitted } = frame;
    const light = mixColor(accent, WHITE, 0.6);
    const random = seededRandom(7);
    fill(radial(w / 2, h, 0, 0.9 * diagonal, [0, mixColor(accent, BLACK, 0.8)], [1, '#030102']));
    drawHaze(frame, random);
    drawLasers(frame, light);
    drawSparks(frame, random);
    drawVignette(context, w, h, 0.55);
    drawShade(frame);

    const y = 0.42 * h;
    const face = { ...ORBITRON, weight: 800, spacing: 0.14 };
    const size = sizeFor(title, face, 104, 0.8 * w);
    write(title, w / 2, y, {
      ...face,
      size,
      shadow: fadeColor(accent, 0.85 + 0.15 * wave(2)),
      blur: 46 * u,
    });
    // A second pass with a tighter glow over the wide, pulsing one; the letters themselves fall on
    // the same spot.
    write(title, w / 2, y, { ...face, size, shadow: fadeColor(accent, 0.9), blur: 12 * u });
    const width = measureTextWidth(context, title, { ...face, size });
    // The underline is as wide as the measured title and hangs below it by a share of its size, so
    // it follows a title that was shrunk to fit. The subtitle is placed from it in turn.
    const [left, under] = [w / 2 - width / 2, y + 0.75 * size];
    const gone = fadeColor(accent, 0);
    fill(linear(left, 0, left + width, 0, [0, gone], [0.5, light], [1, gone]), left, under, width, 3 * u);
    const small = { ...ORBITRON, weight: 500 };
    const second = { ...small, size: 34, spacing: 0.3, fill: light };
    writeFitted(frame.capitals(subtitle), w / 2, under + 58 * u, second, 0.86 * w);
    const third = { ...small, size: 30, spacing: 0.14, fill: fadeColor(WHITE, 0.8) };
    writeFitted(handle, w / 2, 76 * u, third, 0.6 * w);
  },
};
