/** What only the relay in the streamer's account says and does; this PC's server passes it on. */
import type { Settings } from '../settings/index.ts';
import type { Told } from './relay.ts';

export type RelaySettings = Settings['relay'];

/** A stream that the cloud turned away. */
export interface CloudRefusal {
  why: 'session-limit' | 'locked' | 'ended' | (string & {});
  /** When it takes one again. */
  until: number;
  /** Who ended it: "teammate", or a name. Missing for the streamer. */
  by?: string;
  at?: number;
  /** How often it was sent again since. */
  tries?: number;
}

/** How a phone's stream arrives. */
export interface PhoneSignal {
  /** "srtla" where several connections carry it together. */
  protocol: string;
  links: number;
  /** Percent, since the last status. */
  lossPct: number;
  /** Packets that came too late to be shown. */
  dropped: number;
  /** Null where nobody measured. */
  rttMs: number | null;
  bufferMs: number;
}

/** What became of the title on one platform. */
export interface TitleSync {
  state?: 'needs-connect' | 'error' | (string & {});
  error?: string;
  categoryState?: string;
  categoryError?: string;
}

/** Where phones send that bond their connections. */
export interface SrtlaIngest {
  host: string;
  port: number;
  /** They carry the stream key, and so do the addresses. */
  streamId: string;
  verticalStreamId: string;
  url: string;
  verticalUrl: string;
  /** Lets the cloud hear from Moblin whether a stream ended or broke off. */
  remote?: { url: string; password: string };
}

/** Where the streamer's program or phone sends, beside the plain address. */
export interface CloudIngest {
  /** The same, encrypted. */
  secureServer: string;
  key: string;
  verticalKey: string;
  /** Both addresses carry the key. */
  srt: { server: string; vertical: string };
  srtla: SrtlaIngest;
}

/** Fields that an older one lacks, and this PC's relay has no need of. */
export interface CloudRelayFields {
  kind: 'cloud';
  /** The account's own copy: it holds for what is sent from there. */
  settings: RelaySettings;
  maxDestinations: number;
  refused: CloudRefusal | null;
  maxSessionHours: number;
  phoneApp: string;
  /** What the cloud sets on the platforms. */
  streamTitle: string;
  streamCategory: string | { name?: string };
  /** By destination. */
  titleSync: Record<string, TitleSync>;
  moblinRemote: { connected?: boolean } | null;
  protectionError: string;
  /** False when it couldn't be switched on. */
  protectionApplied: boolean;
}

/** How much of the streamer's room in the cloud their videos fill. */
export interface VideoStorage {
  usedBytes: number;
  limitBytes: number;
  maxFileBytes: number;
  maxSeconds: number;
}

/** A file on its way to the cloud, and how much of it has arrived. */
export interface CloudUpload {
  id: string;
  received: number;
}

export interface CloudRelayRoutes {
  /** What was changed alone. */
  'POST /api/relay/settings': { body: Partial<RelaySettings>; answer: Told };
  /** Ends the stream on every platform. `kicked`: the phone was cut off, and would come back. */
  'POST /api/relay/end': { answer: Partial<Told> & { kicked?: boolean; ended?: boolean } };
  /** Lets the phone go live again. */
  'POST /api/relay/end/undo': { answer: Partial<Told> & { allowed?: boolean } };
  /** A new stream key for the streaming program. */
  'POST /api/relay/ingest/regenerate': { answer: Told };
  'GET /api/relay/brb/preview': { answer: unknown };

  /** A video travels in pieces, and goes on where it stopped. */
  'POST /api/relay/videos': { body: { name: string; bytes: number }; answer: { upload?: CloudUpload } };
  'PUT /api/relay/videos/:id/chunk': { query: { offset: number }; answer: { received?: number } };
  'GET /api/relay/videos/:id/upload': { answer: { received?: number } };
  'POST /api/relay/videos/:id/done': { answer: Partial<Told> };
}
