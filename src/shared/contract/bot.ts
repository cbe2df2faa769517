/** The chat bot: what it posts, keeps and draws, and how chat is moderated. */

import type { Settings, SettingsPatch } from '../settings/index.ts';
import type { Switches } from '../settings/rules.ts';
import type { Permission } from '../settings/sendaroBot/commands.ts';
import type { AutoModLogEntry, ChatEventLogEntry } from './hub.ts';
import type { Failure } from './types.ts';

export interface PostChatResult {
  ok: boolean;
  /** Why it didn't go out. */
  error?: string;
  /** The platform gives apps no way to post. */
  unsupported?: boolean;
  notSignedIn?: boolean;
  /** Its chat opens with the next stream. */
  notOpen?: boolean;
  /** It holds a viewer's words that the streamer's filters take off. */
  filtered?: boolean;
  /** Nobody waited for it, and it found no room among what others wait for. */
  crowdedOut?: boolean;
}

export interface TwitchBotModStatus {
  signedIn: boolean;
  /** The shared bot is the one that posts, which takes a moderator. */
  needed: boolean;
  /** Null while Twitch has not told. */
  isMod: boolean | null;
  /** Of the shared bot. */
  login?: string;
  /** The streamer's own bot account, which posts where the shared one can't. Empty without one. */
  fallback?: string;
  error?: string;
}

// Moderation

export type ModStep = 'delete' | 'timeout' | 'ban' | 'warn';

/** What a rule does about a line. */
interface Penalty {
  /** The rule's name for people, and its key. */
  rule: string;
  ruleKey: string;
  action: ModStep;
  timeoutSec: number;
  /** The viewer's how-manieth one it would be; only where the ladder decides. */
  offense?: number;
}
type NoPenalty = { [K in keyof Penalty]?: null };

export type FilterVerdict =
  | { state: 'clean' }
  /** Nobody from `permitRole` on is moderated. */
  | { state: 'exempt'; permitRole: Permission }
  | ({ state: 'triggered' } & Penalty);

/** The part of the settings that decides what the language model is asked. */
type AiModOverrides = Partial<
  Pick<Settings['sendaroBot']['autoMod']['ai'], 'strictness' | 'categories' | 'customInstructions' | 'model'>
>;
export type AiVerdict = { flagged: false } | { flagged: true; category: string; reason: string };

interface ReplayedLine {
  at: number | null;
  /** The login. */
  user: string;
  role: string;
  text: string;
}
export type FilterReplayLine = ReplayedLine &
  (({ state: 'clean' | 'exempt' } & NoPenalty) | ({ state: 'triggered' } & Penalty));
export type AiReplayLine = ReplayedLine &
  (
    | { state: 'clean'; category: null; reason: null }
    | { state: 'triggered'; category: string; reason: string }
  );

interface Replay<Line> {
  state: 'ok';
  source: 'stream' | 'buffer';
  streamId: string | null;
  scanned: number;
  triggered: number;
  results: Line[];
}
/** Without a `streamId` the last lines of this run are taken. `onlyHits` is on unless it is false. */
interface ReplayRequest {
  streamId?: string;
  onlyHits?: boolean;
}

// Viewers

export interface Quote {
  /** The number that viewers type. */
  id: number;
  text: string;
  addedBy: string;
  /** The category that it was said in. */
  game: string;
  at: number;
}

export interface GiveawayRules {
  who: 'everyone' | 'subs';
  /** Null: every platform. One that isn't named may enter too. */
  platforms: Switches | null;
}

export interface GiveawayStatus {
  open: boolean;
  keyword: string;
  /** How many chances a subscriber has. */
  subLuck: number;
  rules: GiveawayRules;
  openedAt: number;
  /** It was running before the app was restarted. */
  restored: boolean;
  count: number;
  byPlatform: Record<string, number>;
  /** Their display names, in the order of entry. */
  entrants: string[];
  /** Viewers who typed the keyword and may not enter. */
  notEligible: number;
  lastWinner: string | null;
  winners: { name: string; platform: string }[];
  remaining: number;
}
/** With what the page can do about it now. */
export interface GiveawayView extends GiveawayStatus {
  /** The chats that a line can go to. */
  canAnnounce: string[];
  wheelOpen: boolean;
}
/** What became of a line in one chat; `error` is empty when it was sent. */
export interface AnnounceResult {
  platform: string;
  ok: boolean;
  error: string;
  /** It still waits for its turn: YouTube takes one line a minute. */
  waits?: true;
}

/** One viewer on one platform, as "twitch:12345". */
export interface LinkedViewer {
  viewer: string;
  login: string;
}
export interface Balance extends LinkedViewer {
  amount: number;
}
/** Somebody's balance, with all who are the same person. */
export interface PersonBalance extends Balance {
  viewers: LinkedViewer[];
}
/** Older versions kept one balance for everybody of a name: whether the others are the same person, the streamer knows. */
export interface Namesakes extends Balance {
  others: LinkedViewer[];
}

export interface BotRoutes {
  'POST /api/chat-events/send': {
    body: {
      platform: string;
      text: string;
      user?: string | null;
      channelId?: string;
      /** All chats that the line is for, each of which is asked by itself. */
      chats?: string[];
      /** As the bot posts by itself, and not as the streamer's own words. */
      asBot?: boolean;
    };
    answer: PostChatResult;
  };
  /** By platform, the milliseconds until a line that is sent now would go: each takes only so many. */
  'GET /api/chat-events/waits': { answer: { waits: Record<string, number> } };
  'GET /api/chat-events/log': { answer: { entries: ChatEventLogEntry[] } };
  'POST /api/chat-events/clear': { answer: { ok: true } };

