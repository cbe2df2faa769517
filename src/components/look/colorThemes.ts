import { msg } from '#shared/msg.ts';

/** What a theme colours: the ground, one colour for emphasis, and the words. */
type ThemeRole = 'plate' | 'accent' | 'text';

/** Which setting of an overlay holds each of them. */
export type ThemeKeys = Partial<Record<ThemeRole, string>>;

type PillColorPreset = Record<ThemeRole | 'name' | 'label', string>;

const preset = (name: string, plate: string, accent: string, text: string): PillColorPreset => ({
  name,
  label: name,
  plate,
  accent,
  text,
});

export const PILL_COLOR_PRESETS: readonly PillColorPreset[] = [
  preset(msg('Classic'), '#0b0b10', '#8b5cf6', '#ffffff'),
  preset(msg('Midnight'), '#14122b', '#a78bfa', '#ffffff'),
  preset(msg('Ocean'), '#06182b', '#38bdf8', '#f0f9ff'),
  preset(msg('Emerald'), '#041e1c', '#34d399', '#ecfdf5'),
  preset(msg('Sunset'), '#1a0933', '#fbbf24', '#fff7ed'),
  preset(msg('Rose'), '#1f0a14', '#fb7185', '#fff1f2'),
  preset(msg('Cyber'), '#0a0118', '#00ff88', '#e9fff4'),
  preset(msg('Mono'), '#111111', '#e5e7eb', '#ffffff'),
];

type Look = Readonly<Record<string, unknown>>;
const colorOf = (look: Look, key: string) => String(look[key] ?? '').trim();
const rolesOf = (keys: ThemeKeys) => Object.entries(keys) as [ThemeRole, string][];

/** The settings that put a theme on an overlay. How much a colour lets through stays as it is. */
export function applyPillPreset(theme: PillColorPreset, keys: ThemeKeys, look: Look) {
  const alphaOf = (key: string) => /^#[\da-f]{6}([\da-f]{2})$/i.exec(colorOf(look, key))?.[1] ?? '';
  return Object.fromEntries(rolesOf(keys).map(([role, key]) => [key, theme[role] + alphaOf(key)]));
}

/** The name of the theme that an overlay wears, or null. */
export function matchPillPreset(look: Look, keys: ThemeKeys): string | null {
  const wears = (theme: PillColorPreset) =>
    rolesOf(keys).every(([role, key]) => colorOf(look, key).slice(0, 7).toLowerCase() === theme[role]);
  return PILL_COLOR_PRESETS.find(wears)?.name ?? null;
}
