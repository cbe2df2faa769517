/*
 * Picks a key's colours from its theme, with the tone as the main guide. coloursOf gives the set
 * for the key, statusColour the status line's colour, and keyMark draws the platform's mark to
 * match.
 */
import type { DeckKeySpec } from '../catalog/keySpec.ts';
import { markSvg } from './icons.ts';
import { type Colours, NEON_LIT_WARN, THEMES, type Theme } from './themes.ts';

export function coloursOf({ tone = 'idle', lit }: DeckKeySpec, theme: Theme): Colours {
  if (theme === THEMES.neon && tone === 'warn' && lit) return NEON_LIT_WARN;
  return theme.tones[tone] ?? theme.tones.idle;
}

export function statusColour({ status, tone = 'idle' }: DeckKeySpec, colours: Colours, theme: Theme): string {
  if (colours.flood) return colours.sub;
  const own = status?.tone;
  // A status that is idle or has no tone takes the key's: idle on a danger key gets the danger
  // colour.
  return theme.status[own && own !== 'idle' ? own : tone] ?? colours.sub;
}

/** The key's platform as its picture, or small in the corner. */
export function keyMark(
  spec: DeckKeySpec,
  part: 'brand' | 'badge',
  place: { x: number; y: number; size: number },
  ink: string,
  theme: Theme,
): string {
  const isDrawnInInk = spec.tone === 'dim' || coloursOf(spec, theme).flood;
  const isOff = part === 'brand' && spec.brandOff && spec.tone !== 'dim';
  const color = isOff ? theme.markOff : isDrawnInInk ? ink : '#ffffff';
  return markSvg(spec[part] ?? '', { ...place, color });
}
