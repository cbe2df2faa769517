/*
 * Draws a starry sky, a slitted sun, two mountain ranges, a glowing floor grid and chrome
 * lettering, from back to front. One horizon is handed to all the scenery: the ranges stand on it,
 * and the ground covers what hangs below it, so the ground must come after the sun. The title is
 * sized before the slanted second line, which is placed to keep clear of it. Movement comes from
 * phase and wave alone.
 */
import { msg } from '#shared/msg.ts';
import {
  between,
  drawPerspectiveGrid,
  drawScanLines,
  type Frame,
  fadeColor,
  fract,
  measureTextWidth,
  mixColor,
  ridgeProfile,
  scratchLayer,
  seededRandom,
  TURN,
  WHITE,
  within,
  withStops,
} from '../kit/index.ts';
import { type BrbTemplate, RESUME } from './template.ts';

/**
 * The far range comes first and the near one covers it. From and to are distances from the middle
 * as shares of the width: up to from the ridge is held to the share low of its height, beyond to
 * it has its full height.
 */
const RANGES = [
  { seed: 31, height: 170, low: 0.3, from: 0.04, to: 0.3, color: '#22073f', ridge: 0.45, wire: 0.12 },
  { seed: 47, height: 250, low: 0, from: 0.14, to: 0.44, color: '#12032a', ridge: 0.9, wire: 0.22 },
];
/**
 * Distance from one slit of the sun to the next, in units of u.
 */
const SLIT = 34;
const RUSSO = { family: 'Russo One' };
/** Of the second line: five degrees. */
const TILT = (5 / 360) * TURN;

function drawStars({ w, u, wave, fill }: Frame, horizon: number) {
  const random = seededRandom(3);
  for (let star = 0; star < 140; star++) {
    const [x, y] = [random() * w, random() * 0.85 * horizon];
    // 1, 2 or 3 whole twinkles per loop, so a star ends as bright as it began.
    const bright = 0.5 + 0.5 * wave(1 + Math.floor(3 * random()), random());
    fill(fadeColor(WHITE, 0.15 + 0.6 * bright * random()), x, y, 2 * u, 2 * u);
  }
}

/** A disc with slits that slide down and grow. */
function drawSun({ context, w, u, phase, accent, radial, fill }: Frame, horizon: number) {
  const r = 260 * u;
  // The lower part of the disc hangs 0.82 * r below the horizon until the ground is painted over
  // it.
  const y = horizon - 0.18 * r;
  fill(
    radial(w / 2, y, 0.6 * r, 2.1 * r, [0, fadeColor(accent, 0.35)], [1, fadeColor(accent, 0)]),
    ...([0, 0, w, horizon] as const),
  );
  // The slits are cut by clearing pixels, which on the frame itself would cut through the sky too.
  // On a layer the sky shows through them.
  const { canvas, context: pen } = scratchLayer('synth-sun', 2 * r, 2 * r);
  pen.fillStyle = withStops(pen.createLinearGradient(0, 0, 0, 2 * r), [
    [0, '#ffe66d'],
    [0.55, '#ff8a3d'],
    [1, accent],
  ]);
  pen.beginPath();
  pen.arc(r, r, r, 0, TURN);
  pen.fill();
  for (let k = -1; k <= 11; k++) {
    // Slides by one slit distance in half a loop. Each slit then stands where the next one was, so
    // the wrap is not seen; k starts at -1 to fill the place that opens at the top.
    const top = 0.5 * r + (k + fract(2 * phase)) * SLIT * u;
    // Just u at half a radius from the top, growing to 0.6 * 34 * u + u = 21.4 * u at 1.2 radii.
    const height = within((top - 0.5 * r) / (0.7 * r)) * SLIT * u * 0.6 + u;
    pen.clearRect(0, top, 2 * r, height);
  }
  context.drawImage(canvas, w / 2 - r, y - r);
}

function drawRange(
  { context, w, u, accent, linear }: Frame,
  horizon: number,
  range: (typeof RANGES)[number],
) {
  const { seed, height, low, from, to, color, ridge, wire } = range;
  const points = ridgeProfile(seed, 40).map(([x, v]) => {
    // Low in the middle, where the sun is.
    const q = within((Math.abs(x - 0.5) - from) / (to - from));
    // Eases from low to full height without a kink. In the far range at x = 0.33, q is (0.17 -
    // 0.04) / 0.26 = 0.5, the eased value is 0.5 too, and the height is 0.3 + 0.7 * 0.5 = 0.65 of
    // the full one.
    return [x * w, horizon - v * (low + (1 - low) * q * q * (3 - 2 * q)) * height * u] as const;
  });
  // Two paths from the same points: the land is closed along the horizon to be filled, the line
  // stays open so that its glow follows the ridge and not the base.
  const line = new Path2D();
  const land = new Path2D();
  land.moveTo(0, horizon);
  for (const [x, y] of points) {
    line.lineTo(x, y);
    land.lineTo(x, y);
  }
  land.lineTo(w, horizon);
  context.fillStyle = color;
  context.fill(land);

  context.lineWidth = 1.5 * u;
  for (const [x, y] of points.filter((_, index) => index % 2 === 0)) {
    // Where the ridge is nearly flat a wire would be a mere stub, so it is left out.
    if (horizon - y <= 12 * u) continue;
    context.strokeStyle = linear(0, y, 0, horizon, [0, fadeColor(accent, wire)], [1, fadeColor(accent, 0)]);
    context.beginPath();
    context.moveTo(x, y);
    // The foot is drawn 12 percent towards the middle: a wire from x = 0 ends at 0.06 * w, which
    // gives the slopes some depth.
    context.lineTo(between(x, w / 2, 0.12), horizon);
    context.stroke();
  }
  // The glow is set for the ridge alone; without the restore it would spread to the wires of the
  // next range and to the ground.
  context.save();
  context.lineWidth = 2.5 * u;
  context.lineJoin = 'round';
  context.strokeStyle = fadeColor(mixColor(accent, WHITE, 0.2), ridge);
  context.shadowColor = accent;
  context.shadowBlur = 10 * u;
  context.stroke(line);
  context.restore();
}

