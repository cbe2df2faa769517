import type { TwitchStats } from '#shared/contract/hub.ts';
import { toText } from '#shared/settings/rules.ts';
import { type Stream, uptimeOf } from '../../hub/index.ts';
import { twitchChannelLogin, twitchChannelName } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';
import type { Happening } from './run.ts';

export interface StreamDeps {
  store: Pick<Store, 'twitchAuth' | 'connections'>;
  /** The one that viewers have; null while none runs. */
  stream: () => Readonly<Stream> | null;
  /** The same, or the last one. */
  lastStream: () => Readonly<Stream> | null;
  /** What the streamer is called on a platform, or else on another one. */
  ownName: (platform: string) => string;
  /** As Twitch last told. */
  twitch: () => Pick<TwitchStats, 'live' | 'viewerCount'>;
}

/** They speak of the stream that has just ended. */
const ENDS = ['stream_session_end', 'stream_offline', 'platform_offline', 'obs_stream_stopped'];
/** A private test ends, too: that was no stream, and the last one may have been yesterday's. */
const JUST_MS = 10 * 60_000;

/** What a template may name of the stream as it is now. */
export function createStreamTokens({ store, stream, lastStream, twitch, ownName }: StreamDeps) {
  function streamOf({ type = '' }: Happening) {
    const running = stream();
    const last = running ? null : lastStream();
    return last && ENDS.includes(type) && Date.now() - last.endedAt < JUST_MS ? last : running;
  }
  // The event that tells of a start knows its own.
  const title = (message: Happening) => toText(message.title) || toText(streamOf(message)?.title);
  const category = (message: Happening) =>
    toText(message.gameName) || toText(message.game_name) || toText(streamOf(message)?.category);
  const startedAt = (message: Happening) => {
    const known = streamOf(message);
    return known ? new Date(known.startedAt).toISOString() : '';
  };
  const uptime = (message: Happening) => uptimeOf(streamOf(message));
  const live = () => String(stream() !== null);

  const tokens: Record<string, (message: Happening) => string> = {
    channel: ({ platform }) => twitchChannelName(store) || ownName(toText(platform)),
    channelLogin: () => twitchChannelLogin(store),
    title,
    streamTitle: title,
    game: category,
    category,
    streamCategory: category,
    streamGame: category,
    viewerCount: () => String(twitch().viewerCount || 0),
    streamStartedAt: startedAt,
    uptime,
    streamUptime: uptime,
    live,
    isLive: live,
  };

  /** Undefined for what isn't the stream's. */
  return (name: string, message: Happening): string | undefined =>
    Object.hasOwn(tokens, name) ? tokens[name]!(message) : undefined;
}
export type StreamTokens = ReturnType<typeof createStreamTokens>;
