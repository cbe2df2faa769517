import type { SettingsTree } from '../settings/index.ts';

/** `chats` and `rants` run from the connection's start. */
export interface RumbleReaderStatus {
  state: 'idle' | 'connecting' | 'connected' | 'waiting_for_live' | 'error';
  channel: string;
  live: boolean;
  viewers: number;
  chats: number;
  rants: number;
  /** What is wrong, in a sentence; empty when nothing is. */
  error: string;
}

/** The link works as a password: no answer and no frame holds it. */
export interface RumbleStatus extends RumbleReaderStatus {
  linkSaved: boolean;
  enabled: boolean;
}

interface Changed {
  ok: true;
  status: RumbleStatus;
  connections: SettingsTree['connections'];
}

export interface RumbleRoutes {
  'GET /api/rumble/status': { answer: RumbleStatus };
  'GET /api/debug/rumble': { answer: RumbleStatus };
  /** Saves the streamer's Live Stream API link and switches Rumble on. */
  'POST /api/rumble/link': { body: { url: string }; answer: Changed };
  'POST /api/rumble/link/remove': { answer: Changed };
  /** Chat and rants of the sender's own making, in the form in which Rumble tells of them; else a sample. */
  'POST /api/simulate/rumble': {
    body: { livestreams?: unknown[] };
    answer: { ok: true; chats: number; events: number };
  };
}
