import type { RelayDestination } from '#shared/relay/destinations.ts';
import type { VideoSchedule } from '#shared/relay/schedules.ts';

/**
 * Every section that pages edit. Open until the defaults name each member: read what you need with the rules of
 * `#shared/settings/rules.ts`.
 */
// biome-ignore lint/suspicious/noExplicitAny: the sections' own types take this place as they land
export type Settings = Record<string, any>;

export interface Meta {
  schemaVersion: number;
  /** The version that made this config; empty for one older than the field. */
  firstVersion: string;
  /** Milliseconds; 0 when nobody knows. */
  firstRunAt: number;
}

export interface Tokens {
  access_token: string;
  refresh_token?: string;
  /** Seconds from `obtained_at`. */
  expires_in?: number;
  obtained_at?: number;
  scope?: string | string[];
  /** The Sendaro account's connection that these were borrowed from. */
  fromAccount?: string;
}

/** What a platform says of the signed-in account; each platform has its own fields. */
export interface SignedInUser {
  [field: string]: unknown;
}

interface SignIn {
  tokens: Tokens | null;
  user: SignedInUser | null;
}

export interface InstagramSession {
  sessionid: string;
  dsUserId?: string;
  csrfToken?: string;
  cookieJarJson?: string;
  obtainedAt?: number;
}

export interface SignIns {
  twitchAuth: SignIn & { clientId: string; eventsEnabled: boolean };
  /** The separate bot account, when the streamer signed one in. */
  twitchBotAuth: SignIn;
  spotifyAuth: SignIn & { clientId: string };
  youtubeAuth: SignIn & { clientId: string; clientSecret: string; eventsEnabled: boolean };
  instagramAuth: { session: InstagramSession | null; user: SignedInUser | null };
  kickAuth: SignIn & { clientId: string; clientSecret: string; subscriptionId: string | null };
}

export interface Connection {
  enabled: boolean;
  [field: string]: unknown;
}

export interface Connections {
  twitch: Connection & { channel: string };
  tiktok: Connection & {
    username: string;
    /** The streamer's own key for the signing service. */
    signApiKey?: string;
    pageCaptureEnabled?: boolean;
    pageSignedInOnce?: boolean;
  };
  kick: Connection & { channel: string };
  youtube: Connection;
  instagram: Connection;
  facebook: Connection & { target: string };
  rumble: Connection;
}

export interface KofiSlice {
  verificationToken: string;
  enabled: boolean;
  acceptDonation: boolean;
  acceptSubscription: boolean;
  acceptShopOrder: boolean;
  acceptCommission: boolean;
}

export type TipProvider = 'streamlabs' | 'streamelements' | 'tipeee' | 'fourthwall';
export type Donations = Record<TipProvider, { enabled: boolean; token: string }>;

export interface BrbScreen {
  file: string;
  source?: string;
  name?: string;
  /** The picture and sound that the clip was made to match. */
  made?: unknown;
  at?: number;
}

export interface RelayVideo {
  id: string;
  name: string;
  /** The streamer's own file. */
  source: string;
  /** The app's prepared copy. */
  file: string;
  seconds: number;
  made: { width: number; height: number; fps: number; sampleRate: number; channelCount: number } | null;
  converted: boolean;
  bytes: number;
  at: number;
  trimIn: number;
  trimOut: number;
  audio: boolean;
  imported: boolean;
}

export interface VideoPlan {
  ids: string[];
  loop: boolean;
  startAt: number;
  tagTitle: boolean;
}

export interface CloudSignIn {
  url: string;
  email: string;
  /** Empty when signed out. */
  token: string;
}

export interface RelaySlice {
  destinations: RelayDestination[];
  /** OBS's own stream settings from before it was pointed at the relay, key included. */
  obsBackup: Record<string, unknown> | null;
  brb: BrbScreen | null;
  videos: RelayVideo[];
  videoSchedules: VideoSchedule[];
  /** The single start of older versions. */
  videoPlan: VideoPlan | null;
  cloud: CloudSignIn | null;
}

/** The whole of `config.json`. Only `settings` ever reaches a page, and only masked. */
export interface Tree extends SignIns {
  meta: Meta;
  connections: Connections;
  rumble: { apiUrl: string };
  kofi: KofiSlice;
  donations: Donations;
  relay: RelaySlice;
  settings: Settings;
}
