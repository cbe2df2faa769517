import type { MetricsEventRow } from './viewerMetrics.ts';

/** A minute in which chat went wild. */
export interface StreamMoment {
  at: number;
  count: number;
  /** How many times the usual minute. */
  intensity: number;
}

export interface SessionCounts {
  chats: number;
  events: number;
  gifts: number;
  coins: number;
  cheers: number;
  bits: number;
  subs: number;
  giftSubs: number;
  /** Subscriptions in all gifts. */
  giftSubsTotal: number;
  follows: number;
  raids: number;
  raidViewersTotal: number;
  tips: number;
  /** In US dollars, about. */
  tipsValue: number;
  shares: number;
  joins: number;
  rewards: number;
  superchats: number;
  /** In US dollars, about. */
  superchatsValue: number;
  members: number;
  firstTimeChatters: number;
  uniqueChatters: number;
  chatsByPlatform: Record<string, number>;
  /** Width of a bucket, and how many gaps between two lines fell into each; the last one takes all longer ones. */
  gapBucketsSec: number;
  gapBuckets: number[];
  longestGapMs: number;
  longestGapAt: number;
  sentiment: Record<Sentiment, number>;
  moments: StreamMoment[];
  topWords: { w: string; n: number }[];
  topEmotes: { e: string; n: number }[];
  tiktokJoiners: number;
  tiktokJoinersChatted: number;
}

export type Sentiment = 'positive' | 'neutral' | 'negative';
export type ModActions = Record<'delete' | 'timeout' | 'ban' | 'unban' | 'other', number>;

export interface KeyFact {
  label: string;
  value: string;
  trend: string;
}
export type AiSummary =
  /** The view count isn't final yet. */
  | { state: 'deferred' }
  | { state: 'pending'; startedAt: number }
  | { state: 'ready'; generatedAt: number; narrative: string; keyFacts: KeyFact[] }
  | { state: 'error'; error: string; failedAt: number }
  | { state: 'skipped'; reason: 'disabled' | 'no-api-key' };

export interface Away {
  from: number;
  to: number;
}

export interface StreamSession extends SessionCounts {
  id: number;
  startedAt: number;
  /** 0 while it runs. */
  endedAt: number;
  channel: string;
  /** What opened it; empty when it was started by hand. */
  platform: string;
  /** All that had it. Older versions kept none. */
  platforms?: readonly string[];
  /** Whom moderators removed for good, as "twitch:7". */
  banned?: readonly string[];
  title: string;
  game: string;
  modActions: ModActions;
  /** Of the view count of the stream's video on Twitch. */
  vodFinalState: 'pending' | 'settled' | 'no_vod';
  vodId: string | null;
  lastVodPollAt: number;
  lastSeenViewCount: number | null;
  /** Since when that count stands still. */
  stableSinceAt: number;
  finalViewCount: number | null;
  aiSummary: AiSummary;
  /** When the app was closed in between. */
  away?: readonly Away[];
  endedReason?: 'manual' | 'idle' | 'replaced' | 'stream_offline' | 'shutdown';
  isLive?: true;
}

/** What a window comes to, whether or not it was one stream. */
export type WindowSummary = StreamSession & { synthetic: true };

/** One stream as the streamer thinks of it, also when the app or OBS was restarted in between. */
export interface StreamListRow extends StreamSession {
  /** A try that went nowhere. */
  tiny: boolean;
  /** The ids of what was joined, the oldest first. */
  parts?: number[];
  synthetic?: true;
}

/** When a stream ran that the streamer has deleted since. */
export type DeletedStream = Pick<StreamSession, 'startedAt' | 'endedAt'>;

