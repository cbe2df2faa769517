import { own, toText } from '#shared/settings/rules.ts';
import type { LiveChatItem } from '../../desktop/connectors/youtube/items.ts';
import { CODE, type YtStream } from '../../desktop/connectors/ytStream/index.ts';
import type { AskOutside } from '../../desktop/lib/outside.ts';
import { type Responder, type SeenRequest, startStandIn } from './standIn.ts';

interface Message {
  /** Its number in the chat. The website and the Data API each make an id of their own from it. */
  number: number;
  author: string;
  text: string;
  at: number;
  /** As the website shows it, such as "$5.00". */
  paid?: string;
  deleted?: boolean;
}

interface Broadcast {
  id: string;
  live: boolean;
  startedAt: number;
  /** Nobody but its owner can see it. */
  hidden: boolean;
  chatOn: boolean;
  viewers: number;
  messages: Message[];
  /** For good without `seconds`. */
  bans: { id: string; channelId: string; seconds?: unknown }[];
}

export const CHANNEL = {
  id: 'UCabcdefghijklmnopqrstuv',
  title: 'Night Owl',
  handle: '@nightowl',
};
/** So many of the last messages a chat shows when it is opened. */
const PAST = 75;

export const viewerId = (name: string) => `UC${name.toLowerCase().padEnd(22, '0')}`;
export const webId = ({ number }: Message, { id }: Broadcast) => `web-${id}-${number}`;
export const apiId = ({ number }: Message, { id }: Broadcast) => `api-${id}-${number}`;
const iso = (time: number) => new Date(time).toISOString();

const refusal = (status: number, reason: string, message = reason) => ({
  status,
  body: { error: { code: status, message, errors: [{ reason, message }] } },
});

const itemOf = (message: Message, broadcast: Broadcast): LiveChatItem => ({
  id: apiId(message, broadcast),
  snippet: {
    type: 'textMessageEvent',
    publishedAt: iso(message.at),
    textMessageDetails: { messageText: message.text },
  },
  authorDetails: { channelId: viewerId(message.author), displayName: message.author },
});

function renderer(message: Message, broadcast: Broadcast) {
  const common = {
    id: webId(message, broadcast),
    timestampUsec: String(message.at * 1000),
    authorName: { simpleText: message.author },
    authorExternalChannelId: viewerId(message.author),
    message: { runs: [{ text: message.text }] },
  };
  return message.paid
    ? { liveChatPaidMessageRenderer: { ...common, purchaseAmountText: { simpleText: message.paid } } }
    : { liveChatTextMessageRenderer: common };
}

