import { randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import { own, toText } from '#shared/settings/rules.ts';
import type { Person, State } from './state.ts';

interface Said {
  user?: string;
  text?: string;
  badges?: string[];
  /** In whose chat; by default the streamer's. */
  channel?: string;
}

type Send = (channel: string, event: string, data: object) => void;
interface Listener {
  /** What the connection has subscribed to. */
  channels: ReadonlySet<string>;
  send: Send;
}

/** Newer events stand on feeds of their own, under their bare names. All others are the chat's. */
const FEEDS: Record<string, (channel: Pick<Person, 'id' | 'chatroomId'>) => string> = {
  ChannelSubscriptionEvent: ({ id }) => `channel.${id}`,
  StreamerIsLive: ({ id }) => `channel.${id}`,
  StopStreamBroadcast: ({ id }) => `channel.${id}`,
  GiftedSubscriptionsEvent: ({ chatroomId }) => `chatroom_${chatroomId}`,
  KicksGifted: ({ id }) => `channel_${id}`,
};
/** The feeds of one channel. */
const ALL = 4;

/** Kick's chat, and the Pusher connections that it is still carried over. */
export function createChat(state: State) {
  const listeners = new Map<WebSocket, Listener>();
  const mood = {
    /** True: nothing is sent any more, and nobody is told. */
    mute: false,
  };
  const pings: number[] = [];

  function send(socket: WebSocket, event: string, data: object, channel?: string) {
    if (!mood.mute) socket.send(JSON.stringify({ event, data: JSON.stringify(data), channel }));
  }

  function listen(socket: WebSocket, channels: ReadonlySet<string>, tell: Send) {
    listeners.set(socket, { channels, send: tell });
    socket.on('close', () => listeners.delete(socket));
  }

  function greet(socket: WebSocket, { pathname }: URL) {
    const { key, cluster } = state.chat;
    if (pathname !== `/${cluster}/app/${key}`) return socket.close(4001, 'App key does not exist');
    const channels = new Set<string>();
    listen(socket, channels, (channel, event, data) => send(socket, event, data, channel));
    socket.on('message', raw => {
      const frame: unknown = JSON.parse(String(raw));
      if (own(frame, 'event') === 'pusher:ping') {
        pings.push(Date.now());
        send(socket, 'pusher:pong', {});
      }
      if (own(frame, 'event') !== 'pusher:subscribe') return;
      const channel = toText(own(own(frame, 'data'), 'channel'));
      channels.add(channel);
      send(socket, 'pusher_internal:subscription_succeeded', {}, channel);
    });
    send(socket, 'pusher:connection_established', { socket_id: '1.1', activity_timeout: 120 });
  }

  /** Tells those who listen to this chat, in Kick's own words. */
  function tell(event: string, data: object, channel = state.me) {
    const feed = FEEDS[event]?.(channel) ?? `chatrooms.${channel.chatroomId}.v2`;
    const name = feed.includes('_') ? event : `App\\Events\\${event}`;
    for (const { channels, send: pass } of listeners.values()) if (channels.has(feed)) pass(feed, name, data);
  }

  return {
    mood,
    /** When the other side asked for a sign of life. */
    pings,
    greet,
    listen,
    tell,
    /** A line in the chat; answers its id. */
    say({ user = 'Viewer', text = 'hello', badges = [], channel }: Said = {}) {
      const { id: senderId, name, slug } = state.personOf(user);
      const id = randomUUID();
      const identity = { color: '#fff', badges: badges.map(type => ({ type, text: type })) };
      const sender = { id: senderId, username: name, slug, identity };
      tell('ChatMessageEvent', { id, content: text, sender }, channel ? state.personOf(channel) : state.me);
      return id;
    },
    /** The connections that have subscribed to everything. */
    listening: () => [...listeners.values()].filter(({ channels }) => channels.size === ALL).length,
    cut() {
      for (const socket of listeners.keys()) socket.terminate();
    },
    /** Turns everyone away, who then needs the new key. */
    changeKey(key: string) {
      state.chat.key = key;
      for (const socket of listeners.keys()) socket.close(4001, 'App key does not exist');
    },
  };
}
export type Chat = ReturnType<typeof createChat>;
