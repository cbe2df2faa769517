/** The simulcast relay on this PC: what comes in, and each platform that it goes out to. No stream key is ever in it. */
import type { Feed, PublicDestination, RelayDestination } from '../relay/destinations.ts';
import type { PublicPreset } from '../relay/presets.ts';
import type { RelayCheckItem } from '../relay/rules/index.ts';
import type { BrbStatus } from './brbClips.ts';
import type { CloudIngest, CloudRelayFields, PhoneSignal } from './cloudRelay.ts';
import type { LastObsCheck, ObsCheckItem, ObsCheckRun, ObsPluginStatus } from './obsCheck.ts';
import type { AfterStreamReport, ReportSummary } from './relayReport.ts';
import type { VideoStatus } from './video.ts';
import type { YoutubeLiveState } from './youtubeLive.ts';

/** Of the picture and sound that come in; 0 and "" where it isn't known. */
export interface FeedFormat {
  video: string;
  width: number;
  height: number;
  audio: string;
  sampleRate: number;
  channelCount: number;
  /** Only the cloud tells. */
  fps?: number;
}

/** Since when each of them holds; 0 while it doesn't. */
export interface FeedHealth {
  frozenSince: number;
  silentSince: number;
  /** The platforms get a clip, because the picture hangs or the streamer takes a break. */
  backupSince: number;
  pausedSince: number;
}

/** Its health is known where somebody watches picture and sound. */
export interface RelayFeedStatus extends Partial<FeedHealth> {
  /** A stream is in: the streamer's own, or the picture that stands in for it. */
  ready: boolean;
  /** The streamer's program itself is sending. */
  online: boolean;
  /** When this stream began; 0 when none runs. */
  since: number;
  kbps: number;
  /** The codecs. */
  tracks: string[];
  format: FeedFormat | null;
  /** Since when the platforms are held on the stand-in picture; 0 when they aren't. */
  holdingSince: number;
  /** Only the cloud takes phones. */
  signal?: PhoneSignal;
}

export type PusherErrorKind =
  /** The relay's own feed failed, arrived damaged, or ended. */
  | 'input'
  | 'input_ended'
  | 'format'
  | 'key_rejected'
  /** The platform hung up before it took anything: most often the key. */
  | 'key_suspect'
  | 'unreachable'
  | 'offline'
  | 'blocked'
  | 'busy'
  | 'platform_down'
  | 'tls'
  | 'timeout'
  | 'dropped'
  /** The upload was too slow for it. */
  | 'cut_off'
  /** Something on this PC ended the program that sends. */
  | 'killed'
  | 'error'
  /** Facebook has closed the live video. */
  | 'fb_ended';

export interface PusherError {
  kind: PusherErrorKind;
  /** One sentence for the streamer. */
  message: string;
  /** For the log and support. */
  detail?: string;
  raw?: string;
}

/** How the sending to one platform goes. */
export interface PusherStatus {
  id: string;
  state: 'idle' | 'connecting' | 'live' | 'reconnecting' | 'failed' | 'stopped';
  kbps: number;
  bytes: number;
  /** 0 while it isn't live. */
  liveSince: number;
  /** Failures since it last ran well. */
  attempt: number;
  error: PusherError | null;
  /** 0 when no try is waiting. */
  nextRetryAt: number;
  wasLive: boolean;
  /** When a live platform dropped; 0 while it is live, or never was. */
  downSince: number;
  /** How long a connection to its server took; 0 when nobody measured. */
  routeMs: number;
  /** How late viewers have the stream, since the upload can't carry it; 0 while it can. */
  behindMs: number;
}

export type DestinationState =
  | PusherStatus['state']
  /** Switched off. */
  | 'off'
  | 'needs_setup'
  /** Stopped for this stream. */
  | 'paused'
  /** For the stream to come in. */
  | 'waiting'
  /** The platform has shut down. */
  | 'retired'
  /** OBS streams there without the relay, as only the cloud can tell. */
  | 'by_obs';

interface Destined {
  id: string;
  state: DestinationState;
  /** What keeps it from starting. */
  problems: string[];
}
/** The numbers are there while it sends, or has tried to. */
export type SendingStatus = Destined & Partial<Omit<PusherStatus, 'id' | 'state'>>;