/** A streamer's YouTube channel, as its website, its Data API and Google's sign-in show it. */
export function createYoutubeWorld() {
  const state = {
    broadcasts: [] as Broadcast[],
    /** The Data API refuses everything until the next day. */
    usedUp: false,
    /** Access tokens that the Data API takes. */
    tokens: new Set(['access-0']),
    /** Null once the streamer took it back. */
    refreshToken: 'refresh-0' as string | null,
    /** The streamer presses Cancel on the consent page. */
    declines: false,
    /** What they agreed to there. */
    scope: 'openid https://www.googleapis.com/auth/youtube.force-ssl email profile',
    hasChannel: true,
    /** The chat stream can't be had. */
    streamsBroken: false,
  };
  let made = 0;
  const onAir = () => state.broadcasts.filter(({ live }) => live);
  const find = (id: unknown) => state.broadcasts.find(broadcast => broadcast.id === id);
  const chatOf = (liveChatId: unknown) => find(toText(liveChatId).replace(/^chat-/, ''));

  const website: Record<string, Responder> = {
    [`GET /channel/${CHANNEL.id}/live`]() {
      const shown = onAir().find(({ hidden }) => !hidden);
      return {
        body: shown ? `<p>"videoDetails":{"videoId":"${shown.id}","isLive":true}</p>` : '<p>Home</p>',
      };
    },
    'GET /live_chat'({ query }) {
      const broadcast = find(query.get('v'));
      if (!broadcast?.live || broadcast.hidden || !broadcast.chatOn) return { body: '<p>No chat</p>' };
      const view = (continuation: string) => ({ continuation: { reloadContinuationData: { continuation } } });
      const subMenuItems = [view('top'), view(`${broadcast.id} past`)];
      const liveChatRenderer = {
        header: {
          liveChatHeaderRenderer: { viewSelector: { sortFilterSubMenuRenderer: { subMenuItems } } },
        },
      };
      return {
        body: `<script>{"INNERTUBE_API_KEY":"key"}</script><script>window["ytInitialData"] = ${JSON.stringify({ contents: { liveChatRenderer } })};</script>`,
      };
    },
    'POST /youtubei/v1/live_chat/get_live_chat'({ body }) {
      const [id, from = ''] = toText(own(body, 'continuation')).split(' ');
      const broadcast = find(id);
      if (!broadcast?.live || !broadcast.chatOn) return { body: {} };
      const { messages } = broadcast;
      const fresh = from === 'past' ? messages.slice(-PAST) : messages.slice(Number(from));
      const actions = fresh
        .filter(({ deleted }) => !deleted)
        .map(message => ({ addChatItemAction: { item: renderer(message, broadcast) } }));
      const next = { continuation: `${id} ${messages.length}`, timeoutMs: 5000 };
      const continuations = [{ timedContinuationData: next }];
      return { body: { continuationContents: { liveChatContinuation: { actions, continuations } } } };
    },
    'POST /youtubei/v1/updated_metadata'({ body }) {
      const { live = false, viewers = 0 } = find(own(body, 'videoId')) ?? {};
      return {
        body: `{"videoViewCountRenderer":{"isLive":${live},"originalViewCount":"${viewers}"}}`.replace(
          '"isLive":false,',
          '',
        ),
      };
    },
  };

  const dataApi: Record<string, Responder> = {
    'GET /liveBroadcasts'({ query }) {
      const items = query.get('broadcastStatus') === 'active' ? onAir() : [];
      return {
        body: {
          items: items.map(({ id, startedAt }) => ({
            id,
            snippet: {
              liveChatId: `chat-${id}`,
              channelId: CHANNEL.id,
              actualStartTime: iso(startedAt),
            },
          })),
        },
      };
    },
    'GET /videos'({ query }) {
      const broadcast = find(query.get('id'));
      if (!broadcast) return { body: { items: [] } };
      const { live, viewers, startedAt } = broadcast;
      return {
        body: {
          items: [
            {
              snippet: { liveBroadcastContent: live ? 'live' : 'none' },
              liveStreamingDetails: {
                concurrentViewers: String(viewers),
                actualStartTime: iso(startedAt),
              },
            },
          ],
        },
      };
    },
    'GET /channels': () => ({
      body: {
        items: state.hasChannel
          ? [
              {
                id: CHANNEL.id,
                snippet: { title: CHANNEL.title, customUrl: CHANNEL.handle },
                statistics: { subscriberCount: '1200' },
              },
            ]
          : [],
      },
    }),
    'GET /liveChat/messages'({ query }) {
      const broadcast = chatOf(query.get('liveChatId'));
      if (!broadcast?.live) return refusal(403, 'liveChatEnded', 'The live chat is no longer live.');
      const { messages } = broadcast;
      const from = query.get('pageToken');
      return {
        body: {
          nextPageToken: String(messages.length),
          pollingIntervalMillis: 3000,
          items: (from ? messages.slice(Number(from)) : messages.slice(-PAST)).map(message =>
            itemOf(message, broadcast),
          ),
        },
      };
    },
    'POST /liveChat/messages'({ body }) {
      const snippet = own(body, 'snippet');
      const broadcast = chatOf(own(snippet, 'liveChatId'));
      if (!broadcast?.live) return refusal(403, 'liveChatEnded');
      const text = toText(own(own(snippet, 'textMessageDetails'), 'messageText'));
      say(CHANNEL.title, text, {}, broadcast);
      return { body: { id: apiId(broadcast.messages.at(-1)!, broadcast) } };
    },
    'DELETE /liveChat/messages'({ query }) {
      for (const broadcast of onAir()) {
        const message = broadcast.messages.find(one => apiId(one, broadcast) === query.get('id'));
        if (message?.author === CHANNEL.title) return refusal(403, 'modificationNotAllowed');
        if (!message) continue;
        message.deleted = true;
        return { status: 204 };
      }
      return refusal(404, 'liveChatMessageNotFound');
    },
    'POST /liveChat/bans'({ body }) {
      const snippet = own(body, 'snippet');
      const broadcast = chatOf(own(snippet, 'liveChatId'));
      if (!broadcast) return refusal(404, 'liveChatNotFound');
      const id = `ban-${++made}`;
      const channelId = toText(own(own(snippet, 'bannedUserDetails'), 'channelId'));
      broadcast.bans.push({ id, channelId, seconds: own(snippet, 'banDurationSeconds') });
      return { body: { id, snippet } };
    },
    'DELETE /liveChat/bans'({ query }) {
      const broadcast = onAir().find(({ bans }) => bans.some(({ id }) => id === query.get('id')));
      if (!broadcast) return refusal(404, 'liveChatBanNotFound');
      broadcast.bans = broadcast.bans.filter(({ id }) => id !== query.get('id'));
      return { status: 204 };
    },
  };

  const guarded =
    (respond: Responder): Responder =>
    request => {
      const token = toText(request.headers.authorization).replace('Bearer ', '');
      if (!state.tokens.has(token)) return refusal(401, 'authError', 'Invalid Credentials');
      return state.usedUp ? refusal(403, 'quotaExceeded', 'You have exceeded your quota.') : respond(request);
    };

  const signIn: Record<string, Responder> = {
    'GET /consent'({ query }) {
      const back = new URL(query.get('redirect_uri') ?? '');
      const [name, answer] = state.declines ? ['error', 'access_denied'] : ['code', 'code'];
      back.search = String(new URLSearchParams({ [name]: answer, state: query.get('state') ?? '' }));
      return { status: 302, headers: { location: back.href } };
    },
    'POST /token'({ body }) {
      const form = new URLSearchParams(String(body));
      const renewing = form.get('grant_type') === 'refresh_token';
      if (renewing && (!state.refreshToken || form.get('refresh_token') !== state.refreshToken)) {
        return { status: 400, body: { error: 'invalid_grant', error_description: 'Bad Request' } };
      }
      if (!renewing && form.get('code') !== 'code') {
        return { status: 400, body: { error: 'invalid_grant', error_description: 'Malformed auth code.' } };
      }
      const access_token = `access-${++made}`;
      state.tokens.add(access_token);
      if (!renewing) state.refreshToken = `refresh-${made}`;
      return {
        body: {
          access_token,
          expires_in: 3600,
          scope: state.scope,
          ...(!renewing && { refresh_token: state.refreshToken }),
        },
      };
    },
    'POST /revoke'({ body }) {
      state.tokens.delete(new URLSearchParams(String(body)).get('token') ?? '');
      state.refreshToken = null;
      return {};
    },
  };

  function say(author: string, text: string, more: Partial<Message> = {}, broadcast = onAir().at(-1)!) {
    const message = { number: broadcast.messages.length, author, text, at: Date.now(), ...more };
    broadcast.messages.push(message);
    return message;
  }

  return {
    state,
    goLive(more: Partial<Broadcast> = {}) {
      const broadcast: Broadcast = {
        id: `video-${String(state.broadcasts.length).padStart(5, '0')}`,
        live: true,
        startedAt: Date.now(),
        hidden: false,
        chatOn: true,
        viewers: 10,
        messages: [],
        bans: [],
        ...more,
      };
      state.broadcasts.push(broadcast);
      return broadcast;
    },
    say,
    chatOf,
    itemOf,
    routes: {
      ...website,
      ...signIn,
      ...Object.fromEntries(
        Object.entries(dataApi).map(([route, respond]) => [
          route.replace(' ', ' /youtube/v3'),
          guarded(respond),
        ]),
      ),
    } as Record<string, Responder>,
  };
}
export type YoutubeWorld = ReturnType<typeof createYoutubeWorld>;

