/**
 * The records that travel from a connector to every page: a chat line, a platform event or a removal.
 * They are open: a platform may add fields of its own, and a reader ignores what it doesn't know.
 */
import type { PlatformId } from './platforms/ids.ts';

/** "bot" is the app's own account. */
export type Role = 'broadcaster' | 'mod' | 'vip' | 'sub' | 'member' | 'bot';

export type ChatFragment = { type: 'text'; text: string } | { type: 'emote'; text: string; url: string };

/** One badge in the shape that every platform's badges are brought to. */
export interface BadgeRef {
  /** May be empty when there is a picture. */
  id: string;
  label: string;
  url: string | null;
}

export interface MoneyAmount {
  /** Above 0. */
  value: number;
  /** Coins are TikTok's, Jewels YouTube's. */
  unit: 'bits' | 'coins' | 'jewels' | 'currency';
  /** Three letters in upper case; null for the others, and where the platform names none. */
  currency: string | null;
  /** What viewers pay for it in US dollars, about; 0 where nobody knows. */
  usd: number;
}

/** Fields that the platform layer adds beside the connector's own, never over them. */
interface CanonicalFields {
  schema?: number;
  /** What happened, whatever the platform calls it: "chat", "gift_sub", "tip" ... */
  eventClass?: string;
  platformMessageId?: string;
  platformUserId?: string;
  /** Lower case. */
  userLogin?: string;
  /** Gifted subscriptions, gifts of a combo, likes; else 1. */
  quantity?: number;
  money?: MoneyAmount;
  badgesNorm?: BadgeRef[];
}

/** Fields that the hub adds on the way to the pages. */
interface HubFields {
  /** Which of the streamer's accounts the record came from; empty for the first one. */
  channelId?: string;
  channelName?: string;
  /** A viewer's first line that the app knows: true for who is new, false for who was there before it. */
  firstTimeChatter?: boolean;
  /** The app has said this itself. */
  automatedEcho?: boolean;
  /** Of what the app has posted, for itself or as the streamer typed it: all copies of one line have the same. */
  echoGroup?: string;
  /** Where that line has come back from so far. */
  echoPlatforms?: string[];
  /** The chats that the streamer sent this line to, from the app. */
  sentTo?: string[];
  /** Rising number of the record in the recent-chat buffer, never given twice while the app runs. */
  _serverMsgId?: number;
  /** Shown before the last restart. */
  _restored?: boolean;
  /** Made by a test route; never counts for goals, timers or labels. */
  simulated?: boolean;
  /** Drawn only by an editor's own preview. */
  previewOnly?: boolean;
  _test?: boolean;
}

interface Common extends CanonicalFields, HubFields {
  platform: PlatformId;
  timestamp?: number;
  [platformField: string]: unknown;
}

export interface ChatLine extends Common {
  kind?: 'chat';
  user: string;
  userName?: string;
  role?: Role | null;
  avatarUrl?: string | null;
  text: string;
  /** Whom it answers by the platform's own button, which puts "@" and this name before the text. */
  replyTo?: string;
  fragments?: ChatFragment[];
  badges?: unknown[];
  isSubscriber?: boolean;
  isModerator?: boolean;
  isVip?: boolean;
  isBroadcaster?: boolean;
  isFollower?: boolean;
  /** Twitch: since when; 0 for who doesn't follow. */
  followedAt?: number;
  userId?: string;
  youtubeChannelId?: string | null;
  messageId?: string;
  msgId?: string | null;
  bits?: number;
  /** A single emote that the viewer paid to show huge. */
  gigantify?: boolean;
  rewardId?: string;
  /** The chat copy of a redemption; the redemption itself arrives as an event. */
  isRedemptionEcho?: boolean;
  /** In a chat that streamers share: the other one whose viewer wrote it. The name isn't always told. */
  sourceChannelId?: string;
  sourceChannelName?: string;
}

export interface PlatformEvent extends Common {
  kind: 'event';
  /** snake_case, such as "stream_online". */
  type: string;
  user?: string | null;
  value?: string | number | null;
  id?: string | number;
  /** By which a moderator removes what the viewer wrote with it, where the platform tells no message id. */
  wordsId?: string;
}

/** One message (`msgId`), everything by one viewer (`userId` alone), or the whole chat (`all`). */
export interface ModerationRecord extends Common {
  kind: 'moderation';
  msgId?: string | null;
  userId?: string | null;
  all?: boolean;
}

export type ChatMessage = ChatLine | PlatformEvent | ModerationRecord;

export type ConnectionState =
  | 'idle'
  | 'connecting'
  | 'connected'
  | 'disconnected'
  | 'reconnecting'
  | 'error'
  | 'needs_auth'
  | 'waiting_for_live'
  | 'waiting_for_broadcast'
  | 'ended'
  | 'paused';

export interface ConnectionStatus {
  /** A platform's id, or "twitch_events" on its way from Twitch's event socket. */
  platform: string;
  state: ConnectionState;
  channel?: string | null;
  error?: string | null;
  /** The connector's raw error where `error` is a plain sentence. */
  detail?: string | null;
  /** "not_found", "offline", "sign_key", "access_denied", "quotaExceeded" or "rateLimitExceeded". */
  reason?: string | null;
  delayMs?: number;
  attempt?: number;
  /** The platform itself says whether a stream is on there, whether or not its chat is open. */
  live?: boolean;
  /** Since when; 0 where it doesn't say. */
  startedAt?: number;
  broadcastId?: string | null;
  liveChatId?: string | null;
  channelId?: string | null;
  backup?: boolean;
  /** The hub's own verdict: the connection keeps dropping, and chat sent meanwhile is lost. */
  unstable?: boolean;
  /** Drops within the last five minutes. */
  recentReconnects?: number;
}

/** All that a connector knows of the app. */
export interface ConnectorCallbacks {
  onChat: (message: ChatMessage) => void;
  onEvent: (event: PlatformEvent) => void;
  onStatus: (status: ConnectionStatus) => void;
  /** Twitch polls and predictions: the subscription type and Twitch's own event object. */
  onPoll?: (type: string, event: unknown) => void;
  onHype?: (type: string, event: unknown) => void;
}

/** An automation signal of one of the app's own engines. It never passes through chat. */
export interface EngineEvent {
  kind: 'event';
  type: string;
  platform: string;
  id?: number;
  [field: string]: unknown;
}
