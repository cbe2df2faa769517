/*
 * Paints a moonlit sea for one moment of the loop, from back to front: sky, stars, moon, waves,
 * streaks of moonlight and then three lines of text. Movement comes from the frame's phase and its
 * wave function, placement from one seeded generator made anew for each frame. Stars and moonlight
 * take numbers from that generator in turn, so their order and the count each takes are part of
 * the picture.
 */
import { msg } from '#shared/msg.ts';
import { type Frame, fadeColor, mixColor, seededRandom, TURN, WHITE, within } from '../kit/index.ts';
import { type BrbTemplate, RESUME } from './template.ts';

/**
 * Listed from back to front, since each layer is painted over the one before. Directions must be
 * whole numbers: they multiply the phase, so as it goes from 0 to 1 a wave shifts by whole turns
 * and ends where it began.
 */
const LAYERS = [
  { base: 0.72, amplitude: 26, length: 1.3, direction: 1 },
  { base: 0.78, amplitude: 22, length: 0.9, direction: -1 },
  { base: 0.85, amplitude: 18, length: 1.1, direction: 2 },
  { base: 0.92, amplitude: 14, length: 0.7, direction: -2 },
];
const STEP = 8;

function drawStars({ w, h, u, wave, fill }: Frame, random: () => number) {
  for (let star = 0; star < 90; star++) {
    // The stars end at 0.62 of the height, above the first waves around 0.72. Each star takes six
    // numbers in all; one more or less would move the later stars and all the moonlight.
    const [x, y] = [random() * w, random() * 0.62 * h];
    const bright = 0.5 + 0.5 * wave(1 + Math.floor(3 * random()), random());
    const opacity = (0.1 + 0.55 * bright) * (0.4 + 0.6 * random());
    const size = (random() < 0.15 ? 2.6 : 1.6) * u;
    fill(fadeColor(WHITE, opacity), x, y, size, size);
  }
}

function drawMoon({ context, w, h, u, accent, wave, radial, linear, fill }: Frame, radius: number) {
  // The centre lies just above the first layer's base of 0.72, so the sea, painted later, hides
  // about the lower half.
  const y = 0.71 * h;
  const glow = mixColor(accent, WHITE, 0.6);
  fill(
    radial(
      w / 2,
      y,
      0.9 * radius,
      3 * radius,
      [0, fadeColor(glow, 0.3 + 0.04 * wave())],
      [1, fadeColor(glow, 0)],
    ),
  );
  // Without the restore at the end, the glow's shadow would also fall on the waves, which are
  // painted next on the same context.
  context.save();
  context.shadowColor = fadeColor(glow, 0.9);
  context.shadowBlur = 60 * u;
  context.fillStyle = linear(
    ...([0, y - radius, 0, y + radius] as const),
    [0, mixColor(accent, WHITE, 0.9)],
    [1, mixColor(accent, WHITE, 0.55)],
  );
  context.beginPath();
  context.arc(w / 2, y, radius, 0, TURN);
  context.fill();
  context.restore();
}

function drawSea({ context, w, h, u, phase, accent, linear }: Frame) {
  for (const [i, { base, amplitude, length, direction }] of LAYERS.entries()) {
    const crest = new Path2D();
    const sea = new Path2D();
    sea.moveTo(0, h);
    // Runs until one point lies beyond the right edge, so neither the fill nor the crest line
    // stops short of it.
    for (let x = 0; x <= w + STEP * u; x += STEP * u) {
      // The short wave runs against the long one. Together they reach at most 1.4, so the first
      // layer strays up to 26 × 1.4 = 36.4 u from its base.
      const long = Math.sin(TURN * (x / (length * w) + direction * phase + 0.2 * i));
      const short = Math.sin(TURN * (x / (0.37 * length * w) - direction * phase));
      const y = base * h + amplitude * u * (long + 0.4 * short);
      crest.lineTo(x, y);
      sea.lineTo(x, y);
    }
    sea.lineTo(w + STEP * u, h);
    const top = i === 0 ? mixColor(accent, '#221a55', 0.5) : mixColor(accent, '#0c0a26', 0.5 + 0.1 * i);
    context.fillStyle = linear(
      ...([0, base * h - amplitude * u, 0, h] as const),
      [0, top],
      [1, mixColor(accent, '#05040e', 0.85)],
    );
    context.fill(sea);
    const light = mixColor(accent, WHITE, 0.7);
    context.strokeStyle = linear(
      ...([0, 0, w, 0] as const),
      [0, fadeColor(light, 0)],
      [0.5, fadeColor(light, 0.8 - 0.12 * i)],
      [1, fadeColor(light, 0)],
    );
    context.lineWidth = 2 * u;
    context.stroke(crest);
  }
}

function drawMoonlight({ w, h, u, accent, wave, fill }: Frame, radius: number, random: () => number) {
  const color = mixColor(accent, WHITE, 0.8);
  for (let streak = 0; streak < 60; streak++) {
    // One number ties position, spread and length together: at 0 a streak is short and lies at
    // 0.75 of the height, near 1 it is longer, may lie farther out and sits near 0.9.
    const near = random();
    const spread = 0.8 * radius + 160 * u * near;
    const x = w / 2 + (random() - 0.5) * 2 * spread * (0.4 + 0.6 * random());
    const length = (20 + 70 * random()) * u * (0.6 + near);
    const shine = 0.3 + 0.7 * within(wave(1 + Math.floor(3 * random()), random()));
    fill(fadeColor(color, 0.55 * shine), x - length / 2, h * (0.75 + 0.15 * near), length, 2.5 * u);
  }
}

export const waves: BrbTemplate = {
  id: 'waves',
  name: msg('Calm Waves'),
  blurb: msg('Moonlit sea, rolling waves'),
  accent: '#7c6cff',
  subtitle: RESUME,
  fonts: ['700 64px "Poppins"', '500 32px "Poppins"', '600 32px "Poppins"'],
  draw(frame) {
    const { w, h, u, accent, title, subtitle, handle, vertical, fill, sizeFor, write, writeFitted } = frame;
    fill(
      vertical(
        [0, mixColor(accent, '#07061a', 0.85)],
        [0.62, mixColor(accent, '#1a1240', 0.55)],
        [1, mixColor(accent, '#05040e', 0.88)],
      ),
    );
    const random = seededRandom(17);
    const radius = 0.2 * Math.min(w, h);
    drawStars(frame, random);
    drawMoon(frame, radius);
    drawSea(frame);
    drawMoonlight(frame, radius, random);

    const face = { family: 'Poppins', weight: 700, spacing: 0.01 };
    const size = sizeFor(title, face, 112, 0.8 * w);
    write(title, w / 2, 0.25 * h, { ...face, size, shadow: 'rgba(0, 0, 0, 0.3)', blur: 24 * u, oy: 6 * u });
    const second = { family: 'Poppins', weight: 500, size: 40, fill: fadeColor(WHITE, 0.8) };
    // Below a long title, which is small, the second line is as large as ever.
    const below = Math.max(0.85 * size, 0.4 * size + 34 * u);
    // With a size of 112 and u at 1 the gap is 95.2, from the first term; with a size of 40 it is
    // 50, from the second.
    writeFitted(subtitle, w / 2, 0.25 * h + below, second, 0.86 * w);
    const third = { family: 'Poppins', weight: 600, size: 32, spacing: 0.04, fill: fadeColor(WHITE, 0.92) };
    writeFitted(handle, w / 2, h - 60 * u, third, 0.6 * w);
  },
};
