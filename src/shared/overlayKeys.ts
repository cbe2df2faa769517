import { chatLook } from './settings/chatOverlay.ts';

/** How far the editor is zoomed in is nobody else's business. */
const { previewZoomPref: _zoom, ...look } = chatLook;

/** The settings that shape what viewers see: shared with the Sendaro account, and the ones that hold pictures. */
export const OVERLAY_KEYS = [
  // The chat overlay's own.
  ...(Object.keys(look) as (keyof typeof look)[]),
  ...(['customSwatches', 'chatSounds', 'tts', 'productionMode', 'ttsPill', 'logos', 'platforms'] as const),
  ...(['events', 'keywords', 'censor', 'translation', 'music', 'nowPlaying'] as const),
  // The other overlays' sections.
  'alertBoxOverlay',
  'polls',
  'wheel',
  'labels',
  'emoteWall',
  'nativeTts',
  'eventList',
  'tiktokLikesOverlay',
  'tiktokJoinsOverlay',
  'carrouselOverlay',
  'actions',
  'goals',
  'timers',
] as const;

/** A profile holds a copy of every setting, hosts and passwords included, so it never leaves the PC. */
export const PROFILE_KEYS = ['chatProfiles', 'musicProfiles', 'carrouselProfiles', 'likesProfiles'] as const;
