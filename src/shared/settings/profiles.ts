/** Named looks of the overlays. A profile holds a copy of what it changes. */

import type { CarrouselOverlay } from './carrousel.ts';
import type { NowPlaying } from './nowPlaying.ts';
import { asText, isObject, list, type Members, plainId, record } from './rules.ts';
import type { TiktokLikesOverlay } from './tiktokOverlays.ts';

/** In each list. */
export const MOST_PROFILES = 32;

/** A copy of its own, so that a profile shares nothing with the request that carried it. */
const copyOf = (value: unknown): Members => (isObject(value) ? structuredClone(value) : {});

const chatProfile = record({ id: plainId, name: asText(200), overrides: copyOf }, ({ id }) => id !== '');

/** `overrides` may hold any part of the settings. */
export const sanitizeChatProfiles = list(MOST_PROFILES, value => {
  const profile = chatProfile(value);
  return profile && { ...profile, name: profile.name || profile.id };
});

/** Profiles that hold a whole copy of one section, under the section's own name. */
const sanitizeNamedConfigProfiles = <Key extends string, Config>(key: Key) =>
  list(MOST_PROFILES, value => {
    const id = isObject(value) ? plainId(value.id) : '';
    if (!isObject(value) || !id) return undefined;
    return { id, label: asText(200, id)(value.label || value.name), [key]: copyOf(value[key]) } as {
      id: string;
      label: string;
    } & Record<Key, Config>;
  });

export const sanitizeMusicProfiles = sanitizeNamedConfigProfiles<'nowPlaying', NowPlaying>('nowPlaying');
export const sanitizeCarrouselProfiles = sanitizeNamedConfigProfiles<'carrouselOverlay', CarrouselOverlay>(
  'carrouselOverlay',
);
export const sanitizeLikesProfiles = sanitizeNamedConfigProfiles<'tiktokLikesOverlay', TiktokLikesOverlay>(
  'tiktokLikesOverlay',
);
