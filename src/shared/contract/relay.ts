/** The simulcast relay on this PC: what comes in, and each platform that it goes out to. No stream key is ever in it. */
import type { Feed, PublicDestination, RelayDestination } from '../relay/destinations.ts';
import type { PublicPreset } from '../relay/presets.ts';

/** Of the picture and sound that come in; 0 and "" where it isn't known. */
export interface FeedFormat {
  video: string;
  width: number;
  height: number;
  audio: string;
  sampleRate: number;
  channelCount: number;
}

export interface RelayFeedStatus {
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
  | 'retired';

interface Destined {
  id: string;
  state: DestinationState;
  /** What keeps it from starting. */
  problems: string[];
}
/** The numbers are there while it sends, or has tried to. */
export type SendingStatus = Destined & Partial<Omit<PusherStatus, 'id' | 'state'>>;

export type RelayDestinationStatus = PublicDestination & SendingStatus & { label: string; color: string };

/** A platform account that is signed in elsewhere in the app, or could be. */
export interface KeyAccount {
  connected: boolean;
  name: string;
  /** The route that starts the sign-in. */
  start: string;
  /** Why it can't start; empty when it can. */
  setup: string;
}

export interface RelayStatus {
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
  /** Why disconnect protection is off for now. */
  protectionSuspended: string | null;
  destinations: RelayDestinationStatus[];
  enabled: boolean;
  ingestApp: string;
  protection: boolean;
  holdMin: number;
  /** The two programs that do the work are there. */
  toolsPresent: boolean;
  obsConnected: boolean;
  /** Null where that can't be told. */
  obsOpen: boolean | null;
  /** Platforms whose key can be fetched from the account that is signed in. */
  keySources: string[];
  keyAccounts: Record<string, KeyAccount>;
}

/** `fetchKey`: take the key from the account that is signed in. */
export type DestinationPatch = Partial<Omit<RelayDestination, 'keySetAt'>> & { fetchKey?: boolean };

type Told<T = unknown> = T & { ok: true; status: RelayStatus };

export interface RelayRoutes {
  'GET /api/relay/status': { answer: { ok: true; status: RelayStatus } };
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
}

export interface RelayFrames {
  relayStatus: { status: RelayStatus };
  /** A short notice in the main window. */
  relayAlert: { text: string; tone: 'error' | 'info' };
}
