/*
 * Gathers what Twitch tells about the signed-in channel: followers, the running stream, past
 * videos, subscribers and bits. Most requests go out side by side; further follower pages and the
 * search for deleted videos come after, as they need the first answers. A request that brings
 * nothing leaves its part null or empty instead of failing the whole. The result passes through
 * the shared store, which keeps it just when the calls were complete and the question about the
 * running stream was answered.
 */
import type { Cheerer, TwitchAnswer, TwitchNumbers, TwitchVideo } from '#shared/contract/platformNumbers.ts';
import { isObject, own, textOrNull, toNumber, toText } from '#shared/settings/rules.ts';
import type { HelixResult } from '../../../connectors/twitchAuth.ts';
import { type Calls, createCalls, entriesOf, type LastAnswers } from '../calls.ts';
import type { TwitchVideos } from '../twitchVideos.ts';
import { KEPT_MS, type Kept } from './kept.ts';

const VOD_LOOKBACK = 20;
const FOLLOWER_PAGE = 100;
/**
 * Counts the first page too: at most 9 further calls, and 10 × 100 = 1000 followers.
 */
const FOLLOWER_HISTORY_PAGES = 10;
/**
 * A board that comes back with exactly this many entries marks the bits totals as approximate,
 * since more cheerers may stand below it.
 */
const CHEERERS_MAX = 100;
/** Before that Twitch's view count of a fresh video is far too low. */
const SETTLED_MS = 6 * 3_600_000;

interface Deps {
  kept: Kept;
  askTwitch: (path: string) => Promise<HelixResult>;
  /** The signed-in channel's; empty while nobody is signed in. */
  userId: () => string;
  videos: TwitchVideos;
}

/**
 * What can't be read as a number counts as 0, so NaN doesn't get into the sums.
 */
const number = (value: unknown) => toNumber(value) || 0;

/** "3h12m48s"; each part may be missing. */
function secondsOf(duration: unknown) {
  // "3h12m48s" gives 10800 + 720 + 48 = 11568. A missing part counts as 0, and so does a whole
  // text of another form, for which exec returns null.
  const [, hours, minutes, seconds] = /^(?:(\d+)h)?(?:(\d+)m)?(?:(\d+)s)?$/.exec(toText(duration)) ?? [];
  return number(hours) * 3600 + number(minutes) * 60 + number(seconds);
}

const videoOf = (video: unknown): TwitchVideo => ({
  id: toText(own(video, 'id')),
  title: toText(own(video, 'title')),
  createdAt: textOrNull(own(video, 'created_at')),
  publishedAt: textOrNull(own(video, 'published_at')),
  durationSec: secondsOf(own(video, 'duration')),
  viewCount: number(own(video, 'view_count')),
  thumbnailUrl: toText(own(video, 'thumbnail_url')),
  url: textOrNull(own(video, 'url')),
});

const followerOf = (follower: unknown) => ({
  user: toText(own(follower, 'user_name')),
  userId: toText(own(follower, 'user_id')),
  followedAt: toText(own(follower, 'followed_at')),
});

const cheererOf = (entry: unknown): Cheerer => ({
  user: toText(own(entry, 'user_name')),
  userId: toText(own(entry, 'user_id')),
  score: number(own(entry, 'score')),
  rank: number(own(entry, 'rank')),
});

function liveOf(stream: unknown): TwitchNumbers['live'] {
  if (!isObject(stream)) return { live: false };
  return {
    live: true,
    title: toText(stream.title),
    gameName: toText(stream.game_name),
    viewerCount: number(stream.viewer_count),
    startedAt: toText(stream.started_at),
    thumbnailUrl: toText(stream.thumbnail_url),
    language: toText(stream.language),
  };
}

function channelOf(channel: unknown): TwitchNumbers['channel'] {
  if (!isObject(channel)) return null;
  return {
    broadcasterLogin: toText(channel.broadcaster_login),
    broadcasterName: toText(channel.broadcaster_name),
    gameName: toText(channel.game_name),
    title: toText(channel.title),
    language: toText(channel.broadcaster_language),
  };
}

/** New followers by day of this PC, over as many pages as are worth the calls. */
async function followerHistory(
  calls: Calls,
  first: Awaited<ReturnType<Calls['ask']>>,
  ask: (after: string) => Promise<HelixResult>,
) {
  const days = new Map<number, number>();
  let page = first;
  // `read` is the number of the page in hand, starting at 1 for the one that was fetched already.
  // A null page ends the loop, and the days counted until then are still returned.
  for (let read = 1; page; read++) {
    for (const follower of entriesOf(page)) {
      const at = Date.parse(followerOf(follower).followedAt);
      // Midnight of that day in the PC's time zone, which serves as the key. A date that can't be
      // parsed gives NaN, fails the check below and isn't counted.
      const day = new Date(at).setHours(0, 0, 0, 0);
      // Some services write the year 1 for a day that they don't know.
      if (day > 0) days.set(day, (days.get(day) ?? 0) + 1);
    }
    const cursor = toText(own(own(page.body, 'pagination'), 'cursor'));
    // One page after the other, as the cursor for the next stands in the current one. No cursor
    // means that this was the last.
    page =
      cursor && read < FOLLOWER_HISTORY_PAGES
        ? await calls.ask(() => ask(cursor), `followers ${read}`)
        : null;
  }
  // Twitch lists the newest followers first; the days go out oldest first. Days without new
  // followers have no entry.
  return [...days].sort(([a], [b]) => a - b).map(([ts, newFollowers]) => ({ ts, newFollowers }));
}

