import type { SpotifySignIn } from './signIns.ts';
import type { TwitchReward } from './twitch.ts';

export interface Track {
  id: string;
  /** What Spotify's queue takes. */
  uri: string;
  name: string;
  /** All of them, joined. */
  artist: string;
  /** The main one first. */
  artists: string[];
  albumArt: string | null;
  durationMs: number;
  explicit: boolean;
  /** The release that was asked for, where Spotify may only play another one of the same song. */
  askedId?: string;
  /** The recording's number, which every release of it has. */
  isrc?: string;
  /** The viewer who asked for it. */
  requester?: string | null;
  platform?: string | null;
}

export interface PlayingTrack extends Track {
  isPlaying: boolean;
  progressMs: number;
}

export interface NowPlayingState {
  current: PlayingTrack | null;
  /** What comes next, in order. */
  queue: Track[];
}

/** A viewer's song that plays or still waits. The streamer's own songs are none. */
export interface SongRequestView {
  trackId: string;
  trackName: string;
  artist: string;
  requester: string;
  platform: string;
  albumArt: string | null;
  queuedAt: number;
  playing: boolean;
  /** The one that ends with the song. Empty where none does. */
  redemptionId: string;
}

/** What came of a command or a redeem. */
export type MusicEventKind =
  | 'queued'
  | 'nowPlaying'
  | 'requestsOff'
  | 'useRedeem'
  | 'audienceFollowers'
  | 'audienceSubs'
  | 'audienceMods'
  | 'usage'
  | 'cooldown'
  | 'perUserCap'
  | 'queueFull'
  | 'perUserStreamCap'
  | 'streamCap'
  | 'notConnected'
  | 'searchFailed'
  | 'notFound'
  | 'explicit'
  | 'alreadyQueued'
  | 'tooLong'
  | 'blockedArtist'
  | 'blockedKeyword'
  | 'blockedGenre'
  | 'noDevice'
  | 'noPremium'
  | 'queueFailed'
  | 'skipModOnly'
  | 'skipped'
  | 'skipFailed'
  | 'revoked'
  | 'revokeEmpty'
  | 'revokeFailed';

export type MusicEventVars = Record<string, string | number | boolean | null>;

export interface MusicLogEntry {
  /** Rises from 1 and survives a cleared log. */
  id: number;
  at: number;
  kind: MusicEventKind;
  user: string | null;
  platform: string | null;
  vars: MusicEventVars;
  /** Who could ask for songs at that moment. */
  audience: string;
}

export interface SongRequestSwitch {
  enabled: boolean;
  requestSource: 'chat' | 'redeem';
}

/** How song requests stand, for the page that explains refusals. */
export interface MusicState extends SongRequestSwitch {
  audience: string;
  playEnabled: boolean;
  redeemEnabled: boolean;
  platforms: Record<string, boolean>;
  queueOverall: number;
  /** 0 is no limit, here and below. */
  queueOverallMax: number;
  perUserMax: number;
  cooldownMs: number;
  perUserQueues: { user: string; count: number }[];
  cooldowns: { user: string; remainingMs: number }[];
  streamTotal: number;
  streamTotalMax: number;
  streamPerUserMax: number;
  maxDurationSec: number;
}

/** A viewer that the streamer makes up to try the rules. */
export interface PretendViewer {
  user: string;
  platform: string;
  role: string;
  isFollower: boolean;
  isSubscriber: boolean;
  isModerator: boolean;
}

export interface GateStep {
  label: string;
  pass: boolean;
  detail: string;
}

export interface InspectedTrack {
  /** From 0. */
  rank: number;
  name: string;
  artists: string;
  artistList: string[];
  uri: string;
  explicit: boolean;
  durationMs: number;
  albumArt: string | null;
  /** Of all its artists, each once. */
  genres: string[];
  /** Without tags where Last.fm couldn't be asked. */
  genresByArtist: { artist: string; tags: string[] | null }[];
}

export interface FoundArtist {
  id: string;
  name: string;
  genres: string[];
  popularity: number;
  avatar: string | null;
}

interface RewardAnswer {
  answer: { ok: true; reward: TwitchReward };
}
interface SpotifyAnswer {
  answer: { ok: true; spotifyAuth: SpotifySignIn };
}

