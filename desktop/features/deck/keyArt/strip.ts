/*
 * Draws a dial's panel of 200 by 100 as SVG text: icon and label on top, the value below them, a
 * level bar at the bottom. Value and bar are left out when they aren't given, and the rest keeps
 * its place.
 */
import type { Tone } from '../catalog/keySpec.ts';
import { fitValue } from './fitText.ts';
import { type IconName, iconSvg } from './icons.ts';
import { boxSvg, createPicture, textSvg } from './picture.ts';
import type { Theme } from './themes.ts';

/** What the touch strip of the Stream Deck + shows above one dial. */
export interface DeckStripSpec {
  icon: IconName;
  label: string;
  value?: string;
  /** 0 to 1; without it there is no bar. */
  percent?: number;
  tone?: Tone;
  /**
   * Changes nothing but the colour of the bar, so it doesn't show without `percent`.
   */
  muted?: boolean;
  /** The bar stands out. */
  accent?: boolean;
}

/**
 * Leaves 14 free on both sides of the 200, and is the room for the value too.
 */
const BAR = 172;

export function drawStrip(
  { icon, label, value = '', percent, tone, muted, accent }: DeckStripSpec,
  theme: Theme,
  language?: string,
) {
  const { lettering, bars, capitals } = theme;
  const colours = theme.tones[tone ?? 'idle'] ?? theme.tones.idle;
  const say = (text: string) => (capitals ? text.toLocaleUpperCase(language) : text);
  const picture = createPicture('s', 200, 100);
  const { add } = picture;
  picture.paint(colours.bg);
  add(iconSvg(icon, { x: 14, y: 12, size: 22, color: colours.ink ?? bars.plain, stroke: theme.stroke }));

  const small = { ...lettering.name, size: 17, weight: 600 };
  const written = { anchor: 'start', color: colours.name } as const;
  // Starting at 44, a room of 142 ends at 186, where the bar ends as well.
  const title = fitValue(say(label), small, [17, 15, 13], 142);
  add(textSvg(title.text, { ...written, x: 44, y: 29, lettering: title.lettering }));
  if (value) {
    const big = fitValue(say(value), lettering.value, [30, 28, 26, 24, 20, 16], BAR);
    add(textSvg(big.text, { ...written, x: 14, y: 64, lettering: big.lettering }));
  }
  if (percent !== undefined) {
    // NaN becomes 0, which leaves the empty track.
    const part = Math.min(1, Math.max(0, Number(percent) || 0));
    const bar = { x: 14, y: 78, height: 8, radius: 4 };
    // Muted wins over accent.
    const color = muted ? theme.status.danger! : accent ? bars.accent : bars.plain;
    add(boxSvg({ ...bar, width: BAR, color: '#ffffff', opacity: 0.1 }));
    if (part > 0) add(boxSvg({ ...bar, width: Math.max(8, Math.round(BAR * part)), color }));
  }
  return picture.svg();
}
