import type { AfterStreamReport, HealthSample } from '#shared/contract/relayReport.ts';
import { FEEDS } from '#shared/relay/destinations.ts';
import { presetOf } from '#shared/relay/presets.ts';
import { findingsOf, senderOf } from './findings.ts';
import { followPlatform } from './platforms.ts';
import { addSample, newRecording, noteEvent, type Recording, type ReportedStatus } from './recording.ts';

export type { ReportedStatus } from './recording.ts';
export { summary } from './summary.ts';

/** What is shorter was a try. */
const SHORTEST_MS = 60_000;
const MOST_VIDEOS = 50;

/** Those that come in, or are held on the clip. */
const activeFeeds = ({ feeds }: ReportedStatus) =>
  FEEDS.filter(feed => feeds[feed] && (feeds[feed].since > 0 || feeds[feed].online));

function followFeeds(recording: Recording, { feeds }: ReportedStatus, at: number, passed: number) {
  for (const feed of FEEDS) {
    const now = feeds[feed];
    if (!now) continue;
    const heldSince = recording.holding[feed] ?? 0;
    const isHeld = now.holdingSince > 0;
    if (heldSince) recording.heldMs += passed;
    if (isHeld && !heldSince) {
      recording.obsDrops++;
      recording.holding[feed] = at;
      noteEvent(recording, { at, type: 'obs_dropped', feed });
    }
    if (isHeld || !heldSince) continue;
    recording.holding[feed] = 0;
    // One that ended on the clip never came back.
    if (now.since > 0 || now.online) noteEvent(recording, { at, type: 'obs_back', feed, ms: at - heldSince });
  }
}

function takeSample(recording: Recording, { feeds, destinations }: ReportedStatus, at: number) {
  const { health, platforms, startedAt } = recording;
  if (at - health.lastSampleAt < health.sampleMs) return;
  health.lastSampleAt = at;
  const { main } = feeds;
  const sent = destinations.filter(({ id }) => platforms.some(one => one.id === id));
  const sample: HealthSample = {
    t: Math.floor((at - startedAt) / 1000),
    in: main?.online ? Math.round(main.kbps) : 0,
    out: Object.fromEntries(
      sent.map(({ id, state, kbps = 0 }) => [id, state === 'live' ? Math.round(kbps) : 0]),
    ),
    ...(main?.holdingSince && { f: 'h' }),
  };
  addSample(recording, sample);
}

/** The report as it would be if the stream ended now. */
function finish(recording: Recording): AfterStreamReport {
  const { startedAt, endedAt, obsDrops, heldMs, videos, ingest, viewers } = recording;
  const { lastSampleAt: _, ...health } = recording.health;
  const source = recording.source || 'obs';
  const sender = senderOf(recording);
  return {
    ...{ startedAt, endedAt, obsDrops, heldMs, source, videos: [...videos] },
    platforms: recording.platforms.map(({ state, bytes, lastBytes, ...platform }) => ({
      ...platform,
      color: presetOf(platform.platform).color,
      mb: Math.round(bytes / 100_000) / 10,
    })),
    health: {
      ...health,
      samples: [...health.samples],
      events: health.events.toSorted((a, b) => a.at - b.at),
    },
    ingest: { ...ingest, via: ingest.via || (['phone', 'video'].includes(source) ? source : 'obs') },
    viewers: viewers.samples.length > 0 ? viewers : null,
    sender,
    findings: findingsOf(recording, sender),
  };
}

/** Follows one stream after the other, and tells of each how it went. */
export function createReport() {
  let recording: Recording | null = null;

  return {
    /** Answers the report at the status that ends a stream of a minute or more with at least one platform. */
    update(status: ReportedStatus, at = Date.now()): AfterStreamReport | null {
      const isActive = activeFeeds(status).length > 0;
      if (!recording && !isActive) return null;
      recording ??= newRecording(at);
      const passed = Math.max(0, at - recording.lastAt);
      recording.lastAt = at;

      const { source, videoName } = status;
      if (source && (!recording.source || source === 'video')) recording.source = source;
      if (videoName && !recording.videos.includes(videoName) && recording.videos.length < MOST_VIDEOS) {
        recording.videos.push(videoName);
      }
      followFeeds(recording, status, at, passed);
      for (const destination of status.destinations) followPlatform(recording, destination, { at, passed });
      takeSample(recording, status, at);
      if (isActive) return null;

      const ended = recording;
      recording = null;
      ended.endedAt = at;
      return at - ended.startedAt < SHORTEST_MS || ended.platforms.length === 0 ? null : finish(ended);
    },
    /** Of the stream that runs. */
    current: () => recording && finish(recording),
  };
}
export type Report = ReturnType<typeof createReport>;