interface SideLogRow {
  at: number;
  /** 0 outside of every stream. */
  sessionId: number;
}
export interface ModActionRow extends SideLogRow {
  action: string;
  platform: string;
  user: string;
  userId: string;
  messageId: string;
  durationSec: number;
  reason: string;
  by: string;
  ok: boolean;
  error: string;
}
export interface ViewerCountRow extends SideLogRow {
  platform: string;
  count: number;
}
export interface TtsDispatchRow extends SideLogRow {
  engine: string;
  platform: string;
  user: string;
  durationMs: number;
  ok: boolean;
  error: string;
  textLen: number;
}
export interface ConnectorStateRow extends SideLogRow {
  platform: string;
  state: string;
  error: string;
  /** Of the connection that ended. */
  uptimeMs?: number;
}

interface Range {
  /** Wins over `from` and `to`. */
  sessionId?: string;
  from?: string;
  to?: string;
}
interface Filtered extends Range {
  platform?: string;
  limit?: string;
}
export interface Asked {
  ok: true;
  sessionId: number | null;
  from: number;
  to: number;
}

interface Person {
  platform: string;
  user: string;
  userId: string;
}
export interface GiftsSummary {
  totalCount: number;
  totalCoins: number;
  byGift: { name: string; count: number; coins: number }[];
  byUser: (Person & { count: number; coins: number })[];
  rows: (Person & {
    at: number;
    giftName: string;
    coins: number;
    repeatCount: number;
    diamondCount: number;
  })[];
}
export interface ChatBreakdown {
  byPlatform: Record<string, number>;
  firstTimersByPlatform: Record<string, number>;
  firstTimers: (Person & { firstAt: number; firstText: string; chatsInWindow: number })[];
}
export interface TimelineRow {
  /** Since the start of the window. */
  tOffset: number;
  chats: number;
  events: number;
  gifts: number;
  coins: number;
  subs: number;
  giftSubs: number;
  follows: number;
  raids: number;
  tips: number;
  cheers: number;
  bits: number;
  rewards: number;
  shares: number;
  joins: number;
  superchats: number;
  members: number;
  uniqueChatters: number;
}
export interface TranscriptRow {
  at: number;
  platform: string;
  user: string;
  /** Not of who is known by name alone. */
  userId?: string;
  text: string;
}
export interface SentimentRow extends TranscriptRow {
  sentiment: Sentiment;
  pos: number;
  neg: number;
}
export interface ChatterRow extends Person {
  /** The streamer or a bot, who close the list. */
  isNoViewer?: true;
  chats: number;
  firstAt: number;
  lastAt: number;
}
interface EngineStats {
  count: number;
  ok: number;
  avgMs: number;
  /** From 0 to 1. */
  successRate: number;
}
export interface TtsStats {
  count: number;
  successRate?: number;
  avgMs?: number;
  byEngine: Record<string, EngineStats>;
}
export interface ConnectorStats {
  connects: number;
  disconnects: number;
  errors: number;
  totalUptimeMs: number;
  longestUptimeMs: number;
}

interface CohortQuery {
  days?: string;
  /** Counts in streams instead of days. */
  streams?: string;
  asOf?: string;
}
export interface Cohorts {
  newCount: number;
  returningCount: number;
  loyalCount: number;
  lapsedCount: number;
  asOf: number;
  windowMs: number;
  streams: number;
  /** When the first of them began, and when the app first saw anybody. */
  from: number;
  knownSince: number;
}
export interface LapsedRow extends Person {
  chats: number;
  gifts: number;
  coinsTotal: number;
  lastSeen: number;
  daysSince: number;
}
export interface Lapsed {
  rows: LapsedRow[];
  regulars: number;
  /** There were no more streams than somebody has to miss. */
  isEarly: boolean;
}

export interface BroadcastNarrative {
  narrative: string;
  keyFacts: KeyFact[];
  /** Written before, from the same numbers. */
  cached: boolean;
  model: string;
  generatedAt: number;
  usage?: object;
}

interface Rows<T> {
  count: number;
  rows: T[];
}
interface Deleted {
  ok: true;
  deleted: number;
  /** Streams that still run. */
  skipped: number[];
}

