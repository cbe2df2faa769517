import { longestLine } from '#shared/platforms/list.ts';
import { asText, clamp, cut, group, isText, itemsOf, own, toText, whole } from '#shared/settings/rules.ts';
import { askOutside } from '../lib/outside.ts';
import type { ServiceAddresses } from './serviceAddresses.ts';

/** As registered with Twitch: the port stays the same whatever this copy's server listens on. */
export const REDIRECT_URI = 'http://localhost:14563/twitch-callback';

/** A sign-in that lacks one of these has to be made again. */
export const SCOPES = [
  'user:read:chat',
  'user:write:chat',
  'user:read:email',
  'moderator:read:followers',
  'moderator:read:chatters',
  'moderation:read',
  'channel:read:subscriptions',
  'bits:read',
  'channel:read:redemptions',
  'channel:manage:redemptions',
  'moderator:manage:chat_messages',
  'moderator:manage:chat_settings',
  'moderator:manage:banned_users',
  'clips:edit',
  'channel:read:ads',
  'channel:manage:ads',
  'channel:manage:broadcast',
  'channel:manage:polls',
  'channel:manage:predictions',
  'channel:read:hype_train',
] as const;

/** Without one of these only its own feature stays off. */
export const OPTIONAL_SCOPES = ['moderator:manage:shoutouts', 'channel:read:stream_key'] as const;

const REASON_MAX = 160;

const readToken = group({
  client_id: asText(100),
  login: asText(100),
  user_id: asText(100),
  scopes: (value): string[] => itemsOf(value).filter(isText),
  expires_in: whole(0, Number.MAX_SAFE_INTEGER, 0),
});
/** What Twitch says about a token. */
export type TokenInfo = ReturnType<typeof readToken>;

interface HelixOptions {
  method?: string;
  /** Sent as JSON. */
  json?: object;
  headers?: Record<string, string>;
  timeoutMs?: number;
}

export interface HelixResult {
  status: number;
  /** Null when the answer was no JSON. */
  body: unknown;
  /** What time it is at Twitch, where it says so. */
  at?: number;
  /** So many more requests Twitch takes right now, where it says so. */
  left?: number;
  /** After a 429: until it takes requests again. */
  retryMs?: number;
}

/** The longest that Twitch makes anybody wait. */
const MINUTE_MS = 60_000;

/** By Twitch's own clock: this PC's may be wrong. */
const timeOf = (headers: Headers) => Date.parse(headers.get('date') ?? '') || undefined;

function waitOf(headers: Headers) {
  const now = timeOf(headers) ?? Date.now();
  const reset = Number(headers.get('ratelimit-reset')) * 1000;
  return reset ? clamp(reset - now, 0, MINUTE_MS) : MINUTE_MS;
}

/** 2xx */
export const isGood = ({ status }: Pick<HelixResult, 'status'>) => status >= 200 && status < 300;

/** The entries of a Helix answer; a refusal has none. */
export const entriesOf = ({ body }: Pick<HelixResult, 'body'>) => itemsOf(own(body, 'data'));

/** Twitch as its sign-ins see it. Keeps nothing: whoever asks brings the token and the client that it was made for. */
export function createTwitchAuth({
  addresses,
}: {
  addresses: Pick<ServiceAddresses, 'twitchSignIn' | 'twitchHelix'>;
}) {
  /** Every status is an answer; only an unreachable Twitch throws. */
  function ask(clientId: string, token: string, path: string, { headers, ...options }: HelixOptions = {}) {
    return askOutside(addresses.twitchHelix + path, {
      ...options,
      headers: {
        'Client-Id': clientId,
        Authorization: `Bearer ${token}`,
        'content-type': 'application/json',
        ...headers,
      },
    });
  }

  /** Tells a refused token (401) from an unreachable Twitch, which throws. */
  async function validateStatus(token: string): Promise<{ status: number; body: TokenInfo | null }> {
    const { ok, status, body } = await askOutside(`${addresses.twitchSignIn}/validate`, {
      headers: { Authorization: `OAuth ${token}` },
    });
    return { status, body: ok ? readToken(body) : null };
  }

  return {
    /** Twitch always shows its consent page, so that a streamer can pick another account. */
    buildAuthorizeUrl(
      clientId: string,
      state?: string,
      scopes: readonly string[] = [...SCOPES, ...OPTIONAL_SCOPES],
    ) {
      const query = new URLSearchParams({
        client_id: clientId,
        redirect_uri: REDIRECT_URI,
        response_type: 'token',
        scope: scopes.join(' '),
        force_verify: 'true',
        ...(state && { state }),
      });
      return `${addresses.twitchSignIn}/authorize?${query}`;
    },
    validateStatus,
    /** Null when Twitch doesn't accept the token. Whatever else keeps it from answering throws. */
    async validate(token: string) {
      const { status, body } = await validateStatus(token);
      if (!body && status !== 401) throw new Error(`HTTP ${status}`);
      return body;
    },

    async helix(clientId: string, token: string, path: string, options?: HelixOptions): Promise<HelixResult> {
      const { status, body, headers } = await ask(clientId, token, path, options);
      const left = headers.get('ratelimit-remaining');
      const retryMs = status === 429 ? waitOf(headers) : undefined;
      const at = timeOf(headers);
      return {
        status,
        body,
        ...(at && { at }),
        ...(left && { left: Number(left) }),
        ...(status === 429 && { retryMs }),
      };
    },

    /** Fails when the line isn't in the chat afterwards. */
    async sendChatMessage(
      clientId: string,
      token: string,
      broadcasterId: string,
      senderId: string,
      message: string,
    ) {
      const json = {
        broadcaster_id: String(broadcasterId),
        sender_id: String(senderId),
        message: cut(String(message ?? ''), longestLine('twitch')),
      };
      const answer = await ask(clientId, token, '/chat/messages', { method: 'POST', json });
      // Twitch's own sentence tells the streamer what is wrong.
      const refuse = (said: unknown, otherwise: string) =>
        new Error(
          cut(toText(said), REASON_MAX) || `send chat failed: ${answer.status} ${cut(otherwise, REASON_MAX)}`,
        );
      if (!answer.ok) throw refuse(own(answer.body, 'message'), answer.text);
      // Twitch takes a line politely and drops it all the same.
      const [sent] = entriesOf(answer);
      if (own(sent, 'is_sent') === false) {
        const why = own(sent, 'drop_reason');
        throw refuse(own(why, 'message'), toText(own(why, 'code')) || 'dropped');
      }
      return answer.body;
    },

    /** A sign-out never fails: a token that can't be revoked runs out by itself. */
    async revoke(clientId: string, token: string) {
      await askOutside(`${addresses.twitchSignIn}/revoke`, {
        method: 'POST',
        form: { client_id: clientId, token },
      }).catch(() => {});
    },
  };
}
export type TwitchAuth = ReturnType<typeof createTwitchAuth>;
export type Helix = TwitchAuth['helix'];
