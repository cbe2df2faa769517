import type { MoneyAmount } from '../records.ts';

/** One line of the monthly logs. A key without a value is left out. */
export interface MetricsEventRow {
  /** The PC's clock when it was recorded. */
  at: number;
  /** Its place among the others, where that clock had just been put back. */
  order?: number;
  /** The viewer's key: the platform, a colon, and the id or else the name in lower case. */
  k: string;
  p: string;
  u: string;
  id?: string;
  /** The channel that the connector was listening to, in lower case. */
  s?: string;
  /** "chat", or what happened. */
  t?: string;
  v?: unknown;
  coins?: number;
  /** A gift: its name and id, how often it was sent, and diamonds apiece. */
  gn?: string;
  gid?: number;
  rc?: number;
  dc?: number;
  bits?: number;
  viewers?: number;
  /** How many at once, and what was paid. Older rows only have `v`. */
  q?: number;
  money?: MoneyAmount;
  /** Their first line that was logged, of somebody who isn't new: they were there before the app, or on another PC. */
  known?: true;
  /** Of the whole text, which is kept cut. */
  len?: number;
  text?: string;
  /** Only in the logs of old versions. */
  simulated?: boolean;
  /** No test, of somebody known by name alone: old versions logged tests the same way. */
  real?: boolean;
}

/** What one viewer of one platform did over all streams. */
export interface ViewerStats {
  platform: string;
  user: string;
  /** Empty for who is known by name alone. */
  userId: string;
  firstSeen: number;
  lastSeen: number;
  /** When they wrote for the first time ever, and last; 0 for who never did. */
  firstChat: number;
  lastChat: number;
  chats: number;
  textChars: number;
  /** Like events, and the hearts in them. */
  likes: number;
  likesTotal: number;
  gifts: number;
  coinsTotal: number;
  tips: number;
  /** In US dollars, about. */
  tipsTotal: number;
  cheers: number;
  bitsTotal: number;
  raids: number;
  raidViewersTotal: number;
  subs: number;
  subMonthsTotal: number;
  giftSubs: number;
  giftSubsTotal: number;
  /** In US dollars, about. */
  superchatsTotal: number;
  follows: number;
  rewards: number;
  shares: number;
  joins: number;
  coinsByChannel: Record<string, number>;
  giftsByChannel: Record<string, number>;
  chatsByChannel: Record<string, number>;
  /** Every name seen, in lower case, the oldest first. */
  nameAliases: string[];
}

/** What some rows come to. */
export interface EventCounts {
  chats: number;
  likes: number;
  gifts: number;
  coins: number;
  bits: number;
  subs: number;
  giftSubs: number;
  tips: number;
  tipsValue: number;
  superchatsValue: number;
  follows: number;
  rewards: number;
  raids: number;
  shares: number;
  joins: number;
  /** Estimated, in US dollars. */
  profit: number;
}

export interface TimeseriesRow extends EventCounts {
  /** When the bucket begins. */
  ts: number;
  activeUsers: number;
}
export interface PlatformBreakdownRow extends EventCounts {
  platform: string;
  /** All rows. */
  events: number;
  /** Whoever did anything, and those of them who wrote. */
  uniqueUsers: number;
  chatters: number;
}

/** Weekday by hour, in UTC unless a time zone was asked for; Sunday is 0. */
export type Heatmap = number[][];

/** What somebody gave. */
export interface GivenAmounts {
  coins: number;
  bits: number;
  /** Their own ones, and those that they gifted. */
  subs: number;
  /** In US dollars, about. */
  tips: number;
  superchats: number;
}
export interface SupporterRow extends GivenAmounts {
  key: string;
  platform: string;
  user: string;
  /** Estimated, in US dollars. */
  value: number;
  /** The same as it was given; null when that was in several currencies. */
  tipped: MoneyAmount | null;
  superchatted: MoneyAmount | null;
  userId: string | null;
}
export interface OverviewPeople {
  from: number;
  to: number;
  supporters: SupporterRow[];
  regulars: number;
  newcomers: number;
  /** Newcomers after whose first stream somebody has written on another one. */
  couldComeBack: number;
  /** Newcomers who wrote again at least half a day later, and not on the same stream. */
  cameBack: number;
}

