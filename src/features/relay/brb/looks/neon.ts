/*
 * Draws a brick wall with two glowing tubes of text on it, the title and the subtitle, which
 * flicker at set moments of the loop. The wall is painted once on a layer of its own and copied
 * into each frame. A single level decides how bright the title is and how much light it throws on
 * the wall, so both go dark together.
 */
import { msg } from '#shared/msg.ts';
import {
  BLACK,
  drawVignette,
  type Frame,
  fadeColor,
  layerCanvas,
  mixColor,
  seededRandom,
  WHITE,
} from '../kit/index.ts';
import type { BrbTemplate } from './template.ts';

/**
 * Spans of phase in which the title is off, from the first number up to but not including the
 * second: at 0.212 it is off, at 0.218 lit again.
 */
const FLICKERS = [
  [0.212, 0.218],
  [0.226, 0.231],
  [0.634, 0.641],
] as const;
const TILT = { family: 'Tilt Neon', spacing: 0.04 };
const SCRIPT = { family: 'Yellowtail', spacing: 0.04 };

/** Bricks never move: they are laid once. */
function drawWall({ context, w, h, u }: Frame) {
  const { canvas, context: pen, fresh } = layerCanvas('neon-wall', w, h);
  if (fresh) {
    const random = seededRandom(11);
    const [brick, course] = [150 * u, 54 * u];
    pen.fillStyle = '#08070d';
    pen.fillRect(0, 0, w, h);
    for (let row = 0; row * course < h; row++) {
      // Odd rows start half a brick outside the frame, which staggers the joints and leaves no gap
      // at the left edge.
      for (let x = row % 2 === 0 ? 0 : -brick / 2; x < w; x += brick) {
        const shade = 18 + Math.floor(9 * random());
        pen.fillStyle = `rgb(${shade}, ${shade - 3}, ${shade + 9})`;
        // Inset by 3 * u on each side, so the dark ground shows between neighbours as a joint of 6
        // * u.
        pen.fillRect(x + 3 * u, row * course + 3 * u, brick - 6 * u, course - 6 * u);
      }
    }
  }
  context.drawImage(canvas, 0, 0);
}

interface Tube {
  text: string;
  y: number;
  size: number;
  color: string;
  /** Below a half it is off. */
  level: number;
  face: typeof TILT;
}

function drawTube({ w, u, write }: Frame, { text, y, size, color, level, face }: Tube) {
  const style = { ...face, size };
  if (level < 0.5) return write(text, w / 2, y, { ...style, fill: mixColor(color, BLACK, 0.6) });
  // Glows from wide to narrow, so the light gathers towards the letters; the pale core goes on
  // last.
  for (const blur of [64, 30, 12]) {
    const glow = { shadow: fadeColor(color, level), blur: blur * u };
    write(text, w / 2, y, { ...style, fill: fadeColor(color, 0.9 * level), ...glow });
  }
  return write(text, w / 2, y, { ...style, fill: mixColor(color, WHITE, 0.75), shadow: color, blur: 5 * u });
}

export const neon: BrbTemplate = {
  id: 'neon',
  name: msg('Neon Sign'),
  blurb: msg('Flickering sign on brick'),
  accent: '#ff3fd8',
  subtitle: msg("Grab a drink, we'll be back"),
  fonts: ['400 64px "Tilt Neon"', '400 32px "Yellowtail"'],
  draw(frame) {
    const { context, w, h, u, phase, accent, title, subtitle, handle } = frame;
    const { wave, radial, fill, sizeFor, writeFitted } = frame;
    drawWall(frame);
    const isFlickering = FLICKERS.some(([from, to]) => phase >= from && phase < to);
    // In a flicker the level is at most 0.18, which drawTube takes as off. Otherwise it trembles
    // between 0.92 and 1 for a wave between -1 and 1, well above the half.
    const level = (isFlickering ? 0.18 : 1) * (0.96 + 0.04 * wave(20));
    const size = sizeFor(title, TILT, 150, 0.8 * w);
    const y = h / 2 - 0.18 * size;
    const light = fadeColor(accent, 0.3 * level);
    fill(radial(w / 2, y, 0, 0.55 * Math.max(w, h), [0, light], [1, fadeColor(accent, 0)]));
    drawTube(frame, { text: title, y, size, color: accent, level, face: TILT });

    const small = sizeFor(subtitle, SCRIPT, 64, 0.7 * w);
    // Placed from both sizes, so the lines keep their distance when either is shrunk. Its own
    // short flicker, with a level of 0.2, falls outside the spans of the title.
    drawTube(frame, {
      text: subtitle,
      y: y + 0.62 * size + 0.55 * small,
      size: small,
      color: '#3df5ff',
      face: SCRIPT,
      level: phase > 0.88 && phase < 0.893 ? 0.2 : 0.97 + 0.03 * wave(17),
    });
    const third = { family: 'Tilt Neon', size: 36, spacing: 0.08, fill: fadeColor(WHITE, 0.85) };
    const glow = { shadow: fadeColor(WHITE, 0.6), blur: 12 * u };
    writeFitted(handle, w / 2, h - 74 * u, { ...third, ...glow }, 0.6 * w);
    // Comes last, so it darkens the edges of the wall and of the text alike.
    drawVignette(context, w, h, 0.65);
  },
};
