import type { TwitchStats } from '#shared/contract/hub.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { twitchChannelLogin, twitchChannelName } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';
import type { Happening } from './run.ts';

export interface StreamDeps {
  store: Pick<Store, 'twitchAuth' | 'connections'>;
  /** As Twitch last told. */
  stream: () => Pick<TwitchStats, 'live' | 'title' | 'gameName' | 'viewerCount' | 'startedAt'>;
  nowPlaying: () => { track?: string | null; artist?: string | null; url?: string | null } | null;
}

const MINUTE_MS = 60_000;

/** "1h 30m", or "5m" within the first hour. */
function timeSince(start: string) {
  const minutes = Math.floor((Date.now() - Date.parse(start)) / MINUTE_MS);
  if (!(minutes >= 0)) return '';
  const hours = Math.floor(minutes / 60);
  return hours > 0 ? `${hours}h ${minutes % 60}m` : `${minutes}m`;
}

const SONG = /^nowPlaying\.(track|artist|url)$/;

/** What a template may name of the stream as it is now. */
export function createStreamTokens({ store, stream, nowPlaying }: StreamDeps) {
  // Twitch's record lags behind: the event that tells of the start knows better.
  const title = ({ title }: Happening) => toText(title) || toText(stream().title);
  const category = ({ gameName, game_name }: Happening) =>
    toText(gameName) || toText(game_name) || toText(stream().gameName);
  const uptime = () => timeSince(toText(stream().startedAt));
  const live = () => String(Boolean(stream().live));

  const tokens: Record<string, (message: Happening) => string> = {
    channel: () => twitchChannelName(store),
    channelLogin: () => twitchChannelLogin(store),
    title,
    streamTitle: title,
    game: category,
    category,
    streamCategory: category,
    streamGame: category,
    viewerCount: () => String(stream().viewerCount || 0),
    streamStartedAt: () => toText(stream().startedAt),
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
