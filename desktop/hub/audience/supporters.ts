import type { ShownMessage, TiktokStats } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { coalesce } from '../../lib/coalesce.ts';
import { entryOf } from '../../lib/maps.ts';
import { createPresence, pictureOf } from './presence.ts';

const TOP = 10;
const JOINS_KEPT = 24;
const JOINS_SENT = 8;
/** Likes arrive many a second; pages need no more than five frames. */
const FRAME_MS = 200;

interface Liker {
  user: string;
  count: number;
  avatarUrl: string | null;
  lastAt: number;
}
export interface Gifter extends Liker {
  platform: string;
  /** Coins, gifted subscriptions or units of money: what the gifts weigh. */
  value: number;
}

interface Deps {
  broadcast: Broadcast;
  /** How long a liker or gifter stays on the boards after the last sign of life. */
  likesTtlMs: number;
}

const positive = (value: unknown) => (typeof value === 'number' && value > 0 ? value : 0);

function dropSilent(people: Map<string, { lastAt: number }>, since: number) {
  for (const [key, { lastAt }] of people) if (lastAt < since) people.delete(key);
}

/** TikTok's panels, and the biggest supporters of every platform on one board. */
export function createSupporters({ broadcast, likesTtlMs }: Deps) {
  const likers = new Map<string, Liker>();
  const gifters = new Map<string, Gifter>();
  const viewers = createPresence();
  let joins: TiktokStats['recentJoins'] = [];
  const soon = coalesce(send, FRAME_MS);

  function stats(): TiktokStats {
    const byCount = [...likers.values()].sort((a, b) => b.count - a.count);
    const byValue = [...gifters.values()].sort((a, b) => b.value - a.value);
    let latest: Liker | null = null;
    for (const liker of likers.values()) if (liker.lastAt > (latest?.lastAt ?? 0)) latest = liker;
    return {
      top: byCount.slice(0, TOP),
      recentLiker: latest,
      topGifts: byValue.slice(0, TOP).map(({ lastAt: _, ...gifter }) => gifter),
      viewers: viewers.list(),
      recentJoins: joins.slice(0, JOINS_SENT),
      serverNow: Date.now(),
    };
  }

  function send() {
    const since = Date.now() - likesTtlMs;
    dropSilent(likers, since);
    dropSilent(gifters, since);
    broadcast('tiktokStats', { stats: stats() });
  }

  function like(message: ShownMessage) {
    const user = message.user || 'anon';
    const liker = entryOf(likers, user, () => ({ user, count: 0, avatarUrl: null, lastAt: 0 }));
    liker.count += Math.max(1, positive(message.value));
    liker.lastAt = Date.now();
    liker.avatarUrl ??= pictureOf(message);
    viewers.touch(message);
    soon.request();
  }

  function join(message: ShownMessage) {
    const user = message.user || 'anon';
    const badges = Array.isArray(message.badges) ? message.badges : [];
    const entry = { user, avatarUrl: pictureOf(message), badges, joinedAt: Date.now() };
    joins = [entry, ...joins.filter(known => known.user !== user)].slice(0, JOINS_KEPT);
    viewers.touch(message);
    soon.request();
  }

  function gift(message: ShownMessage, weight = 0) {
    const user = message.user || 'anon';
    const platform = message.platform || 'unknown';
    const repeat = Math.max(1, positive(message.repeatCount) || positive(message.quantity));
    const gifter = entryOf(gifters, `${platform}:${user}`, () => ({
      user,
      platform,
      value: 0,
      count: 0,
      avatarUrl: null,
      lastAt: 0,
    }));
    gifter.value += weight || positive(message.coins) || positive(message.diamondCount) * repeat || repeat;
    gifter.count += repeat;
    gifter.lastAt = Date.now();
    gifter.avatarUrl ??= pictureOf(message);
    if (platform === 'tiktok') viewers.touch(message);
    soon.request();
  }

  const tiktokGifters = () => [...gifters.values()].filter(({ platform }) => platform === 'tiktok');

  return {
    like,
    join,
    gift,
    /** A chat line on TikTok. */
    chat(message: ShownMessage) {
      viewers.touch(message);
      soon.request();
    },
    stats,
    /** Also every 15 seconds: ageing must show without news, and it is the pages' only heartbeat. */
    send,
    /** A new stream starts with empty boards. */
    reset() {
      likers.clear();
      gifters.clear();
      viewers.clear();
      joins = [];
      send();
    },
    viewer: viewers.get,
    tiktokGifters,
    /** Highest first. */
    topTiktokGifters(count = 3, minCoins = 0): Gifter[] {
      const floor = Math.max(0, Math.floor(minCoins));
      return tiktokGifters()
        .filter(({ value }) => value >= floor)
        .sort((a, b) => b.value - a.value)
        .slice(0, Math.max(1, Math.floor(count)));
    },
    stop: soon.cancel,
  };
}
export type Supporters = ReturnType<typeof createSupporters>;
