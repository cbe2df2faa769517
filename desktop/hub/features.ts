import type { HelloFeatures } from '#shared/contract/hub.ts';
import type { ChatLine, ChatMessage, EngineEvent, PlatformEvent } from '#shared/records.ts';

type Shown = ChatLine | PlatformEvent;

export interface Notice {
  kind: string;
  type: string;
  category: 'alert' | 'system' | 'analytics';
  title: string;
  body: string;
  link?: Record<string, string>;
  /** A repeat refreshes the notice of the same key instead of adding one. */
  dedupKey: string;
  cooldownMs?: number;
}

export interface PostChatMeta {
  kind?: string;
  user?: string | null;
  /** Which of the streamer's channels on that platform; none for the first. */
  channelId?: string;
  account?: 'bot' | 'broadcaster';
}
export type PostChat = (
  platform: string,
  text: string,
  meta?: PostChatMeta,
) => Promise<{ ok: boolean; error?: string; unsupported?: boolean; notSignedIn?: boolean }>;

/** What auto-moderation decided on. */
export interface ModAction {
  action: 'delete' | 'timeout' | 'ban' | 'warn';
  [detail: string]: unknown;
}

/**
 * What the app's features do with chat, events and connections. They join the hub with `hub.use` once they are
 * made, since most of them need its `broadcast`; whatever isn't there is passed over.
 */
export interface HubFeatures {
  /** Members of the first frame that belong to features. */
  hello: Partial<{ [Member in keyof HelloFeatures]: () => unknown }>;
  notifications: { add(notice: Notice): void; resolveByKey(key: string): void };

  viewerMetrics: {
    record(message: Shown): void;
    getUser(platform: string, viewer: string): { chats?: number } | null;
  };
  streamAnalytics: {
    recordChat(message: Shown): void;
    /** The open stream record, if any. */
    getCurrent(): object | null;
    recordConnectorState(platform: string, state: string, details: { error: string | null }): void;
  };
  chatLog: { record(message: Shown, stream: object): void };
  /** The guest view that a streamer shares by link. */
  chatShare: { forward(message: ChatMessage): void };

  actions: { processMessage(message: Shown | EngineEvent): void };
  /** The older webhook triggers. */
  triggers: { processMessage(message: Shown, log: (line: string) => void): void };
  timers: { processEvent(message: Shown): void };
  goals: {
    processEvent(message: Shown | EngineEvent): void;
    setViewerCount(platform: string, count: number): void;
  };
  polls: { processChat(message: Shown): void };
  labels: { processEvent(message: Shown | EngineEvent): void };

  postChat: PostChat;
  bot: {
    /** A known bot account, or the streamer's own. */
    isExemptBot(message: ChatLine): boolean;
    render(template: string, message: ChatLine): Promise<string>;
    matchesAny(message: Shown): boolean;
    processCommand(message: ChatLine): Promise<{ handled: boolean; reply?: string }>;
    /** Raids and ad breaks. */
    handleEvents(message: Shown): void;
    /** Points of active chatters, and the lines that timers count. */
    noteChat(message: Shown): void;
    maybeEnterGiveaway(message: Shown): void;
    /** Timers may run through their whole rotation again. */
    onStreamOnline(): void;
    /** The credit line, once a stream. */
    onSessionStart(): void;
    onSessionEnd(): void;
  };
  moderation: {
    checkAutoMod(message: Shown): ModAction | null;
    /** By a language model, too slow to hold the overlays. Null where it doesn't look. */
    checkAiMod(message: Shown): Promise<{ flagged: boolean; category?: string; reason?: string } | null>;
    /** The viewer's next step on the ladder of the model's own rule. */
    escalate(message: Shown): ModAction;
    apply(action: ModAction, message: Shown, extra?: { aiCategory?: string; aiReason?: string }): void;
  };

  speech: {
    /** Counts a viewer's lines for the voice gate. */
    noteChat(message: Shown): void;
    processCommand(message: Shown): { handled: boolean; reply?: string };
    /** Decides whether the line is read aloud, and starts it. */
    read(message: Shown): void;
  };
  music: {
    /** True when the message was a song request or another music command. */
    maybeHandleCommand(message: Shown): boolean;
    resetStreamRequestCounts(): void;
    nowPlaying(): { track: string | null; artist: string | null } | null;
  };

  twitch: {
    sendChat(text: string): Promise<unknown>;
    pollStats(): Promise<unknown>;
    /** Starts or stops the event socket, clips and the bot's presence. */
    applyEvents(): Promise<unknown>;
  };
  youtube: { pollLive(): Promise<unknown> };
  facebook: { noteStreaming(on: boolean): void; signedIn(): boolean };
  obs: {
    connect(options: ObsLinkOptions): void;
    disconnect(): void;
    isConnected(): boolean;
    isStreaming(): boolean;
    /** The go-live control follows the link. */
    onStatus(status: object): void;
    onEvent(type: string, data: Record<string, unknown>): void;
  };
  relay: { onObsStatus(): void; onObsStreamEnded(): void };
  /** The account's own bot in the cloud: where it answers, the app's bot stands down. */
  cloudBot: { covers(platform: string): boolean };
  /** Reports once a stream which chat style was really shown. */
  chatStyleUsage: { start(): void; stop(): void };
  /** The service may pause a platform until the app is updated. */
  appRules: { paused(name: string): unknown };
}

export interface ObsLinkOptions {
  host: string;
  port: number;
  password: string;
  onStatus(status: { state: string; error?: string | null }): void;
  onEvent(type: string, data: Record<string, unknown>): void;
}
