/** What a platform wouldn't tell is null, never 0. */
export interface NotConnected<P extends string> {
  ok: true;
  /**
   * `ok` is true here as well, so `ok` alone doesn't prove that there are numbers: check
   * `connected` before reading any of them.
   */
  connected: false;
  platform: P;
}
/**
 * What the three platforms' answers share. The literal `connected: true` sets them apart from
 * `NotConnected`, and `platform` tells them from each other, so a check of either field narrows a
 * union.
 */
interface Numbers<P extends string> {
  ok: true;
  connected: true;
  platform: P;
  fetchedAt: number;
  /** Asked before, and still fresh. */
  cached?: true;
}
/**
 * The stream's fields exist only in the branch where `live` is true, so code must test `live`
 * before it reads a title or a viewer count.
 */
type Live<Stream> = { live: false } | ({ live: true } & Stream);

export interface TwitchVideo {
  id: string;
  title: string;
  createdAt: string | null;
  publishedAt: string | null;
  /**
   * Plain seconds: one hour and two minutes is 3720 here, where YouTube's `duration` says
   * "PT1H2M".
   */
  durationSec: number;
  viewCount: number;
  /** With `%{width}` and `%{height}` in it. */
  thumbnailUrl: string;
  url: string | null;
}
/** Twitch doesn't list it any more. */
export interface SavedVideo {
  id: string;
  title: string;
  createdAt: string | null;
  durationSec: number;
  viewCount: number;
  url: string | null;
  /** Twitch has deleted it. */
  gone: boolean;
  /** A path of this server. */
  thumbnailUrl: string | null;
}
export interface Cheerer {
  user: string;
  userId: string;
  score: number;
  rank: number;
}

export interface TwitchNumbers extends Numbers<'twitch'> {
  followerCount: number | null;
  recentFollowers: { user: string; userId: string; followedAt: string }[];
  /** By day in UTC. */
  followerHistory: { ts: number; newFollowers: number }[];
  live: Live<{
    title: string;
    gameName: string;
    viewerCount: number;
    startedAt: string;
    thumbnailUrl: string;
    language: string;
  }>;
  channel: {
    broadcasterLogin: string;
    broadcasterName: string;
    gameName: string;
    title: string;
    language: string;
  } | null;
  pastStreams: TwitchVideo[];
  /**
   * Null means that the count is unknown; a channel without subscribers has a `total` of 0
   * instead.
   */
  subscribers: { total: number; points: number } | null;
  savedVods: SavedVideo[];
  topCheerers: Cheerer[];
  topCheerersYear: Cheerer[];
  topCheerersMonth: Cheerer[];
  /**
   * Each sum can be null by itself, so one missing period says nothing about the other two.
   */
  bitsTotals: {
    allTime: number | null;
    year: number | null;
    month: number | null;
    cheerersAllTime: number;
    /** There are more cheerers than Twitch lists. */
    approximate: boolean;
  };
}

export interface YoutubeNumbers extends Numbers<'youtube'> {
  channel: { title: string; description: string; publishedAt: string; thumbnailUrl: string | null } | null;
  /**
   * Null at two levels: the whole block can be missing, or a single count inside it. Check both
   * before calculating.
   */
  channelStats: {
    subscriberCount: number | null;
    viewCount: number | null;
    videoCount: number | null;
    hiddenSubCount: boolean;
  } | null;
  recentVideos: {
    id: string;
    title: string;
    publishedAt: string;
    thumbnailUrl: string | null;
    viewCount: number | null;
    likeCount: number | null;
    commentCount: number | null;
    /** As "PT1H2M". */
    duration: string | null;
    isLive: boolean;
    concurrentViewers: number | null;
  }[];
  live: Live<{
    videoId: string;
    title: string;
    startedAt: string | null;
    concurrentViewers: number | null;
    viewCount: number | null;
    likeCount: number | null;
  }>;
}

export interface KickNumbers extends Numbers<'kick'> {
  channel: { slug: string; name: string; bio: string; profileImage: string | null; verified: boolean };
  followerCount: number | null;
  /**
   * `startedAt` is a number here but a string for Twitch and YouTube, so convert before comparing
   * streams across platforms.
   */
  live: Live<{
    title: string;
    /** 0 when Kick doesn't say. */
    startedAt: number;
    viewerCount: number;
    categories: string[];
    thumbnailUrl: string | null;
    isMature: boolean;
  }>;
}
/**
 * The account is connected but its numbers couldn't be read. `ok: false` with `connected: true`
 * keeps this apart from `NotConnected`, which has them the other way round.
 */
interface Unread<P extends string> {
  ok: false;
  connected: true;
  platform: P;
  error: string;
}

/**
 * `savedVods` is in both branches, so saved videos can be listed without a connection to Twitch.
 */
export type TwitchAnswer = TwitchNumbers | (NotConnected<'twitch'> & { savedVods: SavedVideo[] });
export type YoutubeAnswer = YoutubeNumbers | (NotConnected<'youtube'> & { reason?: string });
export type KickAnswer = KickNumbers | NotConnected<'kick'> | Unread<'kick'>;

interface Forced {
  /** "1" asks the platform anew. */
  force?: string;
}
/**
 * Wraps each platform separately, so one failure leaves the other two readable and the outer `ok`
 * true. For Kick, `ok: false` can also be `Unread`; only that one has `connected`.
 */
type OrFailure<T> = T | { ok: false; error: string };

export interface PlatformNumberRoutes {
  'GET /api/platform-analytics/twitch': { query: Forced; answer: TwitchAnswer };
  'GET /api/platform-analytics/youtube': { query: Forced; answer: YoutubeAnswer };
  'GET /api/platform-analytics/kick': { query: Forced; answer: KickAnswer };
  'GET /api/platform-analytics/all': {
    query: Forced;
    answer: {
      ok: true;
      twitch: OrFailure<TwitchAnswer>;
      youtube: OrFailure<YoutubeAnswer>;
      kick: OrFailure<KickAnswer>;
      fetchedAt: number;
      /** 0 when no platform told anything. */
      oldestFetchedAt: number;
      cacheTtlMs: number;
    };
  };
  'POST /api/platform-analytics/cache-clear': { answer: { ok: true } };
  /** A picture. */
  'GET /api/twitch-vods/:id/thumb': { answer: undefined };
}
