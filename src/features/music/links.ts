import { msg } from '#shared/msg.ts';

/** What switches song requests when it is opened. */
export const SONG_REQUEST_LINKS: readonly (readonly [label: string, path: string])[] = [
  [msg('Song requests: turn on or off'), '/api/music/requests/toggle'],
  [msg('Song requests: turn on'), '/api/music/requests/on'],
  [msg('Song requests: turn off'), '/api/music/requests/off'],
  [msg('Song requests: read the state'), '/api/music/requests/state'],
];
