/** How a stream went: made when it is over, from what the relay said while it ran. */
import type { Feed } from '../relay/destinations.ts';

/** What became of one platform. */
export interface ReportPlatform {
  id: string;
  platform: string;
  name: string;
  feed: Feed;
  color: string;
  liveMs: number;
  drops: number;
  reconnects: number;
  /** It had given up, and was so when the stream ended. */
  failed: boolean;
  stoppedByHand: boolean;
  /**
   * Why it had no picture for a while and was live again, the worst of several: what sends the stream broke off, the
   * streamer had stopped it, or it had given up.
   */
  cut?: 'sender' | 'hand' | 'failed';
  mb: number;
  /** The last failure that counted, as a sentence. */
  lastError: string;
  /** How long a connection to its server took: the first one, and the slowest. */
  routeMs?: number;
  routeMsMax?: number;
  /** For how long viewers had the stream late, since the upload couldn't carry it. Missing where it always could. */
  behindMs?: number;
}

/** One look at the stream. */
export interface HealthSample {
  /** Seconds since the start. */
  t: number;
  /** What came in, in kbps. */
  in: number;
  /** What went out, in kbps, by destination. */
  out: Record<string, number>;
  /** Letters: "z" picture frozen, "s" silent, "h" held on the BRB clip, "b" on the backup clip. */
  f?: string;
  /** Of a phone's connection: percent lost, number of connections, delay in ms. */
  ls?: number;
  lk?: number;
  lat?: number;
  /** OBS's own: percent of frames missed while drawing, encoding and sending, then its processor load and frame rate. */
  pr?: number;
  pe?: number;
  pn?: number;
  cpu?: number;
  fps?: number;
}

export interface ReportEvent {
  at: number;
  type: string;
  /** Of what is over: how long it lasted. */
  ms?: number;
  feed?: string;
  id?: string;
  name?: string;
  detail?: string;
  [field: string]: unknown;
}

export interface ReportFinding {
  tone: 'bad' | 'warn' | 'ok';
  kind: string;
  /** English, as it is kept, except for what the streamer was told during the stream. */
  text: string;
}

export interface ReportHealth {
  /** Between two samples. */
  sampleMs: number;
  samples: HealthSample[];
  events: ReportEvent[];
  frozenMs: number;
  silentMs: number;
  backupMs: number;
  /** Somebody watched picture and sound. */
  watched: boolean;
  /** OBS's own figures, the worst of the stream. */
  pc: { seen: boolean; renderPct: number; encodePct: number; netPct: number; cpu: number };
}

/** What sent the stream. */
export interface ReportIngest {
  via: string;
  protocol: string;
  app: string;
  device: string;
  networks: string[];
  linksMax: number;
  latencyMs: number;
}

export interface AfterStreamReport {
  startedAt: number;
  /** 0 while it runs. */
  endedAt: number;
  /** How often the stream broke off on its way in, and how long the BRB clip stood in for it. */
  obsDrops: number;
  heldMs: number;
  source: string;
  videos: string[];
  platforms: ReportPlatform[];
  health: ReportHealth;
  ingest: ReportIngest;
  viewers: { peak: number; samples: { t: number; n: number; by: Record<string, number> }[] } | null;
  /** What sent it, in words. */
  sender: string;
  /** What broke off, where something else sent it too. Missing from older reports. */
  dropped?: string;
  /** For how long viewers had no picture, since no BRB screen stood in for what broke off. */
  goneMs?: number;
  /** What it all means, the worst first. */
  findings: ReportFinding[];
}

/** Without its timeline, which fills half a megabyte: that comes with "GET /api/relay/reports". */
export type ReportSummary = Omit<AfterStreamReport, 'health'> & {
  health: Omit<ReportHealth, 'samples' | 'events'> & {
    /** How much the timeline tells; missing from the cloud's. */
    counts?: { events: number; problems: number };
  };
};
