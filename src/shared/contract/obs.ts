/** OBS itself: the link to it, and the stream that it sends. */

export interface ObsLinkStatus {
  /** "disconnected" tries again by itself; "error" waits for the streamer. */
  state: 'idle' | 'connecting' | 'connected' | 'disconnected' | 'error';
  /** What the streamer can do about it. */
  error: string | null;
  /** OBS wants a password, or another one; or what was typed is no address. */
  kind: 'password' | 'address' | null;
  /** Where it is reached on another PC, as "192.168.1.20:4455"; empty for one on this PC. */
  elsewhere: string;
  updatedAt?: number;
}

/** Where OBS's own Stream button sends. */
export interface ObsTarget {
  /** A service from OBS's list, this app or its cloud, another address, or nowhere: it was never set up. */
  kind: 'service' | 'sendaro' | 'custom' | 'none';
  /** The service's. */
  name: string;
}

export interface ObsStreamStatus {
  connected: boolean;
  /** The stream is on air. */
  active: boolean;
  reconnecting: boolean;
  state: 'idle' | 'starting' | 'live' | 'stopping' | 'reconnecting';
  /** When a start came to nothing, which OBS explains in a window of its own alone. 0 since the next one. */
  failedAt: number;
  durationMs: number;
  timecode: string;
  bitrateKbps: number;
  /** Of the last ten seconds. */
  droppedPct: number;
  skippedFrames: number;
  totalFrames: number;
  congestion: number;
  cpuPct: number;
  fps: number;
  /** On air. */
  scene: string;
  sendsTo: ObsTarget | null;
  updatedAt: number;
  /** Why there is no link; empty while there is one. */
  reason: string;
  /** As in the link's status. */
  elsewhere: string;
}

type Told = { ok: true; status: ObsStreamStatus };

export interface ObsStreamRoutes {
  /** `running`: OBS is open; null where that can't be told. */
  'GET /api/obs/stream/status': {
    answer: { ok: true; status: ObsStreamStatus & { running: boolean | null; kind: ObsLinkStatus['kind'] } };
  };
  'POST /api/obs/stream/start': { answer: Told };
  'POST /api/obs/stream/stop': { answer: Told };
  /** Looks for OBS at once, and answers when it is found or after a few seconds. */
  'POST /api/obs/stream/retry': { answer: Told };
}

export interface ObsFrames {
  obsStatus: { status: ObsLinkStatus };
  obsStream: { status: ObsStreamStatus };
}
