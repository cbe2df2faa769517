import { randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import { own, toText } from '#shared/settings/rules.ts';
import type { Answer, SeenRequest, StandIn } from '../standIn.ts';

/** Twitch lists no more at once. */
const PAGE = 100;

/** Every type that Twitch knows of those that the app could want, with its newest version. */
const VERSIONS = new Map(
  Object.entries({
    'channel.follow': 2,
    'channel.update': 2,
    'channel.raid': 1,
    'channel.ad_break.begin': 1,
    'channel.chat.message': 1,
    'channel.chat.notification': 1,
    'channel.chat.message_delete': 1,
    'channel.chat.clear_user_messages': 1,
    'channel.chat.clear': 1,
    'channel.subscribe': 1,
    'channel.subscription.gift': 1,
    'channel.subscription.message': 1,
    'channel.cheer': 1,
    'channel.bits.use': 1,
    'channel.channel_points_custom_reward_redemption.add': 1,
    'channel.poll.begin': 1,
    'channel.poll.progress': 1,
    'channel.poll.end': 1,
    'channel.prediction.begin': 1,
    'channel.prediction.progress': 1,
    'channel.prediction.lock': 1,
    'channel.prediction.end': 1,
    'channel.hype_train.begin': 2,
    'channel.hype_train.progress': 2,
    'channel.hype_train.end': 2,
    'stream.online': 1,
    'stream.offline': 1,
  }),
);
const refused = (status: number, message: string): Answer => ({ status, body: { status, message } });

interface Session {
  id: string;
  /** The last one that was welcomed; an older one may stay open while a session moves. */
  socket: WebSocket;
}

interface Subscription {
  id: string;
  type: string;
  version: string;
  status: string;
  condition: Record<string, string>;
  transport: { method: string; session_id: string };
}

/** Twitch's event socket: one session per connection, and what each of them subscribed to. */
export function createEventSub(server: StandIn) {
  const sessions = new Map<string, Session>();
  const subscriptions: Subscription[] = [];
  const timers = new Set<NodeJS.Timeout>();
  const mood = {
    /** False: a new connection hears nothing. */
    welcomes: true,
    /** True: nothing is sent any more, and nobody is told. */
    mute: false,
    keepaliveSeconds: 10,
    /** How long a session may stay without a subscription. */
    unusedMs: 10_000,
    /** By subscription type, how Twitch refuses it; `times` of them alone where that is given. */
    refuses: new Map<string, { status: number; message?: string; times?: number }>(),
  };

  function send(socket: WebSocket, type: string, payload: object, id: string = randomUUID()) {
    const timestamp = new Date().toISOString();
    const metadata = { message_id: id, message_type: type, message_timestamp: timestamp };
    if (!mood.mute) socket.send(JSON.stringify({ metadata, payload }));
  }

  function greet(socket: WebSocket, address: URL) {
    if (!mood.welcomes || mood.mute) return;
    const id = randomUUID();
    const session = { id, socket };
    sessions.set(id, session);
    // A session that moves gets a new id and keeps what it had asked for.
    const before = address.searchParams.get('from');
    for (const { transport } of subscriptions) if (transport.session_id === before) transport.session_id = id;
    if (before) sessions.delete(before);
    const { keepaliveSeconds } = mood;
    const details = { id, status: 'connected', keepalive_timeout_seconds: keepaliveSeconds };
    send(socket, 'session_welcome', { session: { ...details, reconnect_url: null } });

    const keepalive = setInterval(() => send(socket, 'session_keepalive', {}), keepaliveSeconds * 1000);
    const unused = setTimeout(() => {
      if (!subscriptions.some(({ transport }) => transport.session_id === id)) {
        socket.close(4003, 'connection unused');
      }
    }, mood.unusedMs);
    timers.add(keepalive).add(unused);

    socket.on('message', () => socket.close(4001, 'client sent inbound traffic'));
    socket.on('close', () => {
      for (const timer of [keepalive, unused]) {
        clearInterval(timer);
        timers.delete(timer);
      }
      if (sessions.get(id) !== session) return;
      sessions.delete(id);
      for (const one of subscriptions) {
        if (one.transport.session_id === id) one.status = 'websocket_disconnected';
      }
    });
  }

  function subscribe({ body }: SeenRequest): Answer {
    const { type, version, condition, transport } = body as Subscription;
    const refusal = mood.refuses.get(type);
    if (refusal) {
      if (refusal.times && --refusal.times === 0) mood.refuses.delete(type);
      const { status, message = '' } = refusal;
      // Its allowance is full again in a moment.
      const headers = { 'ratelimit-reset': String(Math.ceil(Date.now() / 1000)) };
      return { ...refused(status, message), headers };
    }
    const newest = VERSIONS.get(type);
    if (!newest || Number(version) > newest) return refused(400, 'invalid subscription type and version');
    if (Number(version) < newest) return refused(410, `${type} version ${version} has been removed`);
    if (!sessions.has(transport.session_id)) {
      return refused(400, 'websocket transport session does not exist');
    }
    const isSame = (one: Subscription) =>
      one.type === type && one.status === 'enabled' && one.transport.session_id === transport.session_id;
    if (subscriptions.some(isSame)) return refused(409, 'subscription already exists');
    const made = { id: randomUUID(), type, version, status: 'enabled', condition, transport };
    subscriptions.push(made);
    return { status: 202, body: { data: [made], total: subscriptions.length } };
  }

  function unsubscribe({ query }: SeenRequest): Answer {
    const at = subscriptions.findIndex(({ id }) => id === query.get('id'));
    if (at < 0) return refused(404, 'subscription not found');
    subscriptions.splice(at, 1);
    return { status: 204 };
  }

  server.answer('POST /helix/eventsub/subscriptions', subscribe);
  server.answer('DELETE /helix/eventsub/subscriptions', unsubscribe);
  server.answer('GET /helix/eventsub/subscriptions', ({ query }) => {
    const status = query.get('status');
    const found = subscriptions.filter(one => !status || one.status === status);
    return { body: { data: found.slice(0, PAGE), total: found.length } };
  });

  const belongsTo = (event: object, { condition }: Subscription) =>
    ['broadcaster_user_id', 'to_broadcaster_user_id'].every(
      name => !condition[name] || condition[name] === toText(own(event, name)),
    );

  return {
    mood,
    greet,
    sessions,
    subscriptions,
    /** Tells every session that asked for it. With a socket it goes only there, and with an id of one's own twice. */
    notify(type: string, event: object, { id, socket }: { id?: string; socket?: WebSocket } = {}) {
      for (const one of subscriptions) {
        const session = sessions.get(one.transport.session_id);
        if (one.type !== type || one.status !== 'enabled' || !session || !belongsTo(event, one)) continue;
        send(socket ?? session.socket, 'notification', { subscription: one, event }, id);
      }
    },
    /** Asks every session to go on over a new connection. */
    move() {
      for (const { id, socket } of sessions.values()) {
        const reconnect_url = `${server.socketAddress}/ws?from=${id}`;
        send(socket, 'session_reconnect', { session: { id, status: 'reconnecting', reconnect_url } });
      }
    },
    revoke(type: string) {
      for (const one of subscriptions) {
        const session = sessions.get(one.transport.session_id);
        if (one.type !== type || !session) continue;
        one.status = 'authorization_revoked';
        send(session.socket, 'revocation', { subscription: one });
      }
    },
    stop() {
      for (const timer of timers) clearInterval(timer);
    },
  };
}
export type EventSub = ReturnType<typeof createEventSub>;
