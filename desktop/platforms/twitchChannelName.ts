import type { Store } from '../store/index.ts';

type ChannelStore = Pick<Store, 'twitchAuth' | 'connections'>;

const clean = (name: unknown) =>
  String(name ?? '')
    .trim()
    .replace(/^@/, '');

/** The streamer's Twitch channel as viewers see it; empty when nobody knows it. */
export function twitchChannelName({ twitchAuth, connections }: ChannelStore): string {
  const { display_name, login } = twitchAuth.user ?? {};
  return clean(display_name) || clean(login) || clean(connections.twitch.channel);
}

/** The same channel as it stands in addresses. */
export function twitchChannelLogin({ twitchAuth, connections }: ChannelStore): string {
  const { display_name, login } = twitchAuth.user ?? {};
  return (clean(login) || clean(connections.twitch.channel) || clean(display_name)).toLowerCase();
}
