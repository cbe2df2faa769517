import type { Given } from '../amountWords.ts';
import type { PlatformId } from '../platforms/ids.ts';
import type { Failure } from './types.ts';

/** The saved chat of one stream. */
export interface ChatLogEntry {
  /** Of the stream in the analytics. */
  id: string;
  channel: string;
  startedAt: number;
  /** When the last line came. */
  endedAt: number;
  /** In the order in which they were first heard. */
  platforms: (PlatformId | (string & {}))[];
  /** How many lines. */
  count: number;
  file: string;
}
export type SavedChatLog = ChatLogEntry & { bytes: number };

/** A line or event as it came, with all that was known of it. */
export interface LoggedMessage extends Given {
  at?: number;
  timestamp?: number;
  platform?: string;
  user?: string;
  userName?: string;
  role?: string;
  bits?: number;
  /** Chat where there is none. */
  kind?: string;
  type?: string;
  /** Older versions kept none. */
  eventClass?: string;
  text?: string;
}

export interface ChatLogPlace {
  dir: string;
  totalBytes: number;
  streamCount: number;
}

export interface ChatLogRoutes {
  /** The newest first. */
  'GET /api/datalog/streams': { answer: { streams: SavedChatLog[] } };
  'GET /api/datalog/stream/:id/messages': {
    query: { limit?: number; offset?: number; kind?: string; q?: string };
    answer: {
      streamId: string;
      /** Rows in this answer, and lines that match in all. */
      count: number;
      matched: number;
      rows: LoggedMessage[];
    };
  };
  'DELETE /api/datalog/stream/:id': { answer: { ok: boolean } };
  'POST /api/datalog/clear': { answer: { ok: true } };
  'GET /api/datalog/location': { answer: ChatLogPlace };
  'POST /api/datalog/open-folder': { answer: { ok: true } | Failure };
  'POST /api/datalog/pick-location': {
    answer: { canceled: true } | { ok: true; location: ChatLogPlace } | Failure;
  };
}
