/*
 * Draws a key of 144 by 144 with a coloured strip along the top, the picture at the left and the
 * name at the bottom. The status is first tried beside the picture; if it doesn't fit there, it is
 * fitted together with the name and goes below. A key with a value has no picture, and its status
 * stands above the value. Later parts are painted over earlier ones.
 */
import type { DeckKeySpec } from '../catalog/keySpec.ts';
import { coloursOf, keyMark, statusColour } from './colours.ts';
import { fitTexts, fitValue, fitWhole } from './fitText.ts';
import { iconSvg } from './icons.ts';
import { type Lettering, widthOf } from './lettering.ts';
import { boxSvg, createPicture, textSvg } from './picture.ts';
import { TALLY_GROUPS, type Theme } from './themes.ts';

const LEFT = 14;
/**
 * The status lines end here, as they are anchored at their right end.
 */
const RIGHT = 132;
const ROOM = 116;
const NUMBER: Lettering = { font: 'impact', size: 52, weight: 400, spacing: 0 };

/** Like the lights of a control room: a strip says what the key is for, and the whole key lights up. */
export function drawTally(spec: DeckKeySpec, theme: Theme, language?: string): string {
  const colours = coloursOf(spec, theme);
  const group = TALLY_GROUPS[spec.group ?? 'stream'] ?? TALLY_GROUPS.stream;
  // The idle tone has no ink of its own, so its picture takes the colour of the group.
  const ink = colours.ink ?? group;
  const picture = createPicture('k', 144, 144);
  const { add } = picture;
  picture.paint(colours.bg);
  const strip = { width: 144, height: 7 };
  add(
    boxSvg(
      colours.flood
        ? { ...strip, color: '#000000', opacity: 0.22 }
        : { ...strip, color: colours.strip ?? group },
    ),
  );

  const { lettering } = theme;
  const say = (text = '') => text.toLocaleUpperCase(language);
  const said = say(spec.status?.text);
  const hasBar = spec.progress !== undefined;
  // 7 becomes "07" and 12 stays; 0 counts as no number.
  const number = spec.num ? `${spec.num}`.padStart(2, '0') : '';
  // Two digits are estimated at about 46 wide, so the picture ends near 66 and leaves the status
  // about 60. An icon or a mark counts as ending at 58, which leaves 68.
  const pictureEnd = number ? LEFT + widthOf(number, NUMBER) + 6 : 58;
  const beside = spec.value
    ? undefined
    : fitWhole(said, lettering.status, [14, 13, 12], RIGHT - pictureEnd - 6, spec.badge ? 2 : 3);
  // A status that found its place beside the picture is withheld here, so it takes no room from
  // the name.
  const { name, status } = fitTexts({
    name: say(spec.label),
    status: beside ? '' : said,
    lettering,
    rooms: [ROOM, ROOM],
    hasValue: Boolean(spec.value),
  });

  // The first that is there wins: value, number, brand, icon.
  if (spec.value) {
    const value = fitValue(say(spec.value), lettering.value, [48, 44, 40, 34, 28, 24], ROOM);
    add(
      textSvg(value.text, {
        x: LEFT,
        y: 80,
        anchor: 'start',
        color: colours.name,
        lettering: value.lettering,
      }),
    );
  } else if (number) add(textSvg(number, { x: 13, y: 68, anchor: 'start', color: ink, lettering: NUMBER }));
  else if (spec.brand) add(keyMark(spec, 'brand', { x: 12, y: 20, size: 44 }, ink, theme));
  else add(iconSvg(spec.icon ?? '', { x: LEFT, y: 22, size: 40, color: ink, stroke: theme.stroke }));

  // A long word has more room below the picture.
  const top = spec.value ? 34 : !beside ? 75 : spec.badge ? 56 : 34;
  const { lines, lettering: small } = beside ?? status;
  const color = statusColour(spec, colours, theme);
  // Lines go down in steps of 17: 34, 51 and 68 without a badge, while with one they start at 56,
  // below its lower edge at 42.
  for (const [index, line] of lines.entries()) {
    add(textSvg(line, { x: RIGHT, y: top + index * 17, anchor: 'end', color, lettering: small }));
  }

  // The last line keeps its place and earlier ones go above it: 106 and 128, or 96 and 118 over a
  // bar.
  for (const [index, line] of name.lines.toReversed().entries()) {
    const y = (hasBar ? 118 : 128) - index * 22;
    add(textSvg(line, { x: LEFT, y, anchor: 'start', color: colours.name, lettering: name.lettering }));
  }
  if (hasBar) {
    // A quarter done gives 36 of the 144.
    const width = Math.round(144 * Math.min(1, Math.max(0, spec.progress!)));
    add(boxSvg({ y: 137, width: 144, height: 7, color: '#000000', opacity: 0.2 }));
    add(boxSvg({ y: 137, width, height: 7, color: colours.flood ? '#0b0b0b' : group }));
  }
  if (spec.badge) add(keyMark(spec, 'badge', { x: 104, y: 16, size: 26 }, ink, theme));
  return picture.svg();
}
