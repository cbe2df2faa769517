/**
 * Every route and every live frame of the local server, declared once. The server registers handlers by
 * these keys and the pages send requests with them, so a wrong path, body or field compiles on neither side.
 *
 * A new feature adds one file here, with its `…Routes` and `…Frames`, and its name to the two lists below.
 */
import type { BackupRoutes } from './backup.ts';
import type { BugReportRoutes } from './bugReports.ts';
import type { DebugRoutes } from './debug.ts';
import type { HubFrames, HubRoutes } from './hub.ts';
import type { NotificationFrames, NotificationRoutes } from './notifications.ts';
import type { NowPlayingFrames } from './nowPlaying.ts';
import type { PageRoutes } from './pages.ts';
import type { SettingsFrames, SettingsRoutes } from './settings.ts';
import type { SignInFrames } from './signIns.ts';
import type { SpeechFrames, SpeechRoutes } from './speech.ts';
import type { TestEventRoutes } from './testEvents.ts';
import type { UpdateFrames, UpdateRoutes } from './updates.ts';
import type { WindowRoutes } from './windows.ts';

export interface Routes
  extends BackupRoutes,
    BugReportRoutes,
    DebugRoutes,
    HubRoutes,
    NotificationRoutes,
    PageRoutes,
    SettingsRoutes,
    SpeechRoutes,
    TestEventRoutes,
    UpdateRoutes,
    WindowRoutes {}

export interface Frames
  extends HubFrames,
    NotificationFrames,
    NowPlayingFrames,
    SettingsFrames,
    SignInFrames,
    SpeechFrames,
    UpdateFrames {}

export type RouteKey = Extract<keyof Routes, string>;
export type Answer<K extends RouteKey> = Routes[K] extends { answer: infer A } ? A : never;
export type Body<K extends RouteKey> = Routes[K] extends { body: infer B } ? B : undefined;
export type Query<K extends RouteKey> = Routes[K] extends { query: infer Q } ? Q : undefined;

export type FrameType = Extract<keyof Frames, string>;
/** A frame as it travels: `type` is always the first key, since pages match the text `{"type":"settings"`. */
export type Frame<T extends FrameType = FrameType> = { [K in T]: { type: K } & Frames[K] }[T];

/** Sends one frame to every open page. Never throws. */
export type Broadcast = <T extends FrameType>(type: T, fields: Frames[T]) => void;

export type { KnownStatus, PreflightPong, RecentEvent } from './hub.ts';
export type { Failure, PathParams } from './types.ts';
