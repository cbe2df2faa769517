import type { KeyGroup, Tone } from '../catalog/keySpec.ts';
import type { Lettering } from './lettering.ts';

/** A key in one tone. */
export interface Colours {
  /** More than one make a gradient, the first at the top left. */
  bg: string | string[];
  /** Of the picture. Without one, the colour of the key's group. */
  ink?: string;
  name: string;
  /** Of the status line. */
  sub: string;
  /** The whole key is the colour, and what stands on it is dark or white. */
  flood?: true;
  /** Of the glow and the frame. */
  light?: string;
  strip?: string;
}

export interface Theme {
  name: string;
  lettering: Record<'name' | 'status' | 'value', Lettering>;
  capitals: boolean;
  stroke: number;
  tones: Record<Tone, Colours>;
  /** A status line's own tone, on keys that aren't flooded. */
  status: Partial<Record<Tone, string>>;
  /** A platform that is switched off. */
  markOff: string;
  /** The plain bar of a dial, and the one that stands out. */
  bars: { plain: string; accent: string };
}

const line = (font: Lettering['font'], size: number, weight: number, spacing = 0): Lettering => ({
  font,
  size,
  weight,
  spacing,
});

const prism: Theme = {
  name: 'Prism',
  lettering: { name: line('sans', 22, 700), status: line('sans', 18, 600), value: line('sans', 42, 800) },
  capitals: false,
  stroke: 2.2,
  tones: {
    idle: { bg: ['#272051', '#191433'], ink: '#ffffff', name: '#ffffff', sub: '#c3bbf0' },
    on: { bg: ['#3ae6a8', '#0f9e76'], ink: '#ffffff', name: '#ffffff', sub: '#ffffffd9', flood: true },
    accent: {
      bg: ['#8f7dff', '#c084fc', '#f58bc6'],
      ink: '#ffffff',
      name: '#ffffff',
      sub: '#ffffffd9',
      flood: true,
    },
    danger: { bg: ['#ff7a96', '#e3305b'], ink: '#ffffff', name: '#ffffff', sub: '#ffffffd9', flood: true },
    warn: { bg: ['#ffd877', '#f5a20b'], ink: '#2a1a00', name: '#2a1a00', sub: '#2a1a00c0', flood: true },
    dim: { bg: '#14111f', ink: '#3e3960', name: '#5c577f', sub: '#6f6996' },
  },
  status: { on: '#5ff0bb', accent: '#c9b8ff', danger: '#ff9fb3', warn: '#ffd877', dim: '#6f6996' },
  markOff: '#5c577f',
  bars: { plain: '#ffffff', accent: '#b48cff' },
};

const NIGHT = '#09090d';
/** Light on black, or black on light. */
const neonOn = (light: string): Colours => ({ light, bg: NIGHT, ink: light, name: '#f4f2ff', sub: light });
const neonFlood = (light: string): Colours => ({
  light,
  bg: light,
  ink: NIGHT,
  name: NIGHT,
  sub: `${NIGHT}b8`,
  flood: true,
});

const neon: Theme = {
  name: 'Neon Arcade',
  lettering: {
    name: line('din', 20, 700, 0.06),
    status: line('mono', 15, 700),
    value: line('mono', 36, 700),
  },
  capitals: true,
  stroke: 2.4,
  tones: {
    idle: neonOn('#a594ff'),
    on: neonOn('#3dffa0'),
    accent: neonFlood('#a98bff'),
    danger: neonFlood('#ff3d6e'),
    warn: neonOn('#ffc53d'),
    dim: { light: '#34343f', bg: NIGHT, ink: '#34343f', name: '#5a5a6c', sub: '#6e6e82' },
  },
  status: { on: '#3dffa0', accent: '#a98bff', danger: '#ff3d6e', warn: '#ffc53d', dim: '#6e6e82' },
  markOff: '#5a5a6c',
  bars: { plain: '#a594ff', accent: '#a98bff' },
};
/** What waits for the streamer floods once it is lit. */
export const NEON_LIT_WARN = neonFlood('#ffc53d');

const INK = '#0b0b0b';
const tallyFlood = (bg: string, ink = INK, sub = `${INK}b8`): Colours => ({
  bg,
  ink,
  name: ink,
  sub,
  flood: true,
});

const tally: Theme = {
  name: 'Tally',
  lettering: {
    name: line('din', 21, 800, 0.01),
    status: line('mono', 14, 700, 0.04),
    value: line('impact', 48, 400),
  },
  capitals: true,
  stroke: 2.4,
  tones: {
    idle: { bg: '#262626', name: '#f5f5f0', sub: '#a3a3a3' },
    on: tallyFlood('#30d158'),
    accent: tallyFlood('#7c5cff', '#ffffff', '#ffffffcc'),
    danger: tallyFlood('#ff375f'),
    warn: tallyFlood('#ffd60a'),
    dim: { bg: '#1a1a1a', ink: '#444444', name: '#6b6b6b', sub: '#6b6b6b', strip: '#2c2c2c' },
  },
  status: { on: '#30d158', accent: '#a78bfa', danger: '#ff375f', warn: '#ffd60a', dim: '#6b6b6b' },
  markOff: '#6b6b6b',
  bars: { plain: '#f5f5f0', accent: '#7c5cff' },
};

/** By what a key is for. */
export const TALLY_GROUPS: Readonly<Record<KeyGroup, string>> = {
  stream: '#ff3b30',
  platforms: '#ff3b30',
  obs: '#ffcc00',
  chat: '#33c4ff',
  highlights: '#ff9f0a',
  tts: '#a3e635',
  music: '#a3e635',
  fun: '#bf5af2',
  actions: '#bf5af2',
  page: '#8e8e93',
};

export const THEMES = { prism, neon, tally };
export type ThemeId = keyof typeof THEMES;
export const DEFAULT_THEME: ThemeId = 'prism';
export const THEME_LIST = Object.entries(THEMES).map(([id, { name }]) => ({ id: id as ThemeId, name }));

export const themeIdOf = (id: unknown): ThemeId =>
  THEME_LIST.find(theme => theme.id === id)?.id ?? DEFAULT_THEME;