export type RelayDestinationStatus = PublicDestination &
  SendingStatus & {
    label: string;
    color: string;
    /** Whether the cloud can set the title there, and whether it shall set the category. */
    titleAccess?: string;
    categoryMode?: string;
  };

/** A platform account that is signed in elsewhere in the app, or could be. */
export interface KeyAccount {
  connected: boolean;
  name: string;
  /** The route that starts the sign-in. */
  start: string;
  /** Why it can't start; empty when it can. */
  setup: string;
}

/** The two programs that do the work, which an installed copy fetches once. */
export interface ToolsPackState {
  state: 'ready' | 'downloading' | 'failed';
  /** 100 only when they are in place. */
  percent: number;
  gotBytes: number;
  totalBytes: number;
  /** Room that the drive must have. */
  needBytes: number;
  error: string;
  /** Why the last try failed. */
  reason: '' | 'offline' | 'server' | 'disk' | 'blocked' | 'damaged';
  /** When the next one begins by itself; 0 when none does. */
  retryAt: number;
}

/** A script in OBS that sends to the relay, as older set-ups have it. */
export interface ObsScriptStatus {
  path: string;
  running: boolean;
  version: string;
  sending: boolean;
  reconnecting: boolean;
  error: string;
  encoder: string;
  /** It sends to another address than this relay's; else "". */
  wrongServer: string;
  expectedServer: string;
}

/** What the place that sends is able to do. Pages ask this, and not which place it is. */
export interface SimulcastAbilities {
  takePhones: boolean;
  /** Switch OBS's own stream to itself, and back. */
  pointObs: boolean;
  /** Go on, and start a video, while this PC is off or has no line. */
  runAlone: boolean;
  /** Play files where they lie on this PC. Elsewhere they are uploaded first. */
  playOwnFiles: boolean;
  /** Say in the titles on the platforms that a video is pre-recorded. */
  tagTitles: boolean;
  /** Reach all platforms with one copy of the stream from here. */
  sendOneCopy: boolean;
  /** Tell by itself whether a stream has ended or broken off. */
  hearEnds: boolean;
  /** The largest clip that it takes, in MB; 0 for any. */
  clipMb: number;
}

/** The place that sends the stream on. */
export type Where = 'pc' | 'cloud';

export interface RelayStatus {
  where: Where;
  can: SimulcastAbilities;
  /** The media server runs. */
  running: boolean;
  /** Why it doesn't. */
  error: string | null;
  /** Where a streaming program sends: the server's address, and the whole address of each feed. */
  ingest: { server: string } & Record<Feed, string>;
  /** The platforms start as soon as a stream comes in. */
  armed: boolean;
  feeds: Record<Feed, RelayFeedStatus>;
  /** How long the platforms are held when the stream breaks off. */
  holdMs: number;
  /** Why what sent the stream can't come back, while the platforms are held. Missing from a relay in the cloud. */
  keptOut?: string | null;
  /** Why disconnect protection is off for now. */
  protectionSuspended: string | null;
  /** Which of the streaming program's settings is to blame. */
  protectionMisfit: 'video' | 'audio' | null;
  /** Switched on during a stream: it protects the next one. Missing from an older relay in the cloud. */
  protectionPending?: boolean;
  destinations: RelayDestinationStatus[];
  enabled: boolean;
  /** What streams into the relay: the streaming program, a recorded video in its place, or a phone into the cloud. */
  ingestSource: 'obs' | 'video' | 'phone';
  ingestApp: string;
  /** "plugin": OBS sends a copy. "main": its own stream goes to the relay. "manual": the streamer sees to it. */
  obsMode: 'plugin' | 'main' | 'manual';
  /** Why OBS isn't switched to the relay yet, or back; "" when nothing is wrong. */
  obsNote: string;
  obsPointed: boolean;
  /**
   * Ids of the platforms that the streaming program itself sends to, past the relay: their viewers see a private test
   * too. "custom" where it is none that the app knows.
   */
  direct: string[];
  obsScript: ObsScriptStatus & { client: string; auto: boolean };
  obsVertical: ObsScriptStatus & { size: string; picture: string; wrongKey: string };
  obsPlugin: ObsPluginStatus;
  protection: boolean;
  holdMin: number;
  brb: BrbStatus;
  /** The two programs that do the work are there. */
  toolsPresent: boolean;
  /** Null where they came with the app. */
  tools: ToolsPackState | null;
  obsConnected: boolean;
  /** Null where that can't be told. */
  obsOpen: boolean | null;
  /** Platforms whose key can be fetched from the account that is signed in. */
  keySources: string[];
  keyAccounts: Record<string, KeyAccount>;
  obsCheck: ObsCheckRun | null;
  lastObsCheck: LastObsCheck | null;
  /** The platforms get nothing until OBS stops, or Go live is pressed in the check. */
  testHold: boolean;
  lastReport: ReportSummary | null;
  /** Missing from an older relay in the cloud. */
  video?: VideoStatus;
}

