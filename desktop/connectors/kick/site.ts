import { pathPart } from '#shared/pathPart.ts';
import { cut, isObject, isText, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { askOutside } from '../../lib/outside.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';

/** Kick's website turns away whatever doesn't look like a browser. */
const BROWSER = {
  'User-Agent':
    'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0.0.0 Safari/537.36',
  Accept: 'application/json',
  'Accept-Language': 'en-US,en;q=0.9',
};

const KEY_TIMEOUT_MS = 8000;

/** The application and the place under which Kick's chat runs at Pusher. */
export interface ChatKey {
  key: string;
  cluster: string;
}

interface Deps {
  addresses: Pick<ServiceAddresses, 'kickSite' | 'kickWeb'>;
  /** The shell's own network. */
  fetch(address: string, init: RequestInit): Promise<Response>;
}

const textOrNull = (value: unknown) => toText(value) || null;

/** Null when nobody said: a missing number is not 0. */
function countOf(value: unknown): number | null {
  const count = toText(value) === '' ? Number.NaN : toNumber(value);
  return Number.isFinite(count) && count >= 0 ? count : null;
}

function readStream(stream: unknown) {
  if (!isObject(stream)) return null;
  const { thumbnail } = stream;
  return {
    title: toText(stream.session_title ?? stream.title),
    /** 0 when Kick doesn't say. */
    startedAt: Date.parse(toText(stream.created_at)) || 0,
    viewers: countOf(stream.viewer_count ?? stream.viewers) ?? 0,
    categories: itemsOf(stream.categories)
      .map(category => toText(own(category, 'name')))
      .filter(Boolean),
    thumbnail: textOrNull(isText(thumbnail) ? thumbnail : own(thumbnail, 'url')),
    mature: Boolean(stream.is_mature),
  };
}

function readChannel(answer: unknown) {
  const user = own(answer, 'user');
  return {
    /** Empty where Kick names none. */
    id: toText(own(answer, 'id')),
    chatroomId: toText(own(own(answer, 'chatroom'), 'id')),
    name: toText(own(user, 'username')),
    bio: toText(own(user, 'bio')),
    picture: textOrNull(own(user, 'profile_pic')),
    verified: Boolean(own(answer, 'verified')),
    followers: countOf(own(answer, 'followers_count') ?? own(answer, 'follower_count')),
    /** Kick may pay for streams there. Null where it doesn't say. */
    canEarn:
      own(answer, 'subscription_enabled') === undefined
        ? null
        : Boolean(own(answer, 'subscription_enabled') || own(answer, 'is_affiliate')),
    /** Null while offline. */
    stream: readStream(own(answer, 'livestream')),
  };
}
export type KickSiteChannel = ReturnType<typeof readChannel>;

function readFollower(row: unknown) {
  const person = own(row, 'user') ?? row;
  const since = own(row, 'followed_at') ?? own(row, 'created_at') ?? own(person, 'followed_at');
  return {
    name: toText(own(person, 'username')) || toText(own(person, 'slug')) || toText(own(person, 'name')),
    at: Date.parse(toText(since)) || 0,
  };
}

function readKey(answer: unknown): ChatKey | null {
  const offers = itemsOf(own(own(answer, 'data'), 'connections'));
  const offer = offers.find(one => own(one, 'provider') === 'pusher');
  const key = toText(own(own(offer, 'credentials'), 'app_key'));
  const cluster = toText(own(own(offer, 'credentials'), 'cluster'));
  return /^[\da-f]{8,40}$/i.test(key) && /^[a-z\d-]{2,20}$/i.test(cluster) ? { key, cluster } : null;
}

/** What Kick's own website knows of any channel, without a sign-in. */
export function createKickSite({ addresses, fetch }: Deps) {
  /** A refusal carries its status. */
  async function kickGet(path: string, timeoutMs?: number): Promise<unknown> {
    const question = { fetch, headers: BROWSER, timeoutMs };
    const { ok, status, text } = await askOutside(addresses.kickSite + path, question);
    if (!ok) throw Object.assign(new Error(`HTTP ${status}${text && `: ${cut(text, 120)}`}`), { status });
    try {
      return JSON.parse(text);
    } catch (error) {
      throw new Error(`Invalid JSON from Kick: ${(error as Error).message}`);
    }
  }

  return {
    fetchChannel: async (name: string, timeoutMs?: number): Promise<KickSiteChannel> =>
      readChannel(await kickGet(`/api/v2/channels/${pathPart(name)}`, timeoutMs)),

    /** The names of the newest followers, as far as Kick gives them. */
    async fetchRecentFollowers(name: string, count: number): Promise<string[]> {
      const answer = await kickGet(`/api/v1/channels/${pathPart(name)}/followers`);
      return itemsOf(own(answer, 'data') ?? answer)
        .map(readFollower)
        .filter(follower => follower.name)
        .sort((a, b) => b.at - a.at)
        .slice(0, count)
        .map(follower => follower.name);
    },

    /** The key that Kick's own pages use for their chat right now. Null when Kick gives none that can be right. */
    async fetchChatKey(channelId: string): Promise<ChatKey | null> {
      const path = `/api/v1/realtime/channels/${pathPart(channelId)}/chat/connection`;
      const { ok, status, body } = await askOutside(addresses.kickWeb + path, {
        method: 'POST',
        timeoutMs: KEY_TIMEOUT_MS,
        headers: {
          accept: 'application/json',
          origin: addresses.kickSite,
          referer: `${addresses.kickSite}/`,
        },
        json: {
          client: { id: crypto.randomUUID(), type: 'web' },
          capabilities: { accepted_providers: [{ provider: 'pusher' }] },
        },
      });
      if (!ok) throw new Error(`HTTP ${status}`);
      return readKey(body);
    },
  };
}
export type KickSite = ReturnType<typeof createKickSite>;
