import type { FeedHealth, RelayDestinationStatus, RelayFeedStatus } from '#shared/contract/relay.ts';
import type {
  AfterStreamReport,
  HealthSample,
  ReportEvent,
  ReportHealth,
  ReportIngest,
  ReportPlatform,
} from '#shared/contract/relayReport.ts';
import type { Feed } from '#shared/relay/destinations.ts';
import type { Condition } from './health.ts';

/** What the report is made of: the relay's own words, one status after the other. */
export interface ReportedStatus {
  feeds: Partial<Record<Feed, ReportedFeed>>;
  destinations: readonly ReportedDestination[];
  /** "obs" or "video", and the video that plays. */
  source?: string;
  videoName?: string;
  /** The streamer's program, where it isn't OBS. */
  app?: string;
  /** What the streamer was told of what sends the stream; "" for nothing. */
  senderTrouble?: Partial<Record<SenderTrouble, string>>;
  /** OBS says that the streamer has stopped it, or a video was over. */
  isEndTold?: boolean;
  /** Somebody watches picture and sound. */
  watching?: boolean;
  /** Only a relay outside this PC hears them from OBS's plugin. */
  pc?: ObsCounters;
}
/** Its settings keep it out, it is gone, or the relay is. */
export type SenderTrouble = 'kept_out' | 'obs_lost' | 'relay_lost';
export type ReportedFeed = Pick<RelayFeedStatus, 'since' | 'online' | 'kbps' | 'holdingSince'> &
  Partial<FeedHealth> & { signal?: Signal };

/** Of a phone's connection. */
interface Signal {
  protocol?: string;
  links?: number;
  latencyMs?: number;
  lossPct?: number;
}
/** OBS's own, since it began to stream. */
export interface ObsCounters {
  render: { lagged: number; total: number };
  encode: { skipped: number; total: number };
  net: { dropped: number; total: number };
  cpu?: number;
  fps?: number;
}
export type ReportedDestination = Pick<
  RelayDestinationStatus,
  'id' | 'platform' | 'name' | 'feed' | 'state' | 'error' | 'routeMs' | 'bytes' | 'kbps' | 'behindMs'
>;

/** One platform while the stream runs. */
export interface PlatformRecord extends Omit<ReportPlatform, 'mb' | 'color'> {
  state: ReportedDestination['state'];
  bytes: number;
  /** As FFmpeg counted last: each connection begins at 0. */
  lastBytes: number;
  /** Since when its viewers have the stream late; 0 while they don't. Missing from an older one. */
  behindSince?: number;
}

/** The stream that runs, as plain data. */
export interface Recording {
  startedAt: number;
  endedAt: number;
  /** Of the last status. */
  lastAt: number;
  obsDrops: number;
  /** The hub's name for the stream; missing while it runs, and where it was none. */
  streamId?: number;
  /** The streamer has ended it, and may begin again in a moment. */
  isEndTold?: boolean;
  /** The relay was gone, and the picture with it. */
  isRelayLost?: boolean;
  /** Without a BRB screen. */
  goneMs?: number;
  /** What broke off last: a video may play in OBS's place since. Missing from an older one. */
  droppedSource?: string;
  /** What sent it at the last look. Missing from an older one. */
  sentBy?: string;
  heldMs: number;
  source: string;
  videos: string[];
  /** Since when a feed is held on the clip. */
  holding: Partial<Record<Feed, number>>;
  /** The same of one that the clip ended on: it may still come back. */
  heldToTheEnd?: Partial<Record<Feed, number>>;
  /** One has come back; told once no other is held any more. */
  back?: ReportEvent;
  platforms: PlatformRecord[];
  health: ReportHealth & { lastSampleAt: number };
  /** Missing from an older one. */
  senderTrouble?: Partial<Record<SenderTrouble, string>>;
  /** Since when each one holds; 0 while it doesn't. */
  conditions: Partial<Record<Condition, number>>;
  /** At the last sample. */
  obsBefore: ObsCounters | null;
  ingest: ReportIngest;
  viewers: { peak: number; samples: { t: number; n: number; by: Record<string, number> }[] };
}

export const SAMPLE_MS = 10_000;
/** Twelve hours of them. */
const MOST_SAMPLES = 4320;
const MOST_EVENTS = 400;

export const newRecording = (at: number): Recording => ({
  startedAt: at,
  endedAt: 0,
  lastAt: at,
  obsDrops: 0,
  heldMs: 0,
  source: '',
  videos: [],
  holding: {},
  platforms: [],
  health: {
    sampleMs: SAMPLE_MS,
    samples: [],
    events: [],
    frozenMs: 0,
    silentMs: 0,
    backupMs: 0,
    watched: false,
    pc: { seen: false, renderPct: 0, encodePct: 0, netPct: 0, cpu: 0 },
    lastSampleAt: Number.NEGATIVE_INFINITY,
  },
  conditions: {},
  obsBefore: null,
  ingest: { via: '', protocol: '', app: '', device: '', networks: [], linksMax: 0, latencyMs: 0 },
  viewers: { peak: 0, samples: [] },
});

/** A finished report, to be carried on with that stream. */
export function recordingOf(report: AfterStreamReport, streamId: number): Recording {
  const { startedAt, endedAt, obsDrops, heldMs, source, videos, ingest, viewers } = report;
  const begun = newRecording(startedAt);
  return {
    ...begun,
    endedAt,
    lastAt: endedAt,
    obsDrops,
    heldMs,
    source,
    videos,
    ingest,
    streamId,
    health: { ...begun.health, ...report.health },
    viewers: viewers ?? begun.viewers,
    platforms: report.platforms.map(({ mb, color: _, ...platform }) => ({
      ...platform,
      state: 'idle',
      bytes: mb * 1_000_000,
      lastBytes: 0,
    })),
  };
}

/** Nothing else takes time back. */
const CLOCK_STEP_MS = 2000;

/** The PC's clock was put right: all that was noted by the old one moves along, or the stream would look shorter. */
export function followClock(recording: Recording, at: number) {
  const ms = recording.lastAt - at;
  if (ms < CLOCK_STEP_MS) return;
  const { health, back, holding, heldToTheEnd = {}, conditions } = recording;
  recording.lastAt = at;
  recording.startedAt -= ms;
  health.lastSampleAt -= ms;
  for (const event of back ? [...health.events, back] : health.events) event.at -= ms;
  for (const sinces of [holding, heldToTheEnd, conditions] as Record<string, number>[]) {
    for (const [name, since] of Object.entries(sinces)) if (since) sinces[name] = since - ms;
  }
  for (const one of recording.platforms) if (one.behindSince) one.behindSince -= ms;
}

export function noteEvent({ health }: Recording, event: ReportEvent) {
  health.events.push(event);
  if (health.events.length > MOST_EVENTS) health.events.splice(0, health.events.length - MOST_EVENTS);
}

/** A long stream keeps its whole length, at half the detail. */
export function addSample({ health }: Recording, sample: HealthSample) {
  health.samples.push(sample);
  if (health.samples.length <= MOST_SAMPLES) return;
  health.samples = health.samples.filter((_, index) => index % 2 === 0);
  health.sampleMs *= 2;
}
