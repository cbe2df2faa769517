import type { PostChatResult } from '#shared/contract/bot.ts';
import type { HelloFeatures, ShownMessage } from '#shared/contract/hub.ts';
import type { ObsLinkStatus } from '#shared/contract/obs.ts';
import type { TtsQueueItem } from '#shared/contract/speech.ts';
import type { TikTokPageStatus } from '#shared/contract/tiktok.ts';
import type { EngineEvent } from '#shared/records.ts';
import type { Members } from '#shared/settings/rules.ts';
import type { Notifications } from '../notices/notifications.ts';
import type { ModAction } from '../platforms/botRules/index.ts';
import type { ExtraAccountRow, SendMeta } from '../platforms/index.ts';

/** Never fails: why a message didn't go out is its answer. */
export type PostChat = (platform: string, text: string, meta?: SendMeta) => Promise<PostChatResult>;

/** A clip begins to play, or has ended. */
export type SpeechMoment = 'tts_speech_start' | 'tts_speech_end';

/** A text that is spoken as it stands, through the chosen engine with its censor and its blocked users. */
export type SpeakNow = (speech: {
  text: string;
  /** Who it is spoken for. */
  msg: { platform: string; user: string };
  /** Names it in the speech queue. */
  label: string;
  /** Without one the streamer's choice speaks. */
  engine?: string;
  voice?: string;
  /** Speaks the name before the text. */
  readUsername?: boolean;
}) => Promise<{ ok: boolean; detail: string }>;

export interface ObsLinkOptions {
  host: string;
  port: number;
  password: string;
  onStatus(status: ObsLinkStatus): void;
  onEvent(type: string, data: Record<string, unknown>): void;
}

/**
 * What the app's features do with chat, events and connections. They join the hub with `hub.use` once they are
 * made, since most of them need its `broadcast`; whatever isn't there is passed over.
 */
export interface HubFeatures {
  /** Members of the first frame that belong to features. */
  hello: Partial<{ [Member in keyof HelloFeatures]: () => HelloFeatures[Member] }>;
  notifications: Pick<Notifications, 'add' | 'resolveByKey'>;

  viewerMetrics: {
    getUser(platform: string, viewer: string): ViewerRecord | null;
    /** Has never written on any stream. */
    isNewcomer(platform: string, viewer: string): boolean;
    /** The streamer's own channel; empty when unset. */
    getDefaultChannel(): string;
  };
  chatLog: {
    /** Of one stream, the oldest first. */
    getMessages(wanted: { streamId: string; kind: string }): Promise<{ rows: Members[] }>;
  };

  actions: {
    processMessage(message: ShownMessage | EngineEvent): void;
    /** Runs this one action at once, whatever triggers and cooldowns it has. */
    manualFire(actionId: string, message: ShownMessage | EngineEvent): void;
    /** Answers how many actions ran. */
    processTtsSpeechEvent(type: SpeechMoment, item: TtsQueueItem): number;
  };
  /** The timers and keyboard shortcuts that start actions. */
  actionTriggers: { rebuild(): unknown };
  /** The older webhook triggers. */
  triggers: { processMessage(message: ShownMessage, log: (line: string) => void): void };
  timers: { processEvent(message: ShownMessage): void };
  goals: {
    processEvent(message: ShownMessage | EngineEvent): void;
    setViewerCount(platform: string, count: number): void;
  };
  polls: {
    processChat(message: ShownMessage): void;
    /** Twitch's own polls and predictions, by their subscription type. */
    onTwitchEvent(type: string, event: unknown): void;
  };
  labels: { processEvent(message: ShownMessage | EngineEvent): void };
  /** The conditions under which carousel tips show, and the values in their texts. */
  conditions: {
    evaluateAll(now: {
      liveStates: Record<string, boolean>;
      connStatus: Record<string, { state: string }>;
    }): Promise<Record<string, boolean>>;
    deriveAppVars(now: { twitchStats: object; nowPlaying: object | null }): object;
    manifest: unknown;
  };

