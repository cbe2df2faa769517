import type { DeckKeySpec } from '../catalog/keySpec.ts';
import { drawStacked } from './stacked.ts';
import { type DeckStripSpec, drawStrip } from './strip.ts';
import { drawTally } from './tally.ts';
import { THEMES, type ThemeId } from './themes.ts';

export type { DeckStripSpec } from './strip.ts';
export { THEME_LIST, type ThemeId, themeIdOf } from './themes.ts';

/** A key of 144 by 144, which Stream Deck scales to its own keys. The language decides how its capitals are written. */
export const renderKey = (spec: DeckKeySpec, theme: ThemeId, language?: string): string =>
  theme === 'tally' ? drawTally(spec, THEMES.tally, language) : drawStacked(spec, THEMES[theme], language);

/** 200 by 100. */
export const renderStrip = (spec: DeckStripSpec, theme: ThemeId, language?: string): string =>
  drawStrip(spec, THEMES[theme], language);

export const toDataUrl = (svg: string) => `data:image/svg+xml;charset=utf8,${encodeURIComponent(svg)}`;
