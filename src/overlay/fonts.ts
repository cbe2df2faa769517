import '@fontsource-variable/baloo-2';
import '@fontsource-variable/dm-sans';
import '@fontsource-variable/fredoka';
import '@fontsource-variable/geist';
import '@fontsource-variable/geist-mono';
import '@fontsource-variable/inter';
import '@fontsource-variable/lexend';
import '@fontsource-variable/nunito';
import '@fontsource-variable/outfit';
import '@fontsource-variable/quicksand';
import '@fontsource/barlow/500.css';
import '@fontsource/barlow/600.css';
import '@fontsource/barlow/700.css';
import '@fontsource/barlow-condensed/700.css';
import '@fontsource/barlow-condensed/800.css';
import '@fontsource/space-mono/400.css';
import '@fontsource/space-mono/700.css';
import './fonts.css';

/** What streamers choose from for the overlays that they shape themselves. */
export const OVERLAY_FONTS = ['Nunito', 'Outfit', 'DM Sans', 'Baloo 2', 'Space Mono'];

/**
 * The value of `font-family` for a chosen font. Letters that it lacks come from the next ones: Nunito has Cyrillic,
 * and `--others` orders the East Asian fonts by the row's language.
 */
export const fontStack = (family: string) =>
  `"${family || 'Nunito'} Variable", "${family}", "Nunito Variable", var(--others), system-ui, sans-serif`;
