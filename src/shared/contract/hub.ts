import type { LiveState } from '../live.ts';
import type { RegistrySnapshot } from '../platforms/capabilities.ts';
import type { PlatformId } from '../platforms/ids.ts';
import type { ChatLine, ConnectionStatus, MoneyAmount, PlatformEvent } from '../records.ts';
import type { SettingsTree } from '../settings/index.ts';
import type { StreamTotals } from '../streamTotals.ts';
import type { ModStep } from './bot.ts';
import type { FacebookReaderStatus } from './facebook.ts';
import type { MusicLogEntry, NowPlayingState, SongRequestView } from './music.ts';
import type { NotificationEntry, UnreadByCategory } from './notifications.ts';
import type { ObsStreamStatus } from './obs.ts';
import type { RelayStatus } from './relay.ts';
import type { SettingsFrames } from './settings.ts';
import type {
  InstagramSignIn,
  KickSignIn,
  SharedBot,
  SpotifySignIn,
  TwitchBotSignIn,
  TwitchSignIn,
  YoutubeSignIn,
} from './signIns.ts';
import type { SpeechEngineState } from './speech.ts';
import type { KofiView } from './tips.ts';
import type { WebhookTriggerType } from './webhookTriggers.ts';

/** What pages are shown: a removal never arrives as a message. */
export type ShownMessage = ChatLine | PlatformEvent;

/** One supporter event as the event list shows it: no message text, no ids of the platform. */
export interface RecentEvent {
  id: string;
  at: number;
  platform: string;
  eventClass: string;
  user: string;
  quantity: number;
  /** Older ones never had their worth in dollars. */
  money: Omit<MoneyAmount, 'usd'> | null;
  /** What the platform called it, for display only. */
  detail: string;
  test?: true;
}

export interface KnownStatus extends ConnectionStatus {
  updatedAt: number;
}

interface Liker {
  user: string;
  avatarUrl: string | null;
  count: number;
  lastAt: number;
}
export interface Viewer {
  user: string;
  avatarUrl: string | null;
  joinedAt: number;
}
export interface TiktokStats {
  /** Of this live, by TikTok's own count. */
  totalLikes: number;
  totalJoins: number;
  top: Liker[];
  recentLiker: Liker | null;
  /** The biggest supporters of every platform. */
  topGifts: { user: string; platform: string; value: number; count: number; avatarUrl: string | null }[];
  viewers: Viewer[];
  recentJoins: (Viewer & { badges: unknown[] })[];
  /** Pages work out "ago" texts against it. */
  serverNow: number;
}

export interface KickStats {
  chatters: Viewer[];
  chattersTotal: number;
  viewerCount: number;
  live: boolean;
  channel: string | null;
  /** 0 while offline. */
  startedAt: number;
  /** Kick stopped answering: the numbers are the last known ones. */
  stale?: boolean;
  serverNow: number;
}

export interface TwitchStats {
  chatters: { user: string; login: string }[];
  chattersTotal: number;
  hiddenCount?: number;
  viewerCount: number;
  anonymous?: number;
  live: boolean;
  title?: string;
  gameName?: string;
  /** Twitch's own time text. */
  startedAt?: string | null;
  stale?: boolean;
  serverNow: number;
}

/** One attempt to post in a platform's chat. */
export interface ChatEventLogEntry {
  /** Rises from 1 and survives a cleared log. */
  id: number;
  at: number;
  platform: string;
  user: string | null;
  kind: string;
  text: string;
  ok: boolean;
  error?: string;
}

/** One action of auto-moderation. */
export interface AutoModLogEntry {
  id: number;
  at: number;
  user: string | null;
  userName: string | null;
  userId: string | null;
  platform: string;
  /** The rule's key, and its name for people. */
  rule: string;
  ruleLabel: string;
  /** The viewer's how-manieth one; only where the ladder decided. */
  offense: number | null;
  action: ModStep;
  timeoutSec: number | null;
  text: string;
  messageId: string | null;
  aiCategory?: string;
  aiReason?: string;
  ok: boolean;
  error?: string;
}

/** Values that overlays put into texts; null while nothing is known. */
export interface AppVars {
  ttsGroup: string | null;
  channel: string | null;
  streamTitle: string | null;
  streamGame: string | null;
  streamUptime: string | null;
  viewerCount: number | null;
  nowPlaying: { track: string | null; artist: string | null } | null;
}
export interface AppState {
  /** Condition key to yes or no. A missing key has not been judged yet. */
  flags: Record<string, boolean>;
  vars: AppVars | Record<string, never>;
}