/** The same on a real server. */
export async function startYoutube() {
  const world = createYoutubeWorld();
  const server = await startStandIn(world.routes);
  const { address } = server;
  return {
    ...server,
    ...world,
    services: {
      youtubeSite: address,
      youtubeApi: `${address}/youtube/v3`,
      googleToken: address,
      googleConsent: `${address}/consent`,
    },
  };
}

/** Asks this world without a network, so that a stream of hours passes in a moment of a test's own clock. */
export function askWorld(world: YoutubeWorld) {
  const now = {
    offline: false,
    /** The status with which a path fails; 0 for none. */
    failing: (_path: string): number => 0,
  };
  const ask: AskOutside = async (address, { method = 'GET', json, form, headers } = {}) => {
    if (now.offline) throw new Error('ENOTFOUND', { cause: { cause: { code: 'ENOTFOUND' } } });
    const { pathname: path, searchParams: query } = new URL(address);
    const sent = { method, path, query, headers, body: json ?? String(new URLSearchParams(form)) };
    const failure = now.failing(path);
    const answer = failure
      ? { status: failure }
      : await world.routes[`${method} ${path}`]!(sent as SeenRequest);
    const { status = 200, body = {} } = answer as { status?: number; body?: unknown };
    const plain = typeof body === 'string';
    return {
      ok: status < 300,
      status,
      headers: new Headers(),
      text: plain ? body : JSON.stringify(body),
      body: plain ? null : body,
    };
  };
  return { ask, now };
}

const STREAM_MS = 1000;

/** The chat stream of this world, which pushes messages once a second. */
export const streamWorld =
  (world: YoutubeWorld): YtStream =>
  ({ token, liveChatId, pageToken, signal, onOpen, onAnswer }) =>
    new Promise(resolve => {
      const { state, chatOf, itemOf } = world;
      const end = (code: number, message = '') => {
        clearInterval(timer);
        resolve({ code, message, transport: false });
      };
      let from = Number(pageToken);
      let open = false;
      const timer = setInterval(() => {
        const broadcast = chatOf(liveChatId);
        if (state.streamsBroken) return end(CODE.UNAVAILABLE);
        if (!state.tokens.has(token)) return end(CODE.UNAUTHENTICATED);
        if (state.usedUp) return end(CODE.RESOURCE_EXHAUSTED, 'quota exceeded');
        if (!broadcast?.live) return end(CODE.NOT_FOUND);
        if (!open) onOpen?.();
        open = true;
        const fresh = broadcast.messages.slice(from);
        from = broadcast.messages.length;
        if (fresh.length === 0) return;
        const items = fresh.map(message => itemOf(message, broadcast));
        onAnswer({ items, nextPageToken: String(from), offlineAt: '' });
      }, STREAM_MS);
      signal.addEventListener('abort', () => end(CODE.OK));
    });