export interface StreamAnalyticsRoutes {
  'GET /api/stream-analytics/sessions': {
    /** `limit`: "all" for every one that is kept. */
    query: { limit?: string; channel?: string; joined?: string };
    answer: { ok: true; sessions: (StreamSession | StreamListRow)[]; deleted: readonly DeletedStream[] };
  };
  'GET /api/stream-analytics/sessions/current': { answer: { ok: true; session: StreamSession | null } };
  'GET /api/stream-analytics/sessions/:id': { answer: { ok: true; session: StreamSession } };
  'DELETE /api/stream-analytics/sessions/:id': { answer: Deleted };
  'POST /api/stream-analytics/sessions/bulk-delete': { body: { ids: number[] }; answer: Deleted };
  'POST /api/stream-analytics/sessions/start': {
    body: { channel?: string; platform?: string; title?: string; game?: string };
    answer: { ok: true; id: number };
  };
  'POST /api/stream-analytics/sessions/end': { answer: { ok: true; id: number | null } };
  'POST /api/stream-analytics/sessions/:id/regenerate-summary': { answer: { ok: true } };

  /** With `format=text` a file. */
  'GET /api/stream-analytics/transcript': {
    query: Filtered & { format?: string };
    answer: Asked & Rows<TranscriptRow>;
  };
  'GET /api/stream-analytics/events': {
    query: Filtered & { type?: string };
    answer: Asked & Rows<MetricsEventRow>;
  };
  'GET /api/stream-analytics/gifts-summary': { query: Range; answer: Asked & GiftsSummary };
  'GET /api/stream-analytics/timeline': {
    query: Range & { bucketMs?: string };
    answer: Asked & { bucketMs: number; rows: TimelineRow[] };
  };
  /** `unbanned`: without those whom a moderator has removed for good. */
  'GET /api/stream-analytics/unique-chatters': {
    query: Range & { limit?: string; unbanned?: string };
    answer: Asked & Rows<ChatterRow>;
  };
  /** `limit`: how many of the first-timers are named. The most eager come first, or with `newest` the last one. */
  'GET /api/stream-analytics/chat-breakdown': {
    query: Range & { limit?: string; newest?: string };
    answer: Asked & ChatBreakdown;
  };
  'GET /api/stream-analytics/sentiment-messages': {
    query: Filtered & { label?: string };
    answer: Asked & { label: string | null } & Rows<SentimentRow>;
  };
  'GET /api/stream-analytics/mod-actions': {
    query: Filtered & { action?: string };
    answer: { ok: true } & Rows<ModActionRow>;
  };
  'GET /api/stream-analytics/viewer-counts': {
    query: Range & { platform?: string };
    answer: { ok: true } & Rows<ViewerCountRow>;
  };
  'GET /api/stream-analytics/tts': { query: Range; answer: { ok: true } & TtsStats };
  'GET /api/stream-analytics/connectors': {
    query: Range;
    answer: { ok: true; byPlatform: Record<string, ConnectorStats> };
  };

  'GET /api/stream-analytics/cohorts': { query: CohortQuery; answer: { ok: true } & Cohorts };
  'GET /api/stream-analytics/lapsed': {
    query: CohortQuery & { limit?: string };
    answer: { ok: true } & Lapsed;
  };
  'GET /api/stream-analytics/window-summary': {
    query: { from: string; to?: string };
    answer: { ok: true; summary: WindowSummary };
  };
  'POST /api/stream-analytics/broadcast-narrative': {
    body: {
      broadcast: object;
      analysis: object;
      from?: number;
      to?: number;
      prevFrom?: number;
      prevTo?: number;
      forceRefresh?: boolean;
    };
    answer: { ok: true } & BroadcastNarrative;
  };
  'POST /api/stream-analytics/poll-vod-settlement': {
    answer: { ok: true; polled: number; settled: number };
  };
}
