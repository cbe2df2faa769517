import type { AppVars } from '#shared/contract/hub.ts';
import { platformIds } from '#shared/platforms/list.ts';
import { own, textOrNull, toText } from '#shared/settings/rules.ts';
import { type Stream, uptimeOf } from '../../../hub/index.ts';

interface Now {
  /** The one that viewers have; null while none runs. */
  stream: Readonly<Stream> | null;
  /** The channel's name on Twitch. */
  channel: string;
  /** On Twitch. */
  viewerCount: number;
  nowPlaying: object | null;
}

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

function songOf(nowPlaying: unknown): AppVars['nowPlaying'] {
  const song = { track: textOrNull(own(nowPlaying, 'track')), artist: textOrNull(own(nowPlaying, 'artist')) };
  return song.track || song.artist ? song : null;
}

export const deriveAppVars = (tts: object, { stream, channel, viewerCount, nowPlaying }: Now): AppVars => ({
  ttsGroup: groupOf(tts),
  channel: textOrNull(channel),
  streamTitle: textOrNull(stream?.title),
  streamGame: textOrNull(stream?.category),
  streamUptime: textOrNull(uptimeOf(stream)),
  viewerCount,
  nowPlaying: songOf(nowPlaying),
});
