import { escapeXml } from '../../../lib/escapeXml.ts';
import { familyOf, type Lettering } from './lettering.ts';

/** Names of scenes and actions are anybody's words, and one sign that XML doesn't know would cost the whole picture. */
const escapeText = (text: string) => escapeXml(text.toWellFormed().replace(/[\p{Cc}\ufffe\uffff]/gu, ' '));

interface Written {
  x?: number;
  y: number;
  anchor?: 'start' | 'middle' | 'end';
  color: string;
  lettering: Lettering;
}

/** `y` is where the letters stand. */
export function textSvg(text: string, { x = 72, y, anchor = 'middle', color, lettering }: Written): string {
  const { size, weight, spacing } = lettering;
  const apart = spacing ? ` letter-spacing="${(spacing * size).toFixed(2)}"` : '';
  return `<text x="${x}" y="${y}" text-anchor="${anchor}" font-family="${familyOf(lettering)}" font-size="${size}" font-weight="${weight}" fill="${color}"${apart}>${escapeText(text)}</text>`;
}

interface Box {
  x?: number;
  y?: number;
  width: number;
  height: number;
  radius?: number;
  color: string;
  opacity?: number;
}
export const boxSvg = ({ x = 0, y = 0, width, height, radius = 0, color, opacity = 1 }: Box) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}"${radius ? ` rx="${radius}"` : ''} fill="${color}"${opacity < 1 ? ` fill-opacity="${opacity}"` : ''}/>`;

let drawn = 0;

/** One picture, put together from the back to the front. Stream Deck's program skips filters and style sheets. */
export function createPicture(letter: 'k' | 's', width: number, height: number) {
  // A page that shows many pictures would otherwise let them borrow each other's colours.
  const id = `${letter}${++drawn}`;
  const gradients: string[] = [];
  const parts: string[] = [];

  return {
    id,
    add: (...more: string[]) => void parts.push(...more),
    addGradient: (gradient: string) => void gradients.push(gradient),

    paint(colours: string | readonly string[]) {
      if (typeof colours === 'string') {
        parts.push(boxSvg({ width, height, color: colours }));
        return;
      }
      const stops = colours.map(
        (color, index) =>
          `<stop offset="${+(index / (colours.length - 1)).toFixed(2)}" stop-color="${color}"/>`,
      );
      const way = colours.length > 2 ? 'x1="0" y1="0" x2="1" y2="1"' : 'x1="0.2" y1="0" x2="0.8" y2="1"';
      gradients.push(`<linearGradient id="${id}" ${way}>${stops.join('')}</linearGradient>`);
      parts.push(boxSvg({ width, height, color: `url(#${id})` }));
    },

    svg() {
      const defs = gradients.length > 0 ? `<defs>${gradients.join('')}</defs>` : '';
      return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${defs}${parts.join('')}</svg>`;
    },
  };
}
export type Picture = ReturnType<typeof createPicture>;
