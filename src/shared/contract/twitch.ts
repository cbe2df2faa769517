import type { TwitchBotSignIn, TwitchSignIn, ViaAccount } from './signIns.ts';

/** Named as Twitch names them. */
export interface TwitchChatModes {
  emote_mode?: boolean;
  follower_mode?: boolean;
  /** In minutes. */
  follower_mode_duration?: number | null;
  slow_mode?: boolean;
  /** In seconds. */
  slow_mode_wait_time?: number | null;
  subscriber_mode?: boolean;
  unique_chat_mode?: boolean;
}

/** A channel-point reward as Twitch gives it. */
export interface TwitchReward {
  id: string;
  title: string;
  cost: number;
  [field: string]: unknown;
}

export interface RewardFields {
  title?: string;
  cost?: number;
  prompt?: string;
  backgroundColor?: string;
  requireInput?: boolean;
  /** Fulfilled at once: nothing of it can be refunded later. */
  skipQueue?: boolean;
  /** Of each limit, 0 takes it off and a blank changes nothing. */
  maxPerStream?: number | '' | null;
  maxPerUserPerStream?: number | '' | null;
  globalCooldownSec?: number | '' | null;
}

/** What a viewer redeemed and the streamer has not dealt with yet. */
export interface PendingRedemption {
  id: string;
  rewardId: string;
  rewardTitle: string;
  cost: number;
  user: string;
  userInput: string;
  redeemedAt: number;
}

export interface TwitchRoutes {
  'POST /api/twitch/auth/start': { answer: { ok: true; opened: true } | ViaAccount };
  /** The browser came back with an error instead of a key. */
  'POST /api/twitch/auth/declined': { body: { state: string; error: string }; answer: { ok: boolean } };
  'POST /api/twitch/auth/complete': {
    body: { access_token: string; state: string };
    answer: { ok: true; user: TwitchSignIn['user'] };
  };
  'POST /api/twitch/auth/disconnect': { answer: { ok: true; twitchAuth: TwitchSignIn } };
  /** The streamer's own bot account. */
  'POST /api/twitch/bot/auth/start': { answer: { ok: true } };
  'POST /api/twitch/bot/auth/disconnect': { answer: { ok: true; twitchBotAuth: TwitchBotSignIn } };
  'POST /api/twitch/events/toggle': {
    body: { enabled: boolean };
    answer: { ok: true; twitchAuth: TwitchSignIn };
  };

  'POST /api/twitch/chat/clear': { answer: { ok: true } };
  'GET /api/twitch/chat/settings': { answer: { ok: true; settings: TwitchChatModes | null } };
  'POST /api/twitch/chat/settings': {
    body: TwitchChatModes;
    answer: { ok: true; settings: TwitchChatModes | null };
  };

  /** Twitch lets the app change only what it made itself. */
  'GET /api/twitch/rewards': { answer: { manageable: TwitchReward[]; all: TwitchReward[] } };
  'POST /api/twitch/rewards': { body: RewardFields; answer: { ok: true; reward: TwitchReward } };
  'PATCH /api/twitch/rewards/:id': {
    body: RewardFields & { isEnabled?: boolean; isPaused?: boolean };
    answer: { ok: true; reward: TwitchReward | null };
  };
  'DELETE /api/twitch/rewards/:id': { answer: { ok: true } };

  'GET /api/twitch/redemptions': {
    answer: {
      ok: true;
      /** Oldest first. */
      pending: PendingRedemption[];
      managedRewards: number;
      /** Of the managed ones, those whose redemptions wait and those whose don't. */
      queuedRewards: number;
      skippingRewards: number;
      /** By title: Twitch didn't say what waits there. */
      failedRewards: string[];
    };
  };
  'POST /api/twitch/redemptions/:id': {
    body: { rewardId: string; status: 'FULFILLED' | 'CANCELED' };
    answer: { ok: true; status: string };
  };
}

export interface TwitchFrames {
  /** The page that waits for a sign-in can offer it again at once. */
  twitchAuthDeclined: { flow: 'user' | 'bot'; reason: 'declined' | 'failed' };
}
