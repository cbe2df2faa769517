/*
 * Draws a key of 144 by 144 as SVG text, from the background up to the badge, each part painted
 * over those before it. The texts are fitted before anything is placed, because the rows they take
 * decide between a roomy and a tight arrangement. Positions then follow from that choice: the name
 * runs down from `firstLine`, the status runs up from `lowest`, and a progress bar hangs below the
 * name.
 */
import type { DeckKeySpec } from '../catalog/keySpec.ts';
import { coloursOf, keyMark, statusColour } from './colours.ts';
import { fitTexts, fitValue } from './fitText.ts';
import { iconSvg } from './icons.ts';
import { boxSvg, createPicture, type Picture, textSvg } from './picture.ts';
import { type Colours, THEMES, type Theme } from './themes.ts';

const ROOM = 124;
const BAR = 64;

function neonFrame({ id, add, addGradient }: Picture, { light, flood }: Colours, isDim: boolean) {
  if (!flood && !isDim) {
    // The "g" keeps this id apart from the bare one, which paint() gives to its own gradient in
    // the same picture.
    addGradient(
      `<radialGradient id="${id}g" cx="0.5" cy="0.36" r="0.62"><stop offset="0" stop-color="${light}" stop-opacity="0.26"/><stop offset="1" stop-color="${light}" stop-opacity="0"/></radialGradient>`,
    );
    add(boxSvg({ width: 144, height: 144, color: `url(#${id}g)` }));
  }
  if (!flood) {
    add(
      `<rect x="2" y="2" width="140" height="140" rx="16" fill="none" stroke="${light}" stroke-opacity="0.38" stroke-width="2"/>`,
    );
  }
  // A flooded neon key has `light` as its background, so corners in that colour would vanish.
  const corner = (path: string) =>
    `<path d="${path}" fill="none" stroke="${flood ? '#09090d' : light}" stroke-width="3.5" stroke-linecap="round"/>`;
  add(corner('M9 22V14a5 5 0 0 1 5-5h8'), corner('M135 122v8a5 5 0 0 1-5 5h-8'));
}

/** Like glass that catches light. */
const glassEdge = ({ flood }: Colours) =>
  boxSvg({ width: 144, height: 2, color: '#ffffff', opacity: flood ? 0.3 : 0.11 });

/** The picture above, the name and what is going on below. */
export function drawStacked(spec: DeckKeySpec, theme: Theme, language?: string): string {
  const isNeon = theme === THEMES.neon;
  const isDim = spec.tone === 'dim';
  const colours = coloursOf(spec, theme);
  const { ink = '', name: nameColour } = colours;
  const picture = createPicture('k', 144, 144);
  const { add } = picture;
  picture.paint(colours.bg);
  if (isNeon) neonFrame(picture, colours, isDim);
  else if (!isDim) add(glassEdge(colours));

  // Capitals are made before fitting, since they are wider than small letters.
  const say = (text: string) => (theme.capitals ? text.toLocaleUpperCase(language) : text);
  const { lettering } = theme;
  // Progress 0 still counts as a bar, and a bar takes the place of the status text.
  const hasBar = spec.progress !== undefined;
  const said = hasBar ? '' : say(spec.status?.text ?? '');
  const { name, status } = fitTexts({
    name: say(spec.label),
    status: said,
    lettering,
    rooms: [ROOM, isNeon ? 110 : ROOM],
    hasValue: Boolean(spec.value),
  });
  // Two name lines and one status line make 3 rows, which is full; one name line and a bar make 2,
  // which isn't.
  const rows = name.lines.length + status.lines.length + Number(hasBar);
  const isFull = rows > 2;
  let firstLine = isFull ? 82 : name.lines.length > 1 ? 96 : 100;
  let lowest = (isFull ? 128 : 125) - (isNeon ? 3 : 0);

  if (spec.value) {
    const y = isFull ? 48 : rows > 1 ? 60 : 70;
    firstLine = y + 34;
    // With one line each for name and status, y is 60, the name stands at 94 and the status at
    // 120.
    if (!isFull) lowest = y + 60;
    const { size } = lettering.value;
    const value = fitValue(
      say(spec.value),
      lettering.value,
      [size, size - 4, size - 8, size - 12, size - 18],
      ROOM,
    );
    add(textSvg(value.text, { y, color: ink, lettering: value.lettering }));
  } else {
    const [size, top] = isFull ? [40, 12] : [52, 16];
    const place = { x: 72 - size / 2, y: top, size };
    add(
      spec.brand
        ? keyMark(spec, 'brand', place, ink, theme)
        : iconSvg(spec.icon ?? '', { ...place, color: ink, stroke: theme.stroke }),
    );
  }

  let lastLine = firstLine;
  for (const [index, line] of name.lines.entries()) {
    lastLine = firstLine + index * (isFull ? 22 : 23);
    add(textSvg(line, { y: lastLine, color: nameColour, lettering: name.lettering }));
  }
  const color = statusColour(spec, colours, theme);
  // Counted from the bottom: with `lowest` at 128, two lines stand at 108 and 128 in reading
  // order.
  for (const [index, line] of status.lines.toReversed().entries()) {
    add(textSvg(line, { y: lowest - index * 20, color, lettering: status.lettering }));
  }

  if (hasBar) {
    const progress = Math.min(1, Math.max(0, spec.progress!));
    const bar = {
      x: 40,
      y: lastLine + 12,
      height: 6,
      radius: 3,
      color: colours.flood ? ink : (colours.light ?? ink),
    };
    add(boxSvg({ ...bar, width: BAR, opacity: 0.25 }));
    // Never narrower than 6, twice the radius, so the ends stay round: 0.05 would give 3, while
    // 0.5 gives 32.
    if (progress > 0) add(boxSvg({ ...bar, width: Math.max(6, Math.round(BAR * progress)) }));
  }
  if (spec.badge) add(keyMark(spec, 'badge', { x: 108, y: 10, size: 26 }, ink, theme));
  return picture.svg();
}