  /** `ask=1` asks Twitch anew, at most every ten seconds. */
  'GET /api/bot/twitch-mod': { query: { ask?: '1' }; answer: TwitchBotModStatus };
  /** Posts it now, whatever its schedule says. */
  'POST /api/bot/timers/fire': { body: { id: string }; answer: PostChatResult };
  /** Where the account's own bot answers, and this app's stands down. Signed out, nothing more is known. */
  'GET /api/bot/cloud': {
    answer: {
      signedIn: boolean;
      covers: string[];
      running: boolean;
      email?: string;
      checkedAt?: number;
      error?: string;
    };
  };
  'POST /api/bot/cloud/import': { answer: { ok: true; imported: unknown } };
  /** Commands of another chat bot. `total` counts what was found, `skipped` what was there already. */
  'POST /api/import/commands': {
    body: {
      source?: 'nightbot' | 'streamelements' | 'streamlabs' | 'text';
      data?: unknown;
      /** Nightbot's list is fetched with it. */
      token?: string;
    };
    answer: {
      ok: true;
      imported: number;
      skipped: number;
      total?: number;
      /** Found, and no room left for them. */
      dropped?: number;
      /** Those that use what this bot doesn't have: they were added switched off. */
      off?: string[];
      message?: string;
    };
  };

  'GET /api/bot/quotes': { answer: { quotes: Quote[] } };
  'POST /api/bot/quotes': {
    body: { text: string; addedBy?: string; game?: string };
    answer: { ok: true; quote: Quote };
  };
  'DELETE /api/bot/quotes/:id': { answer: { ok: boolean } };
  'GET /api/bot/points/top': { query: { n?: number }; answer: { top: { login: string; amount: number }[] } };
  /** The highest balances, or those of whoever's name holds a text; and some that may be several people's. */
  'GET /api/bot/points/people': {
    query: { n?: number; name?: string };
    answer: { top: PersonBalance[]; namesakes: Namesakes[] };
  };
  'GET /api/bot/points/search': { query: { name: string }; answer: { found: LinkedViewer[] } };
  /** Viewers of several platforms are one person, or aren't. */
  'POST /api/bot/points/same': {
    body: { viewer: string; other: string; isSame: boolean };
    answer: { ok: true };
  };
  /** "kick:ann" means Kick's Ann, where there are several. */
  'POST /api/bot/points/adjust': {
    body: { login: string; set?: number; delta?: number };
    answer: { ok: true; balance: number; viewer: LinkedViewer };
  };

  'GET /api/bot/giveaway': { answer: GiveawayView };
  'POST /api/bot/giveaway/open': {
    body: { keyword?: string; subLuck?: number; who?: GiveawayRules['who']; platforms?: Switches | null };
    answer: GiveawayView & { announced: AnnounceResult[] };
  };
  'POST /api/bot/giveaway/close': { answer: GiveawayView };
  'POST /api/bot/giveaway/reset': { answer: GiveawayView };
  /** Answers when the wheel has come to rest and the chats were told that take a line at once. */
  'POST /api/bot/giveaway/draw': {
    body: { reveal?: boolean; announce?: boolean };
    answer:
      | {
          ok: true;
          winner: string;
          platform: string;
          announced: AnnounceResult[];
          revealed: boolean;
          /** Why the wheel didn't spin. */
          revealSkipped: string;
          remaining: number;
        }
      | Failure;
  };

  'GET /api/automod/log': { answer: { entries: AutoModLogEntry[] } };
  'POST /api/automod/clear': { answer: { ok: true } };
  'POST /api/automod/ai-test': { body: { text: string; overrides?: AiModOverrides }; answer: AiVerdict };
  /** Nobody is moderated. `off`: the rules don't run at the moment. */
  'POST /api/bot/automod/test': {
    body: {
      text: string;
      role?: string;
      /** Where it is written: not every chat tells who follows. */
      platform?: string;
      /** As the page shows them, saved or not. */
      autoMod?: NonNullable<SettingsPatch['sendaroBot']>['autoMod'];
    };
    answer: FilterVerdict & { off: boolean };
  };
  'POST /api/bot/automod/replay': {
    body: ReplayRequest;
    answer: Replay<FilterReplayLine> & { off: boolean };
  };
  'POST /api/bot/automod/ai-replay': {
    body: ReplayRequest & { overrides?: AiModOverrides; limit?: number };
    /** `available`: how many lines there were to judge. */
    answer: Replay<AiReplayLine> & { available: number };
  };
  'POST /api/mod/:action': {
    body: {
      platform: string;
      user?: string | null;
      userId?: string | null;
      messageId?: string | null;
      durationSec?: number;
      reason?: string;
      channelId?: string;
    };
    answer: { ok: true };
  };
  'GET /api/shield': { answer: { ok: true; active: boolean; config: Settings['shieldMode'] } };
  'POST /api/shield': { body: { enabled: boolean }; answer: { ok: true } & ShieldState };
}

export interface ShieldState {
  active: boolean;
  /** The steps that Twitch refused. */
  failed: string[];
}

export interface BotFrames {
  shieldMode: ShieldState;
}
