import { pathPart } from '#shared/pathPart.ts';
import { cut, isObject, isText, itemsOf, own, textOrNull, toNumber, toText } from '#shared/settings/rules.ts';
import { askOutside } from '../../lib/outside.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';

/** Kick's website turns away whatever is no browser, and also what claims to be a whole Chrome without being one. */
const BROWSER = {
  'User-Agent': 'Mozilla/5.0',
  Accept: 'application/json',
  'Accept-Language': 'en-US,en;q=0.9',
};

interface Deps {
  addresses: Pick<ServiceAddresses, 'kickSite'>;
  /** The shell's own network. */
  fetch(address: string, init: RequestInit): Promise<Response>;
}

/** Null when nobody said: a missing number is not 0. */
function countOf(value: unknown): number | null {
  const count = toText(value) === '' ? Number.NaN : toNumber(value);
  return Number.isFinite(count) && count >= 0 ? count : null;
}

/** Kick's website gives UTC, at times without saying so. 0 when it doesn't say anything. */
function timeOf(value: unknown) {
  const text = toText(value);
  const isPlain = /^\d{4}-\d\d-\d\d[ T][\d:.]+$/.test(text);
  return Date.parse(isPlain ? `${text.replace(' ', 'T')}Z` : text) || 0;
}

function readStream(stream: unknown) {
  if (!isObject(stream)) return null;
  const { thumbnail } = stream;
  return {
    title: toText(stream.session_title ?? stream.title),
    startedAt: timeOf(stream.created_at),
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

  /** By a channel's name, its address where that is written differently. */
  const respelled = new Map<string, string>();
  const addressOf = (name: string) => pathPart(respelled.get(name) ?? name);

  const askFor = async (address: string, timeoutMs?: number) =>
    readChannel(await kickGet(`/api/v2/channels/${address}`, timeoutMs));

  return {
    async fetchChannel(name: string, timeoutMs?: number): Promise<KickSiteChannel> {
      try {
        return await askFor(addressOf(name), timeoutMs);
      } catch (error) {
        // Many a "night_owl" lives at kick.com/night-owl.
        const other = name.replaceAll('_', '-');
        const isMissing = (error as { status?: number }).status === 404;
        if (!isMissing || other === name || respelled.has(name)) throw error;
        const channel = await askFor(pathPart(other), timeoutMs);
        respelled.set(name, other);
        return channel;
      }
    },

    /** The names of the newest followers, as far as Kick gives them. */
    async fetchRecentFollowers(name: string, count: number): Promise<string[]> {
      const answer = await kickGet(`/api/v1/channels/${addressOf(name)}/followers`);
      return itemsOf(own(answer, 'data') ?? answer)
        .map(readFollower)
        .filter(follower => follower.name)
        .sort((a, b) => b.at - a.at)
        .slice(0, count)
        .map(follower => follower.name);
    },
  };
}
export type KickSite = ReturnType<typeof createKickSite>;