export interface ViewerListRow extends ViewerSearchRow {
  likes: number;
  joins: number;
}
export interface ViewerSearchRow extends GivenAmounts {
  platform: string;
  user: string;
  userId: string;
  chats: number;
  gifts: number;
  firstSeen: number;
  lastSeen: number;
}

export interface MetricsInsight {
  title: string;
  headline: string;
  subline: string;
  detail: string;
  kind: 'schedule' | 'money' | 'up' | 'down' | 'user';
  platform?: string;
  /** The last 14 days, the oldest first. */
  sparkline?: number[];
  /** In percent. */
  delta?: number;
}

/** Which rows count. */
interface MetricsRange {
  from?: string;
  /** Now without one. */
  to?: string;
  /** Names and ids with commas between them. */
  exclude?: string;
  /** "all", or another one than the streamer's own. */
  channel?: string;
}

interface Summary {
  ok: true;
  userCount: number;
  /** 0 before the totals were ever saved. */
  flushedAt: number;
  /** The month's log; null before this run's first row. */
  logPath: string | null;
  aggregatePath: string;
}

/** What came of counting everything anew. */
export interface RebuildResult {
  scannedFiles: number;
  scannedEvents: number;
  parseErrors: number;
  userCount: number;
  coinsTotalBefore: number;
  coinsTotalAfter: number;
  coinsTotalRecovered: number;
  durationMs: number;
}

interface Limited {
  limit?: string;
}

export interface ViewerMetricsRoutes {
  'GET /api/metrics/summary': { answer: Summary };
  'GET /api/metrics/user/:platform/:id': { answer: { ok: true; user: ViewerStats } };
  'GET /api/metrics/viewers/list': {
    query: Limited & { platform?: string; sort?: string; channel?: string };
    answer: { ok: true; rows: ViewerListRow[] };
  };
  'GET /api/metrics/users/search': {
    query: Limited & { q: string; platform?: string };
    answer: { ok: true; rows: ViewerSearchRow[] };
  };
  'GET /api/metrics/user-history/:platform/:identifier': {
    query: Limited & Omit<MetricsRange, 'exclude'> & { offset?: string };
    /** The newest first. `scanned`: all lines that were looked at. */
    answer: {
      ok: true;
      aggregate: ViewerStats | null;
      messages: MetricsEventRow[];
      total: number;
      scanned: number;
    };
  };
  'GET /api/metrics/top/:metric': {
    query: Limited & { platform?: string; channel?: string };
    answer: { ok: true; rows: (ViewerStats & { _metric: number })[] };
  };
  'GET /api/metrics/timeseries': {
    query: MetricsRange & { bucket?: string; platform?: string };
    answer: {
      ok: true;
      bucket: 'hour' | 'day' | 'week';
      from: number;
      to: number;
      platform: string | null;
      rows: TimeseriesRow[];
    };
  };
  'GET /api/metrics/platforms': {
    query: MetricsRange;
    answer: { ok: true; from: number; to: number; rows: PlatformBreakdownRow[] };
  };
  'GET /api/metrics/heatmap': {
    query: MetricsRange & { minEvents?: string };
    /** `sessions`: how often an hour had at least `minEvents`. */
    answer: { ok: true; from: number; to: number; minEvents: number; heatmap: Heatmap; sessions: Heatmap };
  };
  'GET /api/metrics/overview': {
    /** `timeZone`: whose hours the heatmap is told in, such as "Asia/Kolkata". */
    query: MetricsRange & { timeZone?: string };
    answer: {
      ok: true;
      from: number;
      to: number;
      /** The window of the same length before it. */
      prevFrom: number;
      /** When the app first saw anybody; 0 while it hasn't. Of what was before, nobody can tell. */
      knownSince: number;
      platforms: PlatformBreakdownRow[];
      prevPlatforms: PlatformBreakdownRow[];
      heatmap: Heatmap;
      people: OverviewPeople;
      daily: { ts: number; chats: number; follows: number; profit: number }[];
    };
  };
  'GET /api/metrics/insights': {
    query: MetricsRange;
    answer: {
      ok: true;
      insights: MetricsInsight[];
      generatedAt: number;
      scopeChannel: string;
      /** Too little happened to say anything. */
      notEnough?: { activeDays: number; events: number };
    };
  };
  'POST /api/metrics/flush': { answer: Summary };
  'POST /api/metrics/rebuild': { answer: { ok: true } & (RebuildResult | { error: string }) };
}