export interface MusicRoutes {
  'GET /api/spotify/status': { answer: SpotifySignIn };
  /** The app's window shows the playing song. It says so every 20 seconds. */
  'POST /api/spotify/watching': { answer: { ok: true } };
  'POST /api/spotify/auth/start': { answer: { ok: true } };
  'POST /api/spotify/auth/complete': {
    body: { code: string; state: string };
    answer: { ok: true; user: SpotifySignIn['user'] };
  };
  'POST /api/spotify/auth/disconnect': SpotifyAnswer;
  /** The streamer's own Spotify app; an empty id goes back to the built-in one. */
  'POST /api/spotify/auth/client-id': SpotifyAnswer & { body: { clientId: string } };
  'GET /api/spotify/nowplaying': { answer: { ok: true; nowplaying: PlayingTrack | null } };
  'POST /api/spotify/skip': { answer: { ok: true } };
  'GET /api/spotify/search-artist': {
    query: { q: string; limit?: number };
    answer: { artists: FoundArtist[] };
  };
  /** Why a text finds what it finds. */
  'GET /api/spotify/debug-search': {
    query: { q: string };
    answer: {
      q: string;
      picked: Track | null;
      confidence: { qTokens: string[]; trackTokens: string[]; hits: number; ratio: number } | null;
      spotifyTop10: { rank: number; name: string; artists: string; popularity: number; uri: string }[];
    };
  };

  /** The channel-point reward by which viewers ask for songs. */
  'POST /api/music/redeem-reward/create': RewardAnswer & {
    body: { title?: string; cost?: number; prompt?: string; backgroundColor?: string };
  };
  /** `promptTemplate` still names the block lists that Twitch shows. */
  'GET /api/music/redeem-reward/current': {
    answer: { ok: true; reward: TwitchReward; promptTemplate: string };
  };
  'POST /api/music/redeem-reward/update': RewardAnswer & {
    body: { title?: string; cost?: number; prompt?: string; backgroundColor?: string };
  };
  'POST /api/music/redeem-reward/delete': { answer: { ok: true; cleared?: true } };
  'POST /api/music/redeem-reward/sync': { answer: { ok: true } };
  /** Those that this app made. */
  'GET /api/music/redeem-reward/list': { answer: { ok: true; rewards: TwitchReward[] } };
  'POST /api/music/redeem-reward/adopt': RewardAnswer & { body: { id: string } };

  'GET /api/music/state': { answer: MusicState };
  'GET /api/music/log': { answer: { entries: MusicLogEntry[] } };
  'POST /api/music/log/clear': { answer: { ok: true } };
  'POST /api/music/requests/reset-stream': { answer: { ok: true } };
  /** Asks the rules alone. */
  'POST /api/music/simulate': {
    body: PretendViewer;
    answer: { allowed: boolean; steps: GateStep[]; deniedBy: string | null };
  };
  /** A real request: the song is searched for and queued. */
  'POST /api/music/simulate-play': {
    body: PretendViewer & { query: string };
    answer: { handled: boolean; commandText: string; eventsFired: MusicLogEntry[] };
  };
  'POST /api/music/skip': { answer: { ok: true } };
  'GET /api/music/debug-inspect': {
    query: { q: string };
    answer: {
      q: string;
      /** What a request for the same text would queue. */
      picked: Track | null;
      /** The rule that would stop it. */
      refusedAs: MusicEventKind | null;
      results: InspectedTrack[];
      lastFmConfigured: boolean;
      blockedGenres: string[];
      blockedArtists: string[];
      blockedTitleKeywords: string[];
    };
  };
  'GET /api/lastfm/test': {
    query: { key: string };
    answer: { ok: boolean; reason: string; sampleTags?: string[] };
  };

  /** Control addresses: Stream Deck keys and links call them as they can. */
  'POST /api/music/requests/state': { answer: SongRequestSwitch };
  'POST /api/music/requests/toggle': { answer: SongRequestSwitch };
  'POST /api/music/requests/on': { answer: SongRequestSwitch };
  'POST /api/music/requests/off': { answer: SongRequestSwitch };
}

export interface MusicFrames {
  /** Null when the player is off, signed out or not wanted. */
  nowplaying: { nowplaying: NowPlayingState | null };
  /** The playing one first, then those that wait, the oldest first. */
  musicRequests: { requests: SongRequestView[] };
  musicEventLog: { entry: MusicLogEntry };
  musicEventLogCleared: object;
  /** The outcome of a command as one line, with the values of the event beside it. */
  cmdinfo: {
    event: MusicEventVars & {
      kind: MusicEventKind | 'error';
      user: string | null;
      text: string;
      timestamp: number;
    };
  };
}
