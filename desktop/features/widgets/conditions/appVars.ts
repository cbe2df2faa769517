import type { AppVars } from '#shared/contract/hub.ts';
import { platformIds } from '#shared/platforms/list.ts';
import { isNumber, own, toText } from '#shared/settings/rules.ts';

interface Now {
  /** The Twitch stream, with the channel's name. */
  twitchStats: object;
  nowPlaying: object | null;
}

const filled = (value: unknown) => toText(value) || null;

/** On any platform. */
export const isReadAloud = (tts: object) =>
  platformIds({ kind: 'streaming' }).some(id => own(own(tts, id), 'enabled') === true);

/** Whose lines are read. Every narrower choice than followers is one of subscribers. */
function groupOf(tts: object): string | null {
  const audience = toText(own(own(tts, 'twitch'), 'audience')).toLowerCase();
  if (!audience || !isReadAloud(tts)) return null;
  if (audience === 'everyone') return 'Everyone';
  return audience === 'followers' ? 'Followers' : 'Subscribers';
}

/** "2h 15m", or "45m" in the first hour. */
function uptime(startedAt: unknown): string | null {
  const minutes = Math.max(0, Math.floor((Date.now() - Date.parse(toText(startedAt))) / 60_000));
  if (Number.isNaN(minutes)) return null;
  const hours = Math.floor(minutes / 60);
  return hours > 0 ? `${hours}h ${minutes % 60}m` : `${minutes}m`;
}

function songOf(nowPlaying: unknown): AppVars['nowPlaying'] {
  const song = { track: filled(own(nowPlaying, 'track')), artist: filled(own(nowPlaying, 'artist')) };
  return song.track || song.artist ? song : null;
}

export function deriveAppVars(tts: object, { twitchStats, nowPlaying }: Now): AppVars {
  const viewers = own(twitchStats, 'viewerCount');
  return {
    ttsGroup: groupOf(tts),
    channel: filled(own(twitchStats, 'channelDisplayName')),
    streamTitle: filled(own(twitchStats, 'title')),
    streamGame: filled(own(twitchStats, 'game')),
    streamUptime: uptime(own(twitchStats, 'startedAt')),
    viewerCount: isNumber(viewers) ? viewers : null,
    nowPlaying: songOf(nowPlaying),
  };
}