export function createTwitchNumbers({ kept, askTwitch, userId, videos }: Deps) {
  async function read(id: string, last: LastAnswers) {
    const calls = createCalls(last);
    // The period is part of the name given to the call, so the three leaderboards don't go by the
    // same one.
    const ask = (path: string, query: Record<string, string>) =>
      calls.ask(
        () => askTwitch(`${path}?${new URLSearchParams(query)}`),
        // A stream may be over by now.
        path === '/streams' ? '' : `${path} ${query.period ?? ''}`,
      );
    // Null means that the board wasn't answered, while an empty list means that nobody cheered.
    // The totals below keep the two apart.
    const cheerers = (period: string) =>
      ask('/bits/leaderboard', { count: String(CHEERERS_MAX), period }).then(board =>
        board ? entriesOf(board).map(cheererOf) : null,
      );
    const followerPage = { broadcaster_id: id, first: String(FOLLOWER_PAGE) };
    const [followers, streams, channels, past, subscriptions, allTime, year, month] = await Promise.all([
      ask('/channels/followers', followerPage),
      ask('/streams', { user_id: id }),
      ask('/channels', { broadcaster_id: id }),
      ask('/videos', { user_id: id, first: String(VOD_LOOKBACK), type: 'archive' }),
      ask('/subscriptions', { broadcaster_id: id, first: '1' }),
      cheerers('all'),
      cheerers('year'),
      cheerers('month'),
    ]);
    // Starts from the follower page fetched above, so that page isn't asked for twice.
    const history = await followerHistory(calls, followers, after =>
      askTwitch(`/channels/followers?${new URLSearchParams({ ...followerPage, after })}`),
    );
    const listed = past ? entriesOf(past).map(videoOf) : null;
    // Not waited for, and skipped without an answer, so a failed request isn't taken for a channel
    // without videos.
    if (listed) void videos.remember(listed);
    const ids = new Set(listed?.map(video => video.id));
    // Has to finish before `videos.saved(ids)` is read below. Without a list of videos the set of
    // ids is empty.
    await videos.findDeleted(ids, query => calls.orNull(() => askTwitch(`/videos?${query}`)));
    // A video from five hours ago is still left out of `pastStreams`, but was already handed to
    // `remember` and is among the ids. One without a readable date stays in, because a comparison
    // with NaN is false.
    const settledBefore = Date.now() - SETTLED_MS;
    // The scores of a board added up: 0 for an empty one, null for one that wasn't answered.
    const sum = (board: Cheerer[] | null) => board?.reduce((total, { score }) => total + score, 0) ?? null;

    const numbers: TwitchNumbers = {
      ok: true,
      connected: true,
      platform: 'twitch',
      followerCount: followers && number(own(followers.body, 'total')),
      recentFollowers: entriesOf(followers).slice(0, 10).map(followerOf),
      followerHistory: history,
      live: liveOf(entriesOf(streams)[0]),
      channel: channelOf(entriesOf(channels)[0]),
      pastStreams: (listed ?? []).filter(({ createdAt }) => !(Date.parse(createdAt ?? '') > settledBefore)),
      subscribers: subscriptions && {
        total: number(own(subscriptions.body, 'total')),
        points: number(own(subscriptions.body, 'points')),
      },
      savedVods: videos.saved(ids),
      topCheerers: allTime ?? [],
      topCheerersYear: year ?? [],
      topCheerersMonth: month ?? [],
      bitsTotals: {
        allTime: sum(allTime),
        year: sum(year),
        month: sum(month),
        cheerersAllTime: allTime?.length ?? 0,
        approximate: allTime?.length === CHEERERS_MAX,
      },
      fetchedAt: Date.now(),
    };
    // Whoever isn't even told what runs has no working sign-in, and may have one in a minute.
    return { numbers, keepMs: calls.areComplete() && streams ? KEPT_MS : 0 };
  }

  return async (force: boolean): Promise<TwitchAnswer> => {
    const id = userId();
    // The saved videos are there without a sign-in too.
    if (!id) return { ok: true, connected: false, platform: 'twitch', savedVods: videos.saved() };
    // The id in the key keeps the numbers of different accounts apart.
    return kept.get(`twitch:${id}`, force, last => read(id, last));
  };
}
