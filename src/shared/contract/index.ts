/**
 * Every route and every live frame of the local server, declared once. The server registers handlers by
 * these keys and the pages send requests with them, so a wrong path, body or field compiles on neither side.
 *
 * A new feature adds one file here, with its `…Routes` and `…Frames`, and its name to the two lists below.
 */
import type { AccountConnectionFrames, AccountConnectionRoutes } from './accountConnections.ts';
import type { ActionFrames, ActionRoutes } from './actions.ts';
import type { AlertBoxRoutes } from './alertBox.ts';
import type { BackupRoutes } from './backup.ts';
import type { BotFrames, BotRoutes } from './bot.ts';
import type { BrbLibraryRoutes } from './brbClips.ts';
import type { BugReportRoutes } from './bugReports.ts';
import type { ChatLogRoutes } from './chatLog.ts';
import type { ChatShareRoutes } from './chatShare.ts';
import type { CloudFrames, CloudRoutes } from './cloud.ts';
import type { CloudRelayRoutes } from './cloudRelay.ts';
import type { ConnectionRoutes } from './connections.ts';
import type { CustomSceneFrames, CustomSceneRoutes } from './customScenes.ts';
import type { DebugRoutes } from './debug.ts';
import type { DeckRoutes } from './deck.ts';
import type { FacebookFrames, FacebookRoutes } from './facebook.ts';
import type { GoalFrames, GoalRoutes } from './goals.ts';
import type { HubFrames, HubRoutes } from './hub.ts';
import type { InstagramRoutes } from './instagram.ts';
import type { IntegrationRoutes } from './integrations.ts';
import type { KickRoutes } from './kick.ts';
import type { LabelFrames, LabelRoutes } from './labels.ts';
import type { MusicFrames, MusicRoutes } from './music.ts';
import type { NotificationFrames, NotificationRoutes } from './notifications.ts';
import type { ObsFrames, ObsStreamRoutes } from './obs.ts';
import type { PageRoutes } from './pages.ts';
import type { PlatformNumberRoutes } from './platformNumbers.ts';
import type { PollFrames, PollRoutes } from './polls.ts';
import type { PreflightRoutes } from './preflight.ts';
import type { RelayFrames, RelayRoutes } from './relay.ts';
import type { RumbleRoutes } from './rumble.ts';
import type { SettingsFrames, SettingsRoutes } from './settings.ts';
import type { ShareRoutes } from './share.ts';
import type { SignInFrames } from './signIns.ts';
import type { SpeechFrames, SpeechRoutes } from './speech.ts';
import type { StreamAnalyticsRoutes } from './streamAnalytics.ts';
import type { StreamInfoFrames, StreamInfoRoutes } from './streamInfo.ts';
import type { TestEventRoutes } from './testEvents.ts';
import type { TiktokFrames, TiktokRoutes } from './tiktok.ts';
import type { TimerFrames, TimerRoutes } from './timers.ts';
import type { TipRoutes } from './tips.ts';
import type { TranslationFrames, TranslationRoutes } from './translation.ts';
import type { TwitchFrames, TwitchRoutes } from './twitch.ts';
import type { UpdateFrames, UpdateRoutes } from './updates.ts';
import type { VideoRoutes } from './video.ts';
import type { VideoSchedulerRoutes } from './videoScheduler.ts';
import type { ViewerMetricsRoutes } from './viewerMetrics.ts';
import type { ViewerNoteRoutes } from './viewerNotes.ts';
import type { WebhookTriggerRoutes } from './webhookTriggers.ts';
import type { WheelFrames, WheelRoutes } from './wheel.ts';
import type { WindowRoutes } from './windows.ts';
import type { YoutubeRoutes } from './youtube.ts';

/**
 * Joins the features' route maps into one type keyed by method and path. Two maps may not give one
 * key different types: `extends` then refuses to compile, whereas joining them with `&` would
 * merge the two declarations without a word. Two identical declarations do pass. A map that isn't
 * named here stays unknown to `RouteKey`, and so to `Answer`, `Body` and `Query`.
 */
