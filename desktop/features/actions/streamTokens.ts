import type { TwitchStats } from '#shared/contract/hub.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { type Stream, uptimeOf } from '../../hub/index.ts';
import { twitchChannelLogin, twitchChannelName } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';
import type { Happening } from './run.ts';

export interface StreamDeps {
  store: Pick<Store, 'twitchAuth' | 'connections'>;
  /** The one that viewers have; null while none runs. */
  stream: () => Readonly<Stream> | null;
  /** As Twitch last told. */
  twitch: () => Pick<TwitchStats, 'live' | 'viewerCount'>;
  nowPlaying: () => { track?: string | null; artist?: string | null; url?: string | null } | null;
}

const SONG = /^nowPlaying\.(track|artist|url)$/;

/** What a template may name of the stream as it is now. */
export function createStreamTokens({ store, stream, twitch, nowPlaying }: StreamDeps) {
  // The event that tells of a start knows its own.
  const title = ({ title }: Happening) => toText(title) || toText(stream()?.title);
  const category = ({ gameName, game_name }: Happening) =>
    toText(gameName) || toText(game_name) || toText(stream()?.category);
  const startedAt = () => {
    const running = stream();
    return running ? new Date(running.startedAt).toISOString() : '';
  };
  const uptime = () => uptimeOf(stream());
  const live = () => String(stream() !== null);

  const tokens: Record<string, (message: Happening) => string> = {
    channel: () => twitchChannelName(store),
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
  return (name: string, message: Happening): string | undefined => {
    if (Object.hasOwn(tokens, name)) return tokens[name]!(message);
    if (!name.startsWith('nowPlaying.')) return undefined;
    return toText(own(nowPlaying(), SONG.exec(name)?.[1] ?? ''));
  };
}
export type StreamTokens = ReturnType<typeof createStreamTokens>;