/** What a page learns when it asks. */
export interface FullRelayStatus extends RelayStatus, Partial<CloudRelayFields> {
  ingest: RelayStatus['ingest'] & Partial<CloudIngest>;
  youtubeLive: YoutubeLiveState | null;
  /** YouTube is signed in on this PC. */
  youtubeLinked: boolean;
  /** What "Fix in OBS" can change right now. */
  obsFix: { can: ObsCheckItem['id'][] };
  /** While the cloud sends: the videos of this PC, as long as some are still scheduled here. */
  videoHere?: VideoStatus | null;
}

/**
 * `fetchKey`: take the key from the account that is signed in. `createWith`: have Mux or Cloudflare make one, with
 * credentials that are used for this alone.
 */
export type DestinationPatch = Partial<Omit<RelayDestination, 'keySetAt'>> & {
  fetchKey?: boolean;
  createWith?: { tokenId: string; tokenSecret: string } | { accountId: string; apiToken: string };
};

/** A change's answer: what it has to say, and the state of things. */
export type Told<T = unknown> = T & { ok: true; status: RelayStatus };
/** The clip is made after the answer: the status tells how far it is. */
type Started = Told<{ started: true }>;

export interface RelayRoutes {
  'GET /api/relay/status': { answer: { ok: true; status: FullRelayStatus } };
  'GET /api/relay/presets': { answer: { ok: true; presets: PublicPreset[] } };
  /** Adds one, or edits the one with this `id`. Without `key` the saved one stays, an empty one clears it. */
  'POST /api/relay/destinations': {
    body: DestinationPatch;
    answer: Told<{ destination: PublicDestination }>;
  };
  'DELETE /api/relay/destinations/:id': { answer: Told };
  /** Both count for the stream that runs, or comes next: the saved switch stays as it is. */
  'POST /api/relay/destinations/:id/start': { answer: Told };
  'POST /api/relay/destinations/:id/stop': { answer: Told };

  'GET /api/relay/preflight': {
    answer: Told<{ preflight: { ok: boolean; items: RelayCheckItem[]; hidden: string[] } }>;
  };
  /** The newest first. `current`: of the stream that runs. */
  'GET /api/relay/reports': {
    answer: { ok: true; reports: AfterStreamReport[]; current: AfterStreamReport | null };
  };
  'POST /api/relay/tools/retry': { answer: Told };

  /** Opens the system's dialog. */
  'POST /api/relay/brb/pick': { answer: Told<{ canceled: true }> | Started };
  /** The file as the raw body, with its name, URL-encoded, in the header "x-filename". */
  'POST /api/relay/brb': { answer: Started };
  'DELETE /api/relay/brb': { answer: Told };
  'GET /api/relay/brb/file': { answer: unknown };

  /** Points OBS's own stream at the relay, and back to where it went before. */
  'POST /api/relay/obs/point': { answer: Told };
  'POST /api/relay/obs/restore': { answer: Told };
  'POST /api/relay/obs-script/reveal': { body: { which?: 'relay' | 'vertical' }; answer: Told };
  'POST /api/relay/obs-check/start': { answer: Told };
  /** `goLive`: the platforms get the stream from now on. */
  'POST /api/relay/obs-check/stop': { body: { goLive?: boolean }; answer: Told };
  'POST /api/relay/obs-fix': { body: { id: string }; answer: { ok: true; changed: string } };
  /** A small JPEG of what OBS sends, or 204 without one. */
  'GET /api/relay/still': { query: { feed?: Feed }; answer: unknown };

  'POST /api/relay/youtube/go-live': { body: { id: string }; answer: { ok: true } };
}

export interface RelayFrames {
  relayStatus: { status: RelayStatus };
  /** A short notice in the main window. */
  relayAlert: { text: string; tone: 'error' | 'info' };
}
