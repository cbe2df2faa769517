import type {
  AppState,
  AutoModLogEntry,
  ChatEventLogEntry,
  HelloConfig,
  KickStats,
  ShownMessage,
  TiktokStats,
  TwitchStats,
} from '#shared/contract/hub.ts';
import type { MusicLogEntry, NowPlayingState, SongRequestView } from '#shared/contract/music.ts';
import type {
  InstagramSignIn,
  KickSignIn,
  SharedBot,
  SpotifySignIn,
  TwitchBotSignIn,
  TwitchSignIn,
  YoutubeSignIn,
} from '#shared/contract/signIns.ts';
import type { SpeechEngineState } from '#shared/contract/speech.ts';
import type { UpdatesSnapshot } from '#shared/contract/updates.ts';
import type { LiveState } from '#shared/live.ts';
import type { ConnectionStatus, PlatformEvent } from '#shared/records.ts';
import { DEFAULTS, type SettingsTree } from '#shared/settings/index.ts';
import { NO_PROFILES } from './profileEdits.ts';

/** One row of the chat list. */
export type ChatListItem = ShownMessage & {
  /** The page's own number of the row. */
  id: number;
  /** When the row was added, or last took in another gift of the same burst, on the page's own clock. */
  _coalescedAt: number;
  repeatCount?: number;
  /** Rises with every gift that the row takes in. */
  bumpSeq?: number;
  /** Pushed out by newer rows, and playing its exit. */
  exiting?: boolean;
  /** Came from the server's memory when the page connected. */
  _backfill?: boolean;
};

export type AlertItem = PlatformEvent & {
  id: string | number;
  at: number;
  /** When it came, on the page's own clock: the PC may correct the time of day by hours. */
  seenAt: number;
};

export interface JoinItem {
  id: number;
  user: string;
  avatarUrl: string | null;
}

/** Everything that the server tells a page of the app, as it stands before the server has said anything. */
export const START = {
  /** False until the server's settings are there, or can't be had. */
  loaded: false,
  settings: DEFAULTS.settings,
  /** The overlay profiles that the streamer is editing. */
  profiles: NO_PROFILES,
  /** A chat style that the preview shows while the streamer points at it; empty for the chosen one. */
  trialStyle: '',
  /** The preview of the carousel shows every tip at once. */
  showsAllTips: false,

  chat: [] as readonly ChatListItem[],
  /** The chat was cleared: its rows fade out, and are gone a moment later. */
  clearing: false,
  alerts: [] as readonly AlertItem[],
  /** Shown as an example while there is no chat yet. */
  samples: [] as readonly ChatListItem[],
  /** The newest viewers who joined on TikTok. */
  joins: [] as readonly JoinItem[],

  /** By platform. */
  statuses: {} as Readonly<Record<string, ConnectionStatus>>,
  /** What the streamer has saved per platform. */
  connections: DEFAULTS.connections as SettingsTree['connections'],
  /** Who is live, and how many watch. */
  liveState: null as LiveState | null,

  twitchAuth: {
    connected: false,
    user: null,
    fromAccount: false,
    hasClientId: false,
    eventsEnabled: true,
    missingScopes: [],
    optionalMissingScopes: [],
    tokenInvalid: false,
    botRejected: false,
  } as TwitchSignIn,
  twitchBotAuth: { connected: false, user: null } as TwitchBotSignIn,
  sharedBot: { configured: false, user: null } as SharedBot,
  spotifyAuth: {
    hasClientId: false,
    clientId: '',
    clientIdOverride: false,
    connected: false,
    user: null,
    problem: '',
    waitsUntil: 0,
    playerWaitsUntil: 0,
  } as SpotifySignIn,
  youtubeAuth: {
    hasClientId: false,
    clientId: '',
    clientIdOverride: false,
    ownRequired: false,
    hasClientSecret: false,
    eventsEnabled: true,
    user: null,
    connected: false,
    fromAccount: false,
    authExpired: false,
    liveChat: null,
  } as YoutubeSignIn,
  instagramAuth: { connected: false, user: null, obtainedAt: 0 } as InstagramSignIn,
  kickAuth: {
    configured: false,
    hasClientId: false,
    hasSecret: false,
    connected: false,
    fromAccount: false,
    user: null,
    followEventsActive: false,
    canEditStreamInfo: false,
    authExpired: false,
  } as KickSignIn,
  kofi: {
    reached: false,
    enabled: true,
    tokenConfigured: false,
    acceptDonation: true,
    acceptSubscription: true,
    acceptShopOrder: false,
    acceptCommission: false,
  } as NonNullable<HelloConfig['kofi']>,

  tiktokStats: {
    totalLikes: 0,
    totalJoins: 0,
    top: [],
    topGifts: [],
    viewers: [],
    recentJoins: [],
    recentLiker: null,
  } as Omit<TiktokStats, 'serverNow'>,
  twitchStats: { chatters: [], chattersTotal: 0, viewerCount: 0, live: false } as Omit<
    TwitchStats,
    'serverNow'
  >,
  kickStats: {
    chatters: [],
    chattersTotal: 0,
    viewerCount: 0,
    live: false,
    channel: null,
  } as Omit<KickStats, 'serverNow' | 'startedAt'>,

  /** Conditions of tips and overlays, by their key. */
  flags: { always: true } as AppState['flags'],
  /** The condition types that the tip editor offers. */
  manifest: null as readonly unknown[] | null,
  triggerTypes: [] as readonly unknown[],

  chatEventsLog: [] as readonly ChatEventLogEntry[],
  autoModLog: [] as readonly AutoModLogEntry[],
  /** What became of song requests. */
  musicEventLog: [] as readonly MusicLogEntry[],
  /** Viewers' songs that play or wait. */
  musicRequests: [] as readonly SongRequestView[],
  nowPlaying: null as NowPlayingState | null,

  /** Whether the engine that reads chat aloud can speak. */
  ttsEngineDown: { state: 'ok' } as SpeechEngineState,

  /** Newer versions of the app and its OBS scripts. */
  updates: null as UpdatesSnapshot | null,
};

export type Live = { [Name in keyof typeof START]: (typeof START)[Name] };
