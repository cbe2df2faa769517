import type { ShownMessage, TiktokStats } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { coalesce } from '../../lib/coalesce.ts';
import { entryOf } from '../../lib/maps.ts';
import { viewerOf } from '../../platforms/index.ts';
import { isReal } from '../chat/road.ts';
import { createPresence, pictureOf } from './presence.ts';

const TOP = 10;
const JOINS_KEPT = 24;
const JOINS_SENT = 12;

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
  /** How long a liker stays on the board after the last like, and whatever a test put there. */
  likesTtlMs: number;
  /** Somebody sees the stream, and no board holds a test. */
  isOnAir: () => boolean;
}

const ANON = 'anon';
const NOTHING = { likes: 0, joins: 0 };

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
  let joins: { viewer: string; row: TiktokStats['recentJoins'][number] }[] = [];
  /** TikTok's own count of likes, and how often somebody came in. */
  let totals = { ...NOTHING };
  /** Rows that nobody but tests has made. */
  const tests = new WeakSet<object>();
  let tested = { ...NOTHING };
  const soon = coalesce(send, viewers.frameGap);

  function stats(): TiktokStats {
    const [recentLiker = null] = highest(likers.values(), ({ lastAt }) => lastAt, 1);
    return {
      totalLikes: totals.likes + tested.likes,
      totalJoins: totals.joins + tested.joins,
      top: highest(likers.values(), ({ count }) => count, TOP),
      recentLiker,
      topGifts: highest(gifters.values(), ({ value }) => value, TOP).map(
        ({ lastAt: _, ...gifter }) => gifter,
      ),
      viewers: viewers.list(),
      recentJoins: joins.slice(0, JOINS_SENT).map(({ row }) => row),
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
    joins = joins.filter(({ row }) => !tests.has(row));
    tested = { ...NOTHING };
  }

  function send() {
    if (isOnAir()) dropTests();
    const since = Date.now() - likesTtlMs;
    dropSilent(likers, since);
    for (const [key, gifter] of gifters) {
      if (tests.has(gifter) && gifter.lastAt < since) gifters.delete(key);
    }
    broadcast('tiktokStats', { stats: stats() });
  }

  function like(message: ShownMessage) {
    const user = message.user || ANON;
    const liker = entryOf(likers, viewerOf(message), () => ({ user, count: 0, avatarUrl: null, lastAt: 0 }));
    judge(liker, liker.count === 0, message);
    liker.user = user;
    const taps = Math.max(1, positive(message.value));
    liker.count += taps;
    if (!isReal(message)) tested.likes += taps;
    else totals.likes = positive(message.totalLikeCount) || totals.likes + taps;
    liker.lastAt = Date.now();
    liker.avatarUrl ??= pictureOf(message);
    viewers.touch(message);
    soon.request();
  }

  function join(message: ShownMessage) {
    const viewer = viewerOf(message);
    const badges = Array.isArray(message.badges) ? message.badges : [];
    const row = { user: message.user || ANON, avatarUrl: pictureOf(message), badges, joinedAt: Date.now() };
    judge(row, true, message);
    (isReal(message) ? totals : tested).joins++;
    joins = [{ viewer, row }, ...joins.filter(known => known.viewer !== viewer)].slice(0, JOINS_KEPT);
    viewers.touch(message);
    soon.request();
  }

  function gift(message: ShownMessage, weight = 0) {
    const user = message.user || ANON;
    const { platform } = message;
    const repeat = Math.max(1, positive(message.repeatCount) || positive(message.quantity));
    const gifter = entryOf(gifters, viewerOf(message) || `${platform}:`, () => ({
      user,
      platform,
      value: 0,
      count: 0,
      avatarUrl: null,
      lastAt: 0,
    }));
    judge(gifter, gifter.count === 0, message);
    gifter.user = user;
    gifter.value += weight || positive(message.coins) || positive(message.diamondCount) * repeat || repeat;
    gifter.count += repeat;
    gifter.lastAt = Date.now();
    gifter.avatarUrl ??= pictureOf(message);
    if (platform === 'tiktok') viewers.touch(message);
    soon.request();
  }

  function forgetLive() {
    likers.clear();
    joins = [];
    [totals, tested] = [{ ...NOTHING }, { ...NOTHING }];
  }
  function forgetTiktok() {
    for (const [key, { platform }] of gifters) if (platform === 'tiktok') gifters.delete(key);
    forgetLive();
    viewers.clear();
    send();
  }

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
    /** With empty boards. Whoever watches stays. */
    beginStream() {
      gifters.clear();
      forgetLive();
      soon.request();
    },
    /** The streamer wants all boards empty. */
    reset() {
      gifters.clear();
      forgetTiktok();
    },
    /** TikTok is switched off: those who gave elsewhere stay. */
    forgetTiktok,
    viewerNamed: viewers.named,
    /** What the sender of a message gave there. */
    gifterOf: (message: ShownMessage) => gifters.get(viewerOf(message)),
    /** Highest first. */
    topTiktokGifters(count = 3, minCoins = 0): Gifter[] {
      const floor = Math.max(0, Math.floor(minCoins));
      const isMeant = ({ platform, value }: Gifter) => platform === 'tiktok' && value >= floor;
      const enough = [...gifters.values()].filter(isMeant);
      return highest(enough, ({ value }) => value, Math.max(1, Math.floor(count)));
    },
    stop: soon.cancel,
  };
}
export type Supporters = ReturnType<typeof createSupporters>;
