import { between } from './numbers.ts';

export const WHITE = '#ffffff';
export const BLACK = '#000000';

const channels = (color: string) => [1, 3, 5].map(at => Number.parseInt(color.slice(at, at + 2), 16));

/** A "#rrggbb" colour, partly seen through. */
export const fadeColor = (color: string, opacity: number) =>
  `rgba(${channels(color).join(', ')}, ${Number(opacity.toFixed(4))})`;

/** A "#rrggbb" colour on its way from one to another. */
export function mixColor(a: string, b: string, amount: number): string {
  const other = channels(b);
  const mixed = channels(a).map((value, at) => Math.round(between(value, other[at]!, amount)));
  return `#${mixed.map(value => value.toString(16).padStart(2, '0')).join('')}`;
}
