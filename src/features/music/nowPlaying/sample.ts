/*
 * Builds made-up playing state, one current track and a queue of three, in the same shape as the
 * real state, so the same views can draw it. A helper fills in the fields that the tracks share,
 * and the pictures are SVG gradients held in data URLs, so they need no network. The current track
 * and the first in the queue carry a requester and a platform, while the last two don't, so rows
 * with and without a requester can be seen.
 */
import type { NowPlayingState, Track } from '#shared/contract/music.ts';
import { verbatim } from '#shared/msg.ts';

/** A record between two colours. */
export const albumArtPlaceholder = (from: string, to: string) =>
  `data:image/svg+xml;utf8,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><defs><linearGradient id="g" x2="1" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient></defs><path fill="url(#g)" d="M0 0h64v64H0z"/><circle cx="32" cy="32" r="15" fill="none" stroke="#fff" stroke-opacity=".55" stroke-width="3"/><circle cx="32" cy="32" r="4" fill="#fff" fill-opacity=".7"/></svg>`,
  )}`;

/**
 * Takes the length in seconds and keeps milliseconds: 210 becomes 210000, so the current sample at
 * 52000 stands at about 25 percent. The one artist name fills both artist and artists.
 */
const track = (id: string, name: string, artist: string, seconds: number, albumArt: string): Track => ({
  id,
  name,
  artist,
  albumArt,
  uri: '',
  artists: [artist],
  durationMs: seconds * 1000,
  explicit: false,
});

/** What the preview shows while nothing plays. */
export const SAMPLE: NowPlayingState = {
  current: {
    ...track(
      'preview-cur',
      verbatim('Echoes of the Cosmos'),
      verbatim('Nova Harbor'),
      210,
      albumArtPlaceholder('#7c6cff', '#ff6fae'),
    ),
    isPlaying: true,
    progressMs: 52_000,
    requester: verbatim('Robin'),
    platform: 'twitch',
  },
  queue: [
    {
      ...track(
        'preview-q1',
        verbatim('Midnight Run'),
        verbatim('Cardboard Moon'),
        195,
        albumArtPlaceholder('#1fd1c1', '#2b59ff'),
      ),
      requester: verbatim('Mika'),
      platform: 'tiktok',
    },
    track(
      'preview-q2',
      verbatim('Velvet Hours'),
      verbatim('Ines Morrow'),
      210,
      albumArtPlaceholder('#ffb547', '#e8455a'),
    ),
    track(
      'preview-q3',
      verbatim('Hollow Field'),
      verbatim('Low Tide'),
      180,
      albumArtPlaceholder('#5ad17a', '#1b6b5a'),
    ),
  ],
};