interface Routes
  extends AccountConnectionRoutes,
    ActionRoutes,
    AlertBoxRoutes,
    BackupRoutes,
    BotRoutes,
    BrbLibraryRoutes,
    BugReportRoutes,
    ChatLogRoutes,
    ChatShareRoutes,
    CloudRelayRoutes,
    CloudRoutes,
    ConnectionRoutes,
    CustomSceneRoutes,
    DebugRoutes,
    DeckRoutes,
    FacebookRoutes,
    GoalRoutes,
    HubRoutes,
    KickRoutes,
    InstagramRoutes,
    IntegrationRoutes,
    LabelRoutes,
    MusicRoutes,
    NotificationRoutes,
    ObsStreamRoutes,
    PageRoutes,
    PlatformNumberRoutes,
    PollRoutes,
    PreflightRoutes,
    RelayRoutes,
    RumbleRoutes,
    SettingsRoutes,
    ShareRoutes,
    SpeechRoutes,
    StreamAnalyticsRoutes,
    StreamInfoRoutes,
    TestEventRoutes,
    TiktokRoutes,
    TimerRoutes,
    TipRoutes,
    TranslationRoutes,
    TwitchRoutes,
    UpdateRoutes,
    VideoRoutes,
    VideoSchedulerRoutes,
    ViewerMetricsRoutes,
    ViewerNoteRoutes,
    WebhookTriggerRoutes,
    WheelRoutes,
    WindowRoutes,
    YoutubeRoutes {}

/**
 * The same for live frames: the key is the frame's name, the value its fields without `type`,
 * which `Frame` adds. A map must therefore not declare a differing `type` field of its own, or the
 * two would contradict each other. Frames that carry nothing are declared as `object`.
 */
interface Frames
  extends AccountConnectionFrames,
    ActionFrames,
    BotFrames,
    CloudFrames,
    CustomSceneFrames,
    FacebookFrames,
    GoalFrames,
    HubFrames,
    LabelFrames,
    MusicFrames,
    NotificationFrames,
    ObsFrames,
    PollFrames,
    RelayFrames,
    SettingsFrames,
    SignInFrames,
    SpeechFrames,
    StreamInfoFrames,
    TiktokFrames,
    TimerFrames,
    TranslationFrames,
    TwitchFrames,
    UpdateFrames,
    WheelFrames {}

/**
 * The key is the pattern, not a filled-in address: 'PATCH /api/goals/:id' keeps its `:id`.
 * `Extract` leaves only text keys, so a key can be used wherever a string is wanted.
 */
export type RouteKey = Extract<keyof Routes, string>;
/**
 * A route declared without an `answer` gives `never`, which no value fits.
 */
export type Answer<K extends RouteKey> = Routes[K] extends { answer: infer A } ? A : never;
/**
 * A route without a body gives `undefined`, a value that code can still pass, unlike `never`.
 * `body` itself has to be required to match; what may be left out is marked inside it, as in 'POST
 * /api/goals/config'. Give it one key at a time: for 'GET /api/goals' | 'POST /api/goals' the
 * whole result is `undefined`, because the first has no body.
 */
export type Body<K extends RouteKey> = Routes[K] extends { body: infer B } ? B : undefined;
/**
 * 'GET /api/events/recent' gives { limit?: number }. The type converts nothing: an address carries
 * text, so the number has to be made by running code.
 */
export type Query<K extends RouteKey> = Routes[K] extends { query: infer Q } ? Q : undefined;

/**
 * `Frame` builds one object type per name and joins them, so checking `type` narrows a frame to
 * its own fields: 'goalRemove' becomes { type: 'goalRemove' } with `goalId`. `Broadcast` takes the
 * same name first and checks the fields against it.
 */
export type FrameType = Extract<keyof Frames, string>;
/** A frame as it travels: `type` is always the first key, since pages match the text `{"type":"settings"`. */
export type Frame<T extends FrameType = FrameType> = { [K in T]: { type: K } & Frames[K] }[T];

/** Sends one frame to every open page. Never throws. */
export type Broadcast = <T extends FrameType>(type: T, fields: Frames[T]) => void;

export type { PreflightPong } from './hub.ts';
export type { Failure, PathParams } from './types.ts';