function drawGround({ context, w, h, u, phase, accent, linear, radial, fill }: Frame, horizon: number) {
  fill(linear(0, horizon, 0, h, [0, '#1a0230'], [1, '#05000c']), 0, horizon, w, h - horizon);
  fill(
    radial(w / 2, horizon, 0, 0.45 * w, [0, fadeColor(accent, 0.28)], [1, fadeColor(accent, 0)]),
    ...([0, horizon, w, h - horizon] as const),
  );
  drawPerspectiveGrid(context, w, h, horizon, phase, {
    color: accent,
    lineWidth: 2.5 * u,
    glow: 14 * u,
    slots: 4,
  });
  const light = mixColor(accent, WHITE, 0.5);
  // A band 12 * u high with the horizon in its middle, brightest there, which hides the seam
  // between sky and ground.
  const top = horizon - 6 * u;
  const line = linear(
    ...([0, top, 0, top + 12 * u] as const),
    [0, fadeColor(light, 0)],
    [0.5, fadeColor(light, 0.9)],
    [1, fadeColor(light, 0)],
  );
  fill(line, 0, top, w, 12 * u);
}

/** Slanted chrome letters. */
function drawTitle({ context, w, u, title, linear, write }: Frame, y: number, size: number) {
  context.save();
  context.translate(w / 2, y);
  context.transform(1, 0, -0.16, 1, 0, 0);
  const style = { ...RUSSO, size, spacing: 0.02 };
  // The outline goes first. Half of its width lies inside the letters and is covered by the
  // chrome, so 6 * u remain around them.
  write(title, 0, 0, {
    ...style,
    fill: null,
    stroke: '#200840',
    lineWidth: 12 * u,
    shadow: 'rgba(41, 240, 255, 0.55)',
    blur: 30 * u,
  });
  // The ends are measured from the middle of the letters, as the origin was moved there. The quick
  // change from pale to dark to pink near the middle makes the look of a reflected horizon.
  const chrome = linear(
    ...([0, -size / 2, 0, size / 2] as const),
    [0, '#ffffff'],
    [0.46, '#a9e7ff'],
    [0.5, '#2b1a5c'],
    [0.53, '#ff9ad8'],
    [1, '#fff4fb'],
  );
  write(title, 0, 0, { ...style, fill: chrome });
  context.restore();
}

export const synthwave: BrbTemplate = {
  id: 'synthwave',
  name: msg('Retro Grid'),
  blurb: msg('Synthwave sun and grid'),
  accent: '#ff2bd6',
  subtitle: RESUME,
  fonts: ['400 64px "Russo One"', '400 32px "Yellowtail"'],
  draw(frame) {
    const { context, w, h, u, accent, title, subtitle, handle } = frame;
    const { wave, linear, fill, sizeFor, write, writeFitted } = frame;
    const horizon = 0.6 * h;
    const sky = linear(
      ...([0, 0, 0, horizon] as const),
      [0, '#0a0220'],
      [0.55, '#280845'],
      [0.85, '#5d0f63'],
      [1, mixColor(accent, '#5d0f63', 0.25)],
    );
    fill(sky, 0, 0, w, horizon);
    drawStars(frame, horizon);
    drawSun(frame, horizon);
    for (const range of RANGES) drawRange(frame, horizon, range);
    drawGround(frame, horizon);

    const size = sizeFor(title, { ...RUSSO, spacing: 0.02 }, 150, 0.84 * w);
    // Keeps the top of the title near 0.1 * h, whatever size it was given.
    const y = 0.1 * h + size / 2;
    drawTitle(frame, y, size);
    const script = { family: 'Yellowtail' };
    const small = sizeFor(subtitle, script, 64, 0.7 * w);
    // A long line rises far: its end must not reach into the title.
    const rise = (Math.sin(TILT) * measureTextWidth(context, subtitle, { ...script, size: small })) / 2;
    context.save();
    context.translate(w / 2, y + Math.max(0.85 * size, 0.36 * size + rise + 0.45 * small));
    // A negative angle lifts the right end.
    context.rotate(-TILT);
    const glow = `rgba(41, 240, 255, ${0.85 + 0.15 * wave(5)})`;
    write(subtitle, 0, 0, { ...script, size: small, fill: '#c8fbff', shadow: glow, blur: 22 * u });
    context.restore();
    const third = { ...RUSSO, size: 32, spacing: 0.1, fill: fadeColor(WHITE, 0.9) };
    writeFitted(
      handle,
      w / 2,
      h - 64 * u,
      { ...third, shadow: fadeColor(accent, 0.9), blur: 14 * u },
      0.6 * w,
    );
    // Drawn last, so the lines run over the letters as well as the scenery.
    drawScanLines(context, w, h, 0.12, 1.2 * u, 4 * u);
  },
};
