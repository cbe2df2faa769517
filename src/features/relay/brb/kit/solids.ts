/*
 * Draws small solids with painted shading: crystals placed by centre and angle, and four glossy
 * shapes around the origin. Light and dark tones are mixed from one "#rrggbb" colour, and
 * gradients run from the lighter to the darker. Styles stay changed afterwards, and after a ring
 * the scale too, so a caller that goes on with the same context needs save and restore around the
 * call.
 */
import { BLACK, mixColor, WHITE } from './colors.ts';
import { TURN } from './numbers.ts';
import { polygonPath, roundRectPath, type Stop, withStops } from './scenery.ts';
import type { Context } from './text.ts';

type Point = readonly [x: number, y: number];

/** A crystal with two faces, one of them lit. */
export function drawShard(
  context: Context,
  [cx, cy]: Point,
  length: number,
  width: number,
  angle: number,
  color: string,
  light: number,
  unit: number,
) {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  // Turns the crystal's own coordinates into the canvas's: a runs along the length, b across the
  // width, both from -0.5 to 0.5. With angle 0, at(0.5, 0.1) is half a length right of the centre
  // and a tenth of the width below it.
  const at = (a: number, b: number): Point => [
    cx + cos * length * a - sin * width * b,
    cy + sin * length * a + cos * width * b,
  ];
  const tip = at(0.5, 0.1);
  const base = at(-0.5, 0.1);
  const face = (points: readonly Point[], end: Point, from: string, to: string) => {
    context.fillStyle = withStops(context.createLinearGradient(...tip, ...end), [
      [0, from],
      [1, to],
    ]);
    polygonPath(context, points);
    context.fill();
  };
  // The two faces share the edge from tip to base. As light goes from 0 to 1, this one's tip goes
  // from 0.35 to 0.6 of the way to white; the other face ignores it.
  face(
    [tip, at(0.3, 0.5), at(-0.5, 0.5), base],
    at(-0.5, 0.5),
    mixColor(color, WHITE, 0.35 + 0.25 * light),
    mixColor(color, BLACK, 0.35),
  );
  face(
    [tip, base, at(-0.5, -0.5), at(0.3, -0.5)],
    at(-0.5, -0.5),
    mixColor(color, BLACK, 0.45),
    mixColor(color, BLACK, 0.88),
  );
  context.strokeStyle = `rgba(255, 255, 255, ${0.35 + 0.4 * light})`;
  context.lineWidth = 1.5 * unit;
  for (const [from, to] of [
    [tip, base],
    [at(0.3, 0.5), tip],
  ] as const) {
    context.beginPath();
    context.moveTo(...from);
    context.lineTo(...to);
    context.stroke();
  }
}

export type ShapeKind = 'ball' | 'ring' | 'pill' | 'cube';

type Draw = (context: Context, r: number, color: string, light: string, dark: string) => void;

const shaded = (light: string, color: string, middle: number, dark: string): Stop[] => [
  [0, light],
  [middle, color],
  [1, dark],
];

const SHAPES: Record<ShapeKind, Draw> = {
  ball(context, r, color, light, dark) {
    // The small circle lies up and to the left inside the large one, which puts the highlight
    // there and still covers the whole ball.
    const gradient = context.createRadialGradient(-0.35 * r, -0.4 * r, 0.05 * r, 0, 0, r);
    context.fillStyle = withStops(gradient, shaded(light, color, 0.5, dark));
    context.beginPath();
    context.arc(0, 0, r, 0, TURN);
    context.fill();
  },
  ring(context, r, color, light, dark) {
    // Set before the stroke, so the band itself gets thinner at top and bottom and the ring looks
    // tilted.
    context.scale(1, 0.62);
    // Around a radius of 0.78 r this width reaches from 0.57 r to 0.99 r, just inside the asked
    // radius.
    context.lineWidth = 0.42 * r;
    context.strokeStyle = withStops(
      context.createLinearGradient(-r, -r, r, r),
      shaded(light, color, 0.45, dark),
    );
    context.beginPath();
    context.arc(0, 0, 0.78 * r, 0, TURN);
    context.stroke();
    context.lineWidth = 0.06 * r;
    context.strokeStyle = 'rgba(255, 255, 255, 0.45)';
    context.beginPath();
    context.arc(0, 0, 0.9 * r, 1.1 * Math.PI, 1.55 * Math.PI);
    context.stroke();
  },
  pill(context, r, color, light, dark) {
    context.fillStyle = withStops(
      context.createLinearGradient(-0.42 * r, 0, 0.42 * r, 0),
      shaded(light, color, 0.4, dark),
    );
    // The corner radius is half the width, so both ends are half circles.
    roundRectPath(context, -0.42 * r, -r, 0.84 * r, 2 * r, 0.42 * r);
    context.fill();
    context.fillStyle = 'rgba(255, 255, 255, 0.35)';
    roundRectPath(context, -0.26 * r, -0.8 * r, 0.12 * r, 1.1 * r, 0.06 * r);
    context.fill();
  },
  cube(context, r, color, light, dark) {
    // About half the square root of three, which makes the outline a regular hexagon of radius r
    // whose three faces meet at the origin.
    const o = 0.87 * r;
    const faces: [string, Point[]][] = [
      [
        light,
        [
          [0, -r],
          [o, -r / 2],
          [0, 0],
          [-o, -r / 2],
        ],
      ],
      [
        color,
        [
          [-o, -r / 2],
          [0, 0],
          [0, r],
          [-o, r / 2],
        ],
      ],
      [
        dark,
        [
          [o, -r / 2],
          [0, 0],
          [0, r],
          [o, r / 2],
        ],
      ],
    ];
    for (const [fill, points] of faces) {
      context.fillStyle = fill;
      polygonPath(context, points);
      context.fill();
    }
  },
};

/** At the context's origin. */
export function drawGlossyShape(context: Context, kind: ShapeKind, radius: number, color: string) {
  SHAPES[kind](context, radius, color, mixColor(color, WHITE, 0.55), mixColor(color, BLACK, 0.55));
}
