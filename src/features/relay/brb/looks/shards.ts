/*
 * Draws two crystal clusters in opposite corners, small shards rising at the sides, and a two-tone
 * title that a band of light crosses. The title is put together on a layer of its own, so the band
 * can be held to the letters, and is then laid on the frame with one shadow. The size of the title
 * is settled first, since its height and the place of the subtitle follow from it.
 */
import { msg } from '#shared/msg.ts';
import {
  apart,
  between,
  drawShard,
  drawText,
  drawVignette,
  easeInOut,
  type Frame,
  fadeColor,
  fract,
  measureTextTop,
  measureTextWidth,
  mixColor,
  scratchLayer,
  seededRandom,
  splitLastWord,
  TURN,
  WHITE,
  within,
  withStops,
} from '../kit/index.ts';
import { type BrbTemplate, RESUME } from './template.ts';

/**
 * Zero degrees points right and negative ones upwards, as y grows downwards. Length and width are
 * multiplied by u when drawn.
 */
type Crystal = readonly [degrees: number, length: number, width: number];

/**
 * The roots lie just outside the frame, so the crystals seem to grow in from the corner. A turn of
 * 180 flips a cluster: -76 becomes 104, which points down.
 */
const CLUSTERS: readonly { x: number; y: number; turn: number; crystals: readonly Crystal[] }[] = [
  {
    x: 0.04,
    y: 1.06,
    turn: 0,
    crystals: [
      [-76, 470, 150],
      [-57, 580, 180],
      [-38, 400, 140],
      [-20, 290, 110],
      [-95, 300, 100],
      [-48, 230, 90],
    ],
  },
  {
    x: 0.96,
    y: -0.06,
    turn: 180,
    crystals: [
      [-76, 440, 140],
      [-58, 550, 170],
      [-39, 380, 130],
      [-21, 270, 104],
      [-95, 280, 96],
      [-49, 210, 84],
    ],
  },
];
const TITLE = { family: 'Teko', weight: 600, spacing: 0.03 };
const SMALL = { family: 'Teko', weight: 500 };

function drawClusters({ context, w, h, u, accent, wave }: Frame) {
  // The shadow is left set on the context here; the caller wraps this in apart, or the later
  // layers would get it too.
  context.shadowColor = 'rgba(0, 0, 0, 0.5)';
  context.shadowBlur = 30 * u;
  for (const [n, { x, y, turn, crystals }] of CLUSTERS.entries()) {
    // Short crystals end up in front of long ones. The entries keep their first index, so the
    // order of drawing has no effect on how a crystal swings, and the sort works on a copy of the
    // list.
    const longestFirst = [...crystals.entries()].sort(([, a], [, b]) => b[1] - a[1]);
    for (const [j, [degrees, length, width]] of longestFirst) {
      const angle = ((degrees + turn) / 360) * TURN + 0.025 * wave(1, 0.5 * n + 0.13 * j);
      // Moves the centre out from the root along the angle: a crystal 580 long has its centre 261
      // * u away.
      const reach = 0.45 * length * u;
      const centre = [x * w + reach * Math.cos(angle), y * h + reach * Math.sin(angle)] as const;
      const light = within(wave(1, 0.5 * n + j / 6));
      drawShard(context, centre, length * u, width * u, angle, accent, light, u);
    }
  }
}

function drawRising({ context, w, h, u, phase, accent }: Frame) {
  const random = seededRandom(21);
  for (let shard = 0; shard < 16; shard++) {
    // Even shards keep to 0.02 to 0.3 of the width and odd ones to 0.7 to 0.98, which leaves the
    // middle to the title.
    const x = ((shard % 2 === 1 ? 0.7 : 0.02) + 0.28 * random()) * w;
    // Rises from 40 * u below the frame to 40 * u above it. The longest shard is 66 * u, so it is
    // out of sight when it wraps.
    const y = h + 40 * u - fract(random() + phase) * (h + 80 * u);
    const length = (26 + 40 * random()) * u;
    const start = random() * TURN;
    // One whole turn per loop, in either direction, so the angle at the end matches the start.
    const angle = start + TURN * phase * (random() < 0.5 ? 1 : -1);
    apart(context, () => {
      context.globalAlpha = 0.35 + 0.45 * random();
      drawShard(context, [x, y], length, 0.32 * length, angle, accent, 0.5, u);
    });
  }
}