  postChat: PostChat;
  bot: {
    render(template: string, message: ShownMessage): Promise<string>;
    matchesAny(message: ShownMessage): boolean;
    processCommand(message: ShownMessage): Promise<{ handled: boolean; reply?: string }>;
    /** Everything that was shown: raids, ad breaks, entries of a giveaway. */
    onMessage(message: ShownMessage): void;
    /** Where this app's bot answers: points of active chatters, and the lines that timers count. */
    noteChat(message: ShownMessage): void;
    /** Timers may run through their whole rotation again. */
    onStreamOnline(): void;
    /** The credit line, once a stream. */
    onSessionStart(): void;
    onSessionEnd(): void;
  };
  moderation: {
    checkAutoMod(message: ShownMessage): ModAction | null;
    /** By a language model, too slow to hold the overlays. Null where it doesn't look. */
    checkAiMod(
      message: ShownMessage,
    ): Promise<{ flagged: boolean; category?: string; reason?: string } | null>;
    /** The viewer's next step on the ladder of the model's own rule. */
    resolveAiAction(message: ShownMessage): ModAction;
    apply(action: ModAction, message: ShownMessage, extra?: { aiCategory?: string; aiReason?: string }): void;
  };
  /** The account's own bot in the cloud: where it answers, the app's bot stands down. */
  cloudBot: { covers(platform: string): boolean };

  speech: {
    /** Counts a viewer's lines for the voice gate. */
    noteChat(message: ShownMessage): void;
    processCommand(message: ShownMessage): { handled: boolean; reply?: string };
    /** Decides whether the line is read aloud, and starts it. */
    read(message: ShownMessage): void;
    /** The last page of this kind is gone. */
    notePageClosed(kind: string): void;
  };
  speakNow: SpeakNow;
  speakerBot: { isConnected(): boolean };
  /** Outside tools speak to the app over the same socket. */
  speechApi: { handleMessage(socket: object, text: string): Promise<object | null> };
  music: {
    nowPlaying(): { track: string | null; artist: string | null; url?: string | null } | null;
  };

  twitch: {
    /** In the channel of this further account, or the first one. */
    sendChat(text: string, channelId?: string): Promise<unknown>;
    /** The running stream, or none. */
    getStream(): Promise<{ started_at?: string } | null>;
    timeoutUser(login: string, seconds: number, reason: string): Promise<unknown>;
    pollStats(): Promise<unknown>;
  };
  twitchSignIn: {
    /** Starts or stops the event socket, clips and the bot's presence. */
    applyEvents(): Promise<unknown>;
  };
  kick: {
    /** In the channel of this further account, or the first one. */
    timeoutUser(userId: number, seconds: number, reason: string, channelId?: string): Promise<unknown>;
  };
  youtube: {
    pollLive(): Promise<unknown>;
    /** The live chat that is being read. */
    currentChat(): { startedAt?: number } | null;
  };
  facebook: { noteStreaming(on: boolean): void; signedIn(): boolean };
  tiktokPage: {
    /** The page loads only once the normal feed says that the stream is live. */
    notePrimaryState(state: string): void;
    getStatus(): TikTokPageStatus;
  };
  /** The streamer's further accounts. */
  extraChannels: {
    account(channelId: string): ExtraAccountRow | null;
    connector(channelId: string): unknown;
    rows(platform?: string): readonly ExtraAccountRow[];
    /** Renewed when it is about to run out. */
    token(id: string): Promise<string | null>;
  };
  /** Keeps the stream's title in step with the Sendaro account. */
  streamInfoShare: { pushLocal(info: { title: string; category: string }): unknown };
  /** The service may pause a platform until the app is updated. */
  appRules: { paused(name: string): unknown };

  obs: {
    connect(options: ObsLinkOptions): void;
    disconnect(): void;
    isConnected(): boolean;
    isStreaming(): boolean;
    /** The go-live control follows the link. */
    onObsStatus(status: ObsLinkStatus): unknown;
    onObsEvent(type: string, data: Record<string, unknown>): void;
  };
}

interface ViewerRecord {
  /** TikTok coins on all channels. */
  coinsTotal?: number;
  coinsByChannel?: Record<string, number>;
}
