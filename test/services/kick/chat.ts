import { randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import { own, toText } from '#shared/settings/rules.ts';
import type { State } from './state.ts';

interface Said {
  user?: string;
  text?: string;
  badges?: string[];
  /** In whose chat; by default the streamer's. */
  channel?: string;
}

/** The socket that carries Kick's chat. */
export function createChat(state: State) {
  /** What each connection listens to. */
  const listeners = new Map<WebSocket, Set<string>>();
  const mood = {
    /** True: nothing is sent any more, and nobody is told. */
    mute: false,
  };
  const pings: number[] = [];

  function send(socket: WebSocket, event: string, data: object, channel?: string) {
    if (!mood.mute) socket.send(JSON.stringify({ event, data: JSON.stringify(data), channel }));
  }

  function greet(socket: WebSocket, { pathname }: URL) {
    const { key, cluster } = state.chat;
    if (pathname !== `/${cluster}/app/${key}`) return socket.close(4001, 'App key does not exist');
    const channels = new Set<string>();
    listeners.set(socket, channels);
    socket.on('close', () => listeners.delete(socket));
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
  function tell(event: string, data: object, { id, chatroomId } = state.me) {
    for (const [socket, channels] of listeners) {
      const channel = [`chatrooms.${chatroomId}.v2`, `channel.${id}`].find(name => channels.has(name));
      if (channel) send(socket, `App\\Events\\${event}`, data, channel);
    }
  }

  return {
    mood,
    /** When the other side asked for a sign of life. */
    pings,
    greet,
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
    listening: () => [...listeners.values()].filter(channels => channels.size === 2).length,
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