/** Two tones, with a light that passes over the letters once. */
function drawTitle(frame: Frame, y: number, size: number) {
  const { context, w, h, u, phase, accent, title } = frame;
  const { canvas, context: pen } = scratchLayer('shards-title', w, h);
  const [first, last] = splitLastWord(title);
  const style = { ...TITLE, size, align: 'left' as const };
  const widthOf = (text: string) => measureTextWidth(pen, text, style);
  const width = widthOf(first) + widthOf(last);
  const left = w / 2 - width / 2;
  drawText(pen, first, left, y, { ...style, fill: '#f4fffb' });
  const tone = withStops(pen.createLinearGradient(0, y - size / 2, 0, y + size / 2), [
    [0, mixColor(accent, WHITE, 0.35)],
    [1, accent],
  ]);
  drawText(pen, last, left + widthOf(first), y, { ...style, fill: tone });

  // Goes from 0 at phase 0.38 to 1 at 0.62; phase 0.5 is halfway. Outside that span no band is
  // drawn.
  const passed = within((phase - 0.38) / 0.24);
  if (passed > 0 && passed < 1) {
    // Starts and ends 200 * u beside the title, so the band, 70 * u to either side, enters and
    // leaves unseen.
    const at = between(left - 200 * u, left + width + 200 * u, easeInOut(passed));
    // Paints just where the layer already has letters. On the frame itself the band would light
    // the background as well.
    pen.globalCompositeOperation = 'source-atop';
    // The slant is balanced by 0.4 * y, so that the band stands exactly at its place on the middle
    // line of the title.
    pen.transform(1, 0, -0.4, 1, 0.4 * y, 0);
    pen.fillStyle = withStops(pen.createLinearGradient(at - 70 * u, 0, at + 70 * u, 0), [
      [0, fadeColor(WHITE, 0)],
      [0.5, fadeColor(WHITE, 0.85)],
      [1, fadeColor(WHITE, 0)],
    ]);
    pen.fillRect(at - 70 * u, 0, 140 * u, h);
  }
  apart(context, () => {
    context.shadowColor = 'rgba(0, 0, 0, 0.6)';
    context.shadowBlur = 30 * u;
    context.shadowOffsetY = 10 * u;
    context.drawImage(canvas, 0, 0);
  });
}

export const shards: BrbTemplate = {
  id: 'shards',
  name: msg('Emerald Shards'),
  blurb: msg('Crystal clusters, two-tone title'),
  accent: '#2fe3b0',
  subtitle: RESUME,
  fonts: ['600 64px "Teko"', '500 32px "Teko"'],
  draw(frame) {
    const { context, w, h, u, diagonal, accent, title, subtitle, handle } = frame;
    const { radial, fill, sizeFor, writeFitted } = frame;
    fill(radial(w / 2, h / 2, 0, 0.6 * diagonal, [0, mixColor(accent, '#020605', 0.82)], [1, '#020403']));
    apart(context, () => drawClusters(frame));
    drawRising(frame);
    drawVignette(context, w, h, 0.45);

    const size = sizeFor(title, TITLE, 190, 0.74 * w);
    const y = h / 2 + 0.12 * size;
    drawTitle(frame, y, size);
    const second = { ...SMALL, size: 44, spacing: 0.36, fill: '#b4e6d7' };
    // Tall letters or accents push the subtitle up. With size 190 and u = 1 the least distance is
    // 114; a measured top of 100 makes it 130.
    const above = Math.max(0.6 * size, measureTextTop(context, title, { ...TITLE, size }) + 30 * u);
    writeFitted(frame.capitals(subtitle), w / 2, y - above, second, 0.7 * w);
    const third = { ...SMALL, size: 40, spacing: 0.18, fill: 'rgba(240, 255, 250, 0.9)' };
    writeFitted(handle, w / 2, h - 72 * u, third, 0.5 * w);
  },
};