/** Each belongs to one feature. Null while that feature isn't there or couldn't be read. */
export interface HelloFeatures {
  obsStream: ObsStreamStatus | null;
  relayStatus: RelayStatus | null;
  ttsEngineDown: SpeechEngineState | null;
  twitchAuth: TwitchSignIn | null;
  twitchBotAuth: TwitchBotSignIn | null;
  sharedBot: SharedBot | null;
  spotifyAuth: SpotifySignIn | null;
  nowplaying: NowPlayingState | null;
  youtubeAuth: YoutubeSignIn | null;
  instagramAuth: InstagramSignIn | null;
  facebookStatus: FacebookReaderStatus | null;
  kickAuth: KickSignIn | null;
  kofi: KofiView | null;
  triggerTypes: WebhookTriggerType[] | null;
  musicRequests: SongRequestView[] | null;
  /** `manifest`: the condition types that the tip editor offers. */
  appState: (AppState & { manifest: unknown }) | null;
  musicEventLog: MusicLogEntry[] | null;
  notifications: NotificationEntry[] | null;
  notificationsUnread: (UnreadByCategory & { total: number }) | null;
}

/** The whole live state, as every page gets it first. A member that couldn't be read is null. */
export interface HelloConfig extends HelloFeatures {
  app: { version: string; packaged: boolean; sandbox: boolean } | null;
  platforms: RegistrySnapshot | null;
  liveState: LiveState | null;
  connections: SettingsTree['connections'] | null;
  settings: SettingsFrames['settings']['settings'] | null;
  tiktokStats: TiktokStats | null;
  twitchStats: TwitchStats | null;
  kickStats: KickStats | null;
  connStatus: Record<string, KnownStatus> | null;
  chatEventsLog: ChatEventLogEntry[] | null;
  autoModLog: AutoModLogEntry[] | null;
  /** Oldest first, each with its `_serverMsgId`. */
  recentChat: ShownMessage[] | null;
  /**
   * The highest number that newer records pushed out of `recentChat`. Later ones that it lacks were taken away, or
   * are likes and joins, which it never holds.
   */
  recentChatAfter: number | null;
  /** Of this stream, also what `recentChat` has no more room for. */
  streamTotals: StreamTotals | null;
}

export interface HubRoutes {
  'GET /api/platforms': { answer: { ok: true } & RegistrySnapshot };
  'GET /api/live-state': { answer: { ok: true } & LiveState };
  'GET /api/events/recent': { query: { limit?: number }; answer: { ok: true; events: RecentEvent[] } };
  'POST /api/events/recent/clear': { answer: { ok: true } };
}

export interface HubFrames {
  /** The first frame of every connection. A page that knows another `buildId` reloads itself. */
  hello: { buildId: string; config: HelloConfig };
  chat: { message: ShownMessage };
  /** Drawn only by an overlay that was opened with `preview=1`. */
  previewChat: { message: ShownMessage };
  /** One message, everything by one viewer, or the whole chat of a platform. */
  chatRemove: { platform: PlatformId; msgId: string | null; userId: string | null; all: boolean };
  /** Every chat list empties. */
  clear: object;
  /** Only what was made up leaves: the streamer has locked the tests. */
  clearTests: object;
  eventListClear: object;
  status: { status: ConnectionStatus };
  /** The platforms' saved switches, without their keys. */
  connections: { connections: SettingsTree['connections'] };
  liveState: { liveState: LiveState };
  appState: AppState;
  tiktokStats: { stats: TiktokStats };
  kickStats: { stats: KickStats };
  twitchStats: { stats: TwitchStats };
  chatEventsLog: { entry: ChatEventLogEntry };
  autoModLog: { entry: AutoModLogEntry };
  chatEventsLogCleared: object;
  autoModLogCleared: object;
  /** Three posts of the bot failed in a row, or the first one after that worked. */
  botStatus: { ok: true } | { ok: false; reason: string };
  triggerLog: { line: string; at: number };
  /** Several times a minute: whoever hears nothing else knows that the connection holds. */
  alive: object;
  /** The pre-stream check counts the overlays that answer with `preflightPong`. */
  preflightPing: { id: string };
}

/** What a page may ask for in place of every `chat` frame: platform events, without the lines of chat. */
export const EVENTS_ONLY = 'events';

/**
 * How a page asks, in the address of its connection, for `settingsEdits` in place of `settings` and `settingsOwned`. While
 * chat rushes by, such a page gets several `chat` frames in one piece, as a list.
 */
export const BY_EDITS = 'settings=edits';

/** Nobody sees the page: its frames may come in one piece every few seconds, as a list. */
export interface PageRests {
  type: 'pageRests';
  rests: boolean;
}

/** The answer to a ping. `client` is the page's own query. */
export interface PreflightPong {
  type: 'preflightPong';
  id: string;
  client: string;
}
