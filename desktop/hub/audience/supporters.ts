import type { ShownMessage, TiktokStats } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { coalesce } from '../../lib/coalesce.ts';
import { entryOf } from '../../lib/maps.ts';
import { isReal } from '../chat/road.ts';
import { createPresence, pictureOf } from './presence.ts';

const TOP = 10;
const JOINS_KEPT = 24;
const JOINS_SENT = 8;

interface Liker {
  user: string;
  count: number;
  avatarUrl: string | null;
  lastAt: number;
}
export interface Gifter extends Liker {
  platform: string;
  /** Coins, gifted subscriptions or US dollars: what the gifts weigh. */
  value: number;
}

interface Deps {
  broadcast: Broadcast;
  /** How long a liker or gifter stays on the boards after the last sign of life. */
  likesTtlMs: number;
  /** Somebody sees the stream, and no board holds a test. */
  isOnAir: () => boolean;
}

const positive = (value: unknown) => (typeof value === 'number' && value > 0 ? value : 0);

/** Highest first; of equals the earlier one. Sorting the likers of half an hour for ten rows would take far longer. */
function highest<T>(people: Iterable<T>, weigh: (person: T) => number, count: number): T[] {
  const best: T[] = [];
  for (const person of people) {
    const weight = weigh(person);
    let place = best.length;
    while (place > 0 && weigh(best[place - 1]!) < weight) place--;
    if (place === count) continue;
    best.splice(place, 0, person);
    if (best.length > count) best.pop();
  }
  return best;
}

function dropSilent(people: Map<string, { lastAt: number }>, since: number) {
  for (const [key, { lastAt }] of people) if (lastAt < since) people.delete(key);
}

/** TikTok's panels, and the biggest supporters of every platform on one board. */
export function createSupporters({ broadcast, likesTtlMs, isOnAir }: Deps) {
  const likers = new Map<string, Liker>();
  const gifters = new Map<string, Gifter>();
  const viewers = createPresence();
  let joins: TiktokStats['recentJoins'] = [];
  /** Rows that nobody but tests has made. */
  const tests = new WeakSet<object>();
  const soon = coalesce(send, viewers.frameGap);

  function stats(): TiktokStats {
    const [recentLiker = null] = highest(likers.values(), ({ lastAt }) => lastAt, 1);
    return {
      top: highest(likers.values(), ({ count }) => count, TOP),
      recentLiker,
      topGifts: highest(gifters.values(), ({ value }) => value, TOP).map(
        ({ lastAt: _, ...gifter }) => gifter,
      ),
      viewers: viewers.list(),
      recentJoins: joins.slice(0, JOINS_SENT),
      serverNow: Date.now(),
    };
  }

  function judge(row: object, isNew: boolean, message: ShownMessage) {
    if (isReal(message)) tests.delete(row);
    else if (isNew) tests.add(row);
  }
  function dropTests() {
    for (const people of [likers, gifters]) {
      for (const [key, row] of people) if (tests.has(row)) people.delete(key);
    }
    joins = joins.filter(row => !tests.has(row));
  }

  function send() {
    if (isOnAir()) dropTests();
    const since = Date.now() - likesTtlMs;
    dropSilent(likers, since);
    dropSilent(gifters, since);
    broadcast('tiktokStats', { stats: stats() });
  }

  function like(message: ShownMessage) {
    const user = message.user || 'anon';
    const liker = entryOf(likers, user, () => ({ user, count: 0, avatarUrl: null, lastAt: 0 }));
    judge(liker, liker.count === 0, message);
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
    judge(entry, true, message);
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
    judge(gifter, gifter.count === 0, message);
    gifter.value += weight || positive(message.coins) || positive(message.diamondCount) * repeat || repeat;
    gifter.count += repeat;
    gifter.lastAt = Date.now();
    gifter.avatarUrl ??= pictureOf(message);
    if (platform === 'tiktok') viewers.touch(message);
    soon.request();
  }

  function forgetTiktok() {
    for (const [key, { platform }] of gifters) if (platform === 'tiktok') gifters.delete(key);
    likers.clear();
    viewers.clear();
    joins = [];
    send();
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
    /** Also every 15 seconds: ageing must show without news, and windows hear by it that the app is there. */
    send,
    /** A new stream starts with empty boards. */
    reset() {
      gifters.clear();
      forgetTiktok();
    },
    /** TikTok is switched off: those who gave elsewhere stay. */
    forgetTiktok,
    viewer: viewers.get,
    tiktokGifters,
    /** Highest first. */
    topTiktokGifters(count = 3, minCoins = 0): Gifter[] {
      const floor = Math.max(0, Math.floor(minCoins));
      const enough = tiktokGifters().filter(({ value }) => value >= floor);
      return highest(enough, ({ value }) => value, Math.max(1, Math.floor(count)));
    },
    stop: soon.cancel,
  };
}
export type Supporters = ReturnType<typeof createSupporters>;
