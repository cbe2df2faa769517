import { setTimeout as wait } from 'node:timers/promises';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import { inTime } from '../../lib/inTime.ts';
import { entryOf, keepNewest } from '../../lib/maps.ts';
import { createSparingWarn } from '../../lib/sparingWarn.ts';
import { entriesOf, isGood } from '../twitchAuth.ts';
import { createOpenVotes } from './openVotes.ts';
import type { Patience } from './patience.ts';
import { createSpareRequests } from './spareRequests.ts';
import type { Ask } from './subscriptions.ts';
import type { Times } from './times.ts';

/** So many chatters are remembered. */
const PEOPLE_MAX = 5000;
/** As many people as one request may name. */
const BATCH = 100;
const FOLLOWER_TTL_MS = 10 * 60_000;

/** `followedAt` is 0 for who doesn't follow, and missing while nobody knows. */
type Follow = { isFollower: boolean; followedAt?: number };

/** What was learned about a channel and its chatters. It outlives a restart of the connection. */
export const createMemory = (channelId: string) => ({
  /** Twitch's user id. */
  channelId,
  /** By a badge's set, a slash and its version. */
  badges: new Map<string, string>(),
  pictures: new Map<string, string>(),
  followers: new Map<string, { follow: Follow; at: number }>(),
  votes: createOpenVotes(),
});
type Memory = ReturnType<typeof createMemory>;

interface Deps {
  ask: Ask;
  memory: Memory;
  patience: Pick<Patience, 'watch'>;
  times: Pick<Times, 'gatherMs' | 'lookupMs'>;
}

/** What records need to know beyond themselves. Answers are kept, so that a busy chat costs few requests. */
export function createLookups({ ask, memory, patience, times }: Deps) {
  const { channelId, badges, pictures, followers } = memory;
  const picturesUnderWay = new Map<string, Promise<string | null>>();
  const followersUnderWay = new Map<string, Promise<Follow>>();
  let batch: { ids: string[]; answer: Promise<void> } | null = null;
  const warn = createSparingWarn();

  const askSoon: Ask = path =>
    patience.watch(
      inTime(times.lookupMs, ask(path, { timeoutMs: times.lookupMs }), "Twitch didn't answer in time"),
    );

  const askIfSpare = createSpareRequests(askSoon);

  function keepPicture(id: string, url: string) {
    pictures.delete(id);
    pictures.set(id, url);
    keepNewest(pictures, PEOPLE_MAX);
  }

  /** People who arrive together share a request. */
  function startBatch() {
    const ids: string[] = [];
    async function answer() {
      await wait(times.gatherMs);
      if (batch?.ids === ids) batch = null;
      try {
        const answer = await askIfSpare(`/users?${ids.map(id => `id=${encodeURIComponent(id)}`).join('&')}`);
        for (const person of answer ? entriesOf(answer) : []) {
          const url = toText(own(person, 'profile_image_url'));
          if (url) keepPicture(toText(own(person, 'id')), url);
        }
      } catch {
        // Their lines go without a picture.
      }
    }
    return { ids, answer: answer() };
  }

  async function askForPicture(id: string) {
    if (!batch || batch.ids.length >= BATCH) batch = startBatch();
    batch.ids.push(id);
    await batch.answer;
    picturesUnderWay.delete(id);
    return pictures.get(id) ?? null;
  }

  function keepFollow(id: string, follow: Follow) {
    followers.delete(id);
    followers.set(id, { follow, at: performance.now() });
    keepNewest(followers, PEOPLE_MAX);
    return follow;
  }

  async function askForFollower(id: string) {
    const older = followers.get(id)?.follow;
    try {
      const query = new URLSearchParams({ broadcaster_id: channelId, user_id: id });
      const answer = await askIfSpare(`/channels/followers?${query}`);
      // Nobody knows, and the next line asks again. Who wasn't asked about isn't shut out.
      if (!answer || !isGood(answer)) return older ?? { isFollower: !answer };
      const [found] = entriesOf(answer);
      const since = Date.parse(toText(own(found, 'followed_at')));
      return keepFollow(id, { isFollower: Boolean(found), followedAt: found ? since || undefined : 0 });
    } catch (error) {
      warn('[twitchEvents] follower lookup failed:', (error as Error).message);
      // Better read a stranger aloud than fall silent for everyone while Twitch is away.
      return older ?? { isFollower: true };
    } finally {
      followersUnderWay.delete(id);
    }
  }

  return {
    badgeUrl: (key: string) => badges.get(key),

    /** Title and category of the channel; nothing when Twitch doesn't tell. */
    async channelInfo() {
      const path = `/channels?broadcaster_id=${encodeURIComponent(channelId)}`;
      const [channel] = await askSoon(path).then(entriesOf, () => []);
      if (!channel) return {};
      const text = (name: string) => toText(own(channel, name));
      return {
        title: text('title'),
        gameName: text('game_name'),
        game_name: text('game_name'),
        gameId: text('game_id'),
        language: text('broadcaster_language'),
      };
    },

    /** A channel's own badges replace everybody's. */
    async loadBadges() {
      const channel = encodeURIComponent(channelId);
      for (const path of ['/chat/badges/global', `/chat/badges?broadcaster_id=${channel}`]) {
        for (const set of entriesOf(await ask(path))) {
          for (const version of itemsOf(own(set, 'versions'))) {
            const sizes = ['image_url_2x', 'image_url_1x', 'image_url_4x'];
            const url = sizes.map(size => toText(own(version, size))).find(Boolean);
            if (url) badges.set(`${toText(own(set, 'set_id'))}/${toText(own(version, 'id'))}`, url);
          }
        }
      }
    },

    picture(id: string): Promise<string | null> | string | null {
      if (!id) return null;
      return pictures.get(id) ?? entryOf(picturesUnderWay, id, () => askForPicture(id));
    },

    follow(id: string): Promise<Follow> | Follow {
      if (!id) return { isFollower: false };
      const known = followers.get(id);
      if (known && performance.now() - known.at < FOLLOWER_TTL_MS) return known.follow;
      return entryOf(followersUnderWay, id, () => askForFollower(id));
    },

    /** What is known of a chatter without asking. Better read a stranger aloud than fall silent for everyone. */
    soFar: (id: string) => ({
      avatarUrl: pictures.get(id) ?? null,
      ...(followers.get(id)?.follow ?? { isFollower: true }),
    }),

    /** Somebody has just followed, perhaps after a line that was looked up. */
    noteFollow: (id: string) => void keepFollow(id, { isFollower: true, followedAt: Date.now() }),
  };
}
export type Lookups = ReturnType<typeof createLookups>;
