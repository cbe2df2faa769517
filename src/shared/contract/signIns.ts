import type { SettingsTree } from '../settings/index.ts';

type User<Record extends keyof SettingsTree> = SettingsTree[Record] extends { user: infer U } ? U : never;

/** A sign-in as pages see it: never a token. */
interface SignIn<Record extends keyof SettingsTree> {
  connected: boolean;
  user: User<Record>;
}

/** Pages offer a new sign-in when it is connected and a scope is missing, the key refused or the bot turned down. */
export interface TwitchSignIn extends SignIn<'twitchAuth'> {
  /** Borrowed from the Sendaro account. */
  fromAccount: boolean;
  hasClientId: boolean;
  eventsEnabled: boolean;
  missingScopes: readonly string[];
  /** Only their own features stay off. */
  optionalMissingScopes: readonly string[];
  /** Twitch refuses the key: it has run out or was revoked. */
  tokenInvalid: boolean;
  /** The shared bot can't use this sign-in. */
  botRejected: boolean;
}
export type TwitchBotSignIn = SignIn<'twitchBotAuth'>;
/** The service's bot, which the streamer makes a moderator. */
export interface SharedBot {
  configured: boolean;
  user: { login: string; display_name: string } | null;
}
export interface SpotifySignIn extends SignIn<'spotifyAuth'> {
  hasClientId: boolean;
  /** The Spotify app in use; empty when there is none. */
  clientId: string;
  /** It is the streamer's own. */
  clientIdOverride: boolean;
  /** This copy has an app of its own, which serves whoever enters none. */
  hasBuiltInApp: boolean;
  /** Why Spotify doesn't work, in plain words; empty while it does. */
  problem: string;
  /** No song can be requested before then; 0 while all is well. */
  waitsUntil: number;
  /** It doesn't tell what plays before then. */
  playerWaitsUntil: number;
}
/** The broadcast whose chat is followed. One that only YouTube's website shows yet has no live-chat id. */
export interface YoutubeLiveChat {
  liveChatId: string | null;
  broadcastId: string | null;
  channelId: string | null;
  /** Milliseconds; 0 while unknown. */
  startedAt: number;
}
export interface YoutubeSignIn extends SignIn<'youtubeAuth'> {
  hasClientId: boolean;
  /** The Google client in use; empty when there is none. */
  clientId: string;
  /** The streamer's own Google project is saved. */
  clientIdOverride: boolean;
  /** This build signs nobody in without a project of their own. */
  ownRequired: boolean;
  hasClientSecret: boolean;
  eventsEnabled: boolean;
  /** Borrowed from the Sendaro account. */
  fromAccount: boolean;
  /** Google turned the login down for good: only a new sign-in helps. */
  authExpired: boolean;
  liveChat: YoutubeLiveChat | null;
}
export interface InstagramSignIn extends SignIn<'instagramAuth'> {
  obtainedAt: number;
}
export interface KickSignIn extends SignIn<'kickAuth'> {
  /** All that named follows need is there: a client id, its secret and the service's relay. */
  configured: boolean;
  hasClientId: boolean;
  hasSecret: boolean;
  /** Borrowed from the Sendaro account. */
  fromAccount: boolean;
  /** Each follow arrives with its name. */
  followEventsActive: boolean;
  canEditStreamInfo: boolean;
  /** Only a new sign-in helps. */
  authExpired: boolean;
}

/** The sign-in goes on in the streamer's Sendaro account, whose page shows this code. */
export interface ViaAccount {
  ok: true;
  viaAccount: true;
  code: string;
}

/** Each view travels whole, after every change. */
export interface SignInFrames {
  auth: { twitchAuth: TwitchSignIn };
  twitchBotAuth: { twitchBotAuth: TwitchBotSignIn };
  spotifyAuth: { spotifyAuth: SpotifySignIn };
  youtubeAuth: { youtubeAuth: YoutubeSignIn };
  instagramAuth: { instagramAuth: InstagramSignIn };
  kickAuth: { kickAuth: KickSignIn };
}
