/**
 * Everything of the settings tree outside `settings`: sign-ins, keys and what the simulcast keeps. Pages never
 * see these slices whole. Only `connections` goes to pages and into backups.
 */
import type { RelayDestination } from '../relay/destinations.ts';
import type { OutputFormat } from '../relay/output.ts';
import type { VideoSchedule } from '../relay/videoStartTimes.ts';

export const SCHEMA_VERSION = 6;

/** Bookkeeping. A config from before a field existed holds its empty value. */
export const meta = {
  schemaVersion: SCHEMA_VERSION,
  /** The app version that created this config. */
  firstVersion: '',
  firstRunAt: 0,
};

/** Per platform: whether its connector is on, and what it reads. Empty members mean the signed-in account. */
export const connections = {
  twitch: { enabled: false, channel: '' },
  tiktok: { enabled: false, username: '', signApiKey: '' } as {
    enabled: boolean;
    username: string;
    signApiKey: string;
    /** The page feed's switch; absent means on. */
    pageCaptureEnabled?: boolean;
    pageSignedInOnce?: boolean;
  },
  kick: { enabled: false, channel: '' },
  youtube: { enabled: false },
  instagram: { enabled: false },
  facebook: { enabled: false, target: '' },
  rumble: { enabled: false },
};

export interface Tokens {
  access_token: string;
  refresh_token?: string;
  expires_in?: number;
  obtained_at?: number;
  /** YouTube only, as is the next. */
  scope?: string;
  token_type?: string;
  /** The connection of the Sendaro account that these were borrowed from. */
  fromAccount?: string;
  /** Twitch only: the client that a borrowed key was made for. */
  clientId?: string;
}

/** What the connections of the Sendaro account keep beside a platform's own sign-in. */
const inAccount: {
  /** The connection that the streamer picked for this PC, by its id. */
  accountPick?: string | null;
  /** The streamer signed out: none of the account's connections is taken by itself. */
  accountOff?: boolean;
  /** Connections that are off on this PC alone, where the service can't switch them. */
  offIds?: string[];
  /** A sign-in that older versions put aside for a borrowed one. The last two are Kick's. */
  ownBackup?: {
    tokens: Tokens | null;
    user: object | null;
    subscriptionId?: string | null;
    scope?: string;
  } | null;
} = {};

export const twitchAuth = {
  ...inAccount,
  clientId: '',
  tokens: null as Tokens | null,
  user: null as { user_id: string; login: string; display_name: string } | null,
  eventsEnabled: true,
};

/** An optional second account that the bot posts from. It must be a moderator of the channel. */
export const twitchBotAuth = {
  tokens: null as Tokens | null,
  user: null as { user_id: string; login: string; display_name: string } | null,
};

export const spotifyAuth = {
  clientId: '',
  tokens: null as Tokens | null,
  user: null as { id: string; display_name: string; product: string } | null,
  /** Spotify ends a sign-in half a year later. 0: made before this was kept. */
  signedInAt: 0,
};

export const youtubeAuth = {
  ...inAccount,
  clientId: '',
  clientSecret: '',
  tokens: null as Tokens | null,
  user: null as {
    channelId: string;
    title: string;
    handle: string;
    avatarUrl: string;
    /** Null where the account lends the sign-in. */
    subscriberCount: number | null;
  } | null,
  eventsEnabled: true,
};

export interface InstagramSession {
  sessionid: string;
  dsUserId: string;
  csrfToken: string;
  obtainedAt: number;
}
export interface InstagramUser {
  id: string;
  username: string;
  fullName: string;
  avatarUrl: string;
}

/** Instagram has no app sign-in: the session's cookies are captured from its own login page. */
export const instagramAuth = {
  session: null as InstagramSession | null,
  user: null as InstagramUser | null,
};

export const kickAuth = {
  ...inAccount,
  clientId: '',
  clientSecret: '',
  tokens: null as Tokens | null,
  /** What Kick granted, separated by blanks. Empty for a sign-in from before this was kept. */
  scope: '',
  user: null as { userId: string; name: string; avatarUrl: string } | null,
  /** Kick's subscription for follows: its id, or "pending" when Kick named none. */
  subscriptionId: null as string | null,
};

/** The link carries a key, so it counts as a password and is only ever sent to Rumble. */
export const rumble = { apiUrl: '' };

export const kofi = {
  /** Webhooks without this token are dropped. */
  verificationToken: '',
  enabled: false,
  acceptDonation: true,
  acceptSubscription: true,
  acceptShopOrder: false,
  acceptCommission: false,
  /** A tip has come in since the token was saved: the way to this PC is there. */
  reached: false,
};

/** `reached`: the service has let the token in since it was saved, or has called the app with it, as Fourthwall does. */
export const donations = {
  streamlabs: { enabled: false, token: '', reached: false },
  streamelements: { enabled: false, token: '', reached: false },
  tipeee: { enabled: false, token: '', reached: false },
  fourthwall: { enabled: false, token: '', reached: false },
};

export interface RelayVideo {
  id: string;
  name: string;
  /** The streamer's own file, and the copy that the app prepared from it. */
  source: string;
  file: string;
  seconds: number;
  made: OutputFormat | null;
  converted: boolean;
  bytes: number;
  at: number;
  trimIn: number;
  trimOut: number;
  audio: boolean;
  imported: boolean;
}

/** The sign-in to the streamer's Sendaro account. Signed out keeps all but the token. */
export interface CloudSignIn {
  url: string;
  email: string;
  /** Empty while signed out. */
  token: string;
  /** The service's id of the account, which outlives a new e-mail address; empty when it names none. */
  account: string;
}

interface RelayBrb {
  file: string;
  source: string;
  name: string;
  made: OutputFormat | null;
  /** What the platforms took when it was made; null when they didn't mind. Missing from an older one. */
  mostKbps?: number | null;
  at: number;
}

export const relaySlice = {
  destinations: [] as RelayDestination[],
  /** It was on in a restored backup, which holds no platforms: it goes on with the first one. */
  startsWithPlatform: false,
  /** OBS's own stream settings, from before the app pointed OBS at the relay. */
  obsBackup: null as Record<string, unknown> | null,
  /** The clip that viewers see while the streamer's connection is down. */
  brb: null as RelayBrb | null,
  videos: [] as RelayVideo[],
  videoSchedules: [] as VideoSchedule[],
  /** The single scheduled start of older versions. */
  videoPlan: null as { ids: string[]; loop: boolean; startAt: number; tagTitle: boolean } | null,
  /** The Sendaro cloud account that the app is signed in to. */
  cloud: null as CloudSignIn | null,
};
