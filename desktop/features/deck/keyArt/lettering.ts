/**
 * Stream Deck's own program draws the pictures: it knows only the fonts of the computer and can't measure a text, so
 * widths are estimated from a table.
 */
const FONTS = {
  sans: {
    family: 'Segoe UI Variable Display, Segoe UI, SF Pro Display, Helvetica Neue, Arial, sans-serif',
    factor: 1,
  },
  din: { family: 'Bahnschrift, DIN Alternate, DIN Condensed, Arial Narrow, Arial, sans-serif', factor: 0.9 },
  mono: { family: 'Consolas, Menlo, SF Mono, Courier New, monospace', factor: 0 },
  impact: { family: 'Impact, Haettenschweiler, DIN Condensed, Arial Narrow, sans-serif', factor: 0.78 },
};

/** How a line is written. `spacing` between letters is in em. */
export interface Lettering {
  font: keyof typeof FONTS;
  size: number;
  weight: number;
  spacing: number;
}

export const familyOf = ({ font }: Lettering) => FONTS[font].family;

/** In em, of bold letters. */
const WIDTHS: readonly [RegExp, number][] = [
  [/ /, 0.27],
  [/[iljI.,:;'|!()[\]]/, 0.3],
  [/[ftr]/, 0.4],
  [/[mwMW]/, 0.88],
  [/[A-Z]/, 0.66],
  [/[0-9]/, 0.57],
  [/[ЖМФШЩЪЫЮ]/, 0.93],
  [/[А-Я]/, 0.69],
  [/[жфшщыю]/, 0.82],
  [/[а-я]/, 0.58],
];
const USUAL_WIDTH = 0.56;
/** From here on, scripts whose letters fill a square. */
const FIRST_WIDE = 0x2e80;

const measured = new Map<string, number>();
function letterWidth(letter: string) {
  let width = measured.get(letter);
  if (width === undefined) {
    // An accent takes no room.
    const [plain = ''] = letter.normalize('NFD');
    width = WIDTHS.find(([letters]) => letters.test(plain))?.[1] ?? USUAL_WIDTH;
    measured.set(letter, width);
  }
  return width;
}

export function widthOf(text: string, { font, size, spacing }: Lettering): number {
  const { factor } = FONTS[font];
  let em = 0;
  for (const letter of text) {
    const isWide = letter.codePointAt(0)! >= FIRST_WIDE;
    if (font === 'mono') em += isWide ? 1 : 0.55;
    else em += (isWide ? 1 : letterWidth(letter)) * factor;
    em += spacing;
  }
  return em * size;
}
