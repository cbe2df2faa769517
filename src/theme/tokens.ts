// Raw colours, for what can't read a custom property: pickers, canvases, a hex colour joined with an alpha.
// Everything else takes its look from styles/tokens.css.

/** Lighter than the property `--accent`, which has to carry white text. */
export const ACCENT = '#7c6cff';

export const SURFACES = {
  ground: '#0b0c1a',
  raised: '#25274a',
  accentBright: '#a99cff',
} as const;

export const STATUS_COLORS = {
  success: '#34d399',
  successDim: '#10b981',
  warning: '#fbbf24',
  warningDim: '#f59e0b',
  danger: '#fb7185',
  dangerStrong: '#ef4444',
  info: '#60a5fa',
  muted: '#94a3b8',
  mutedDim: '#64748b',
  warningLight: '#fde68a',
} as const;

/** Each brand's own colour: no theme changes them. */
export const PLATFORM_COLORS = {
  twitch: '#9147ff',
  youtube: '#ff0033',
  tiktok: '#fe2c55',
  kick: '#53fc18',
  instagram: '#e1306c',
  facebook: '#0866FF',
  rumble: '#85C742',
  kofi: '#13c3ff',
  spotify: '#1db954',
} as const;

/** Series 1 to 7 of a chart. */
export const CHART_COLORS = [
  '#7c6cff',
  '#22d3ee',
  '#38bdf8',
  '#34d399',
  '#fbbf24',
  '#f472b6',
  '#60a5fa',
] as const;

/** Names that overlays and editors store. `violet` and `purple` are blues, and stored looks rely on it. */
export const HUES = {
  violet: '#38bdf8',
  purple: '#0ea5e9',
  blue: '#60a5fa',
  cyan: '#22d3ee',
  teal: '#25f4ee',
  pink: '#f472b6',
  rose: '#ff859d',
  coral: '#fb7185',
  amber: '#fbbf24',
  gold: '#ffd166',
  green: '#34d399',
  lime: '#4ade80',
  emerald: '#22c55e',
  orange: '#fb923c',
  red: '#f87171',
  slate: '#94a3b8',
} as const;

/** From the brightest to the dimmest; t5 is too faint to carry text. */
export const TEXT_TONES = {
  white: '#ffffff',
  black: '#000000',
  t1: '#f4f3ff',
  t2: '#d9d9ef',
  t3: '#b9bbd8',
  t4: '#9799bf',
  t5: '#676992',
} as const;

/** A six-digit colour with its alpha appended as two digits. */
export function withAlpha(color: string, alpha: number) {
  const share = Math.min(1, Math.max(0, alpha));
  return (
    color +
    Math.round(share * 255)
      .toString(16)
      .padStart(2, '0')
  );
}
