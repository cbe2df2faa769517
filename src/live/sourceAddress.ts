import type { Settings } from '#shared/settings/index.ts';
import { clamp, isList, isObject, type Members } from '#shared/settings/rules.ts';

// What the address of an overlay says, and how it changes what the overlay draws.

/** The value of a parameter; undefined when it is missing or blank. */
export const queryValue = (query: URLSearchParams, name: string) => query.get(name)?.trim() || undefined;

/** The platforms of `only`; null when it names none. */
export function onlyPlatforms(query: URLSearchParams): ReadonlySet<string> | null {
  const ids = (query.get('only') ?? '').split(',').map(id => id.trim().toLowerCase());
  const named = ids.filter(Boolean);
  return named.length > 0 ? new Set(named) : null;
}

/** Quick changes that a streamer types into the address of a source. What can't be read changes nothing. */
export function urlOverrides(query: URLSearchParams): Partial<Settings> {
  const number = (name: string, min: number, max: number, read = Number.parseInt) => {
    const value = read(query.get(name) ?? '', 10);
    return Number.isNaN(value) ? undefined : clamp(value, min, max);
  };
  const noIcon = ['none', 'off', '0'].includes(query.get('icon')?.toLowerCase() ?? '');
  const iconSize = noIcon ? undefined : number('icon', 12, 96);
  return {
    maxMessages: number('max', 1, 30),
    fontSize: number('font', 8, 48),
    showLeftIcon: noIcon ? false : iconSize === undefined ? undefined : true,
    iconSize,
    overlayScale: number('scale', 0.25, 4, Number.parseFloat),
  };
}

/** A look with other values laid over it. Null and missing ones leave it as it is. */
export function applyOverrides<Look extends object>(look: Look, overrides: unknown): Look {
  if (!isObject(overrides)) return look;
  const given = Object.entries(overrides).filter(([, value]) => value !== null && value !== undefined);
  return given.length > 0 ? { ...look, ...Object.fromEntries(given) } : look;
}

function profileOf(profiles: unknown, id: string | null | undefined): Members | undefined {
  if (!id || !isList(profiles)) return undefined;
  return profiles.filter(isObject).find(profile => profile.id === id);
}

export const chatProfileOverrides = ({ chatProfiles }: Settings, id: string | null | undefined) =>
  profileOf(chatProfiles, id)?.overrides;

type Section = 'nowPlaying' | 'carrouselOverlay' | 'tiktokLikesOverlay';
const PROFILES = {
  nowPlaying: 'musicProfiles',
  carrouselOverlay: 'carrouselProfiles',
  tiktokLikesOverlay: 'likesProfiles',
} as const;

/** A section as the named profile has it; the global one when there is no such profile. */
export function profileSection<Key extends Section>(settings: Settings, key: Key, id: string | undefined) {
  const own = profileOf(settings[PROFILES[key]], id)?.[key];
  return (own || settings[key]) as Settings[Key];
}
