/*
 * Builds SVG fragments for icons and platform marks at a given place, size and colour. iconSvg
 * tries the shapes in DUO before those from the JSON file, while markSvg takes its path from the
 * shared marks. Both return an empty string when they have nothing to draw, so the result can be
 * put into a picture unchecked.
 */
import { markOf } from '#shared/platforms/marks.ts';
import icons from './icons.json' with { type: 'json' };

/** A solid part and a line, for what reads better filled. Everything else is drawn by its lines. */
interface Duo {
  solid?: string;
  line?: string;
}

const STOP =
  'M6.5 4h11A2.5 2.5 0 0 1 20 6.5v11a2.5 2.5 0 0 1-2.5 2.5h-11A2.5 2.5 0 0 1 4 17.5v-11A2.5 2.5 0 0 1 6.5 4z';
const SHIELD =
  'M20 13c0 5-3.5 7.5-7.66 8.95a1 1 0 0 1-.67-.01C7.5 20.5 4 18 4 13V6a1 1 0 0 1 1-1c2 0 4.5-1.2 6.24-2.72a1.17 1.17 0 0 1 1.52 0C14.51 3.81 17 5 19 5a1 1 0 0 1 1 1z';

export const DUO: Readonly<Record<string, Duo>> = {
  Square: { solid: STOP },
  StopSolid: { solid: STOP },
  Shield: { line: SHIELD },
  ShieldCheck: { solid: SHIELD },
};

/**
 * StopSolid is added by hand because `keyof` covers just the names in the JSON file.
 */
export type IconName = keyof typeof icons | 'StopSolid';

interface Placed {
  x: number;
  y: number;
  size: number;
  color: string;
  stroke?: number;
}

const ROUND = 'stroke-linecap="round" stroke-linejoin="round"';

/** Empty for an icon that nobody knows. */
export function iconSvg(name: string, { x, y, size, color, stroke = 2.2 }: Placed): string {
  // Shapes are drawn on a grid of 24. The scale applies to the stroke too: at size 48 a stroke of
  // 2.2 comes out 4.4 wide.
  const place = `transform="translate(${x} ${y}) scale(${size / 24})"`;
  const lines = (shapes: string) =>
    `<g fill="none" stroke="${color}" stroke-width="${stroke}" ${ROUND}>${shapes}</g>`;
  const duo = Object.hasOwn(DUO, name) ? DUO[name]! : null;
  if (duo) {
    // The outline in the same colour makes the solid half a stroke larger on each side and rounds
    // its corners.
    const solid = duo.solid
      ? `<path d="${duo.solid}" fill="${color}" stroke="${color}" stroke-width="${stroke}" stroke-linejoin="round"/>`
      : '';
    return `<g ${place}>${solid}${duo.line ? lines(`<path d="${duo.line}"/>`) : ''}</g>`;
  }
  const shapes = Object.hasOwn(icons, name) ? icons[name as keyof typeof icons] : '';
  return shapes && `<g ${place}>${lines(shapes)}</g>`;
}

/** A platform's mark in one colour, with some air around it: Kick's fills its whole square. */
export function markSvg(platform: string, { x, y, size, color }: Placed): string {
  const mark = markOf(platform);
  if (!mark || !('path' in mark)) return '';
  const padding = platform === 'kick' ? 5 : 2.5;
  // The padding counts within `size`. At 58 a usual mark has 58 / 29 = 2 as its scale and 5 of air
  // on each side; Kick's reaches that scale at 68, with 10 of air.
  const scale = size / (24 + 2 * padding);
  const place = `translate(${x} ${y}) scale(${scale}) translate(${padding} ${padding})`;
  return `<g transform="${place}"><path d="${mark.path}" fill="${color}"/></g>`;
}
