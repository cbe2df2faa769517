import type { AfterStreamReport, HealthSample, ReportEvent } from '#shared/contract/relayReport.ts';
import { FEEDS } from '#shared/relay/destinations.ts';
import { presetOf } from '#shared/relay/presets.ts';
import { findingsOf, senderOf } from './findings.ts';
import { followHealth, obsFigures } from './health.ts';
import { noteSender, noteViewers, outsideEvent, type SenderInfo, troubleOf } from './outside.ts';
import { followPlatform, noteCut } from './platforms.ts';
import {
  addSample,
  followClock,
  newRecording,
  noteEvent,
  type Recording,
  type ReportedFeed,
  type ReportedStatus,
} from './recording.ts';
import type { ShortReport } from './shortLine.ts';

export { type Recording, type ReportedStatus, recordingOf } from './recording.ts';
export { shortLine } from './shortLine.ts';
export { summary } from './summary.ts';

/** What is shorter was a try. */
const SHORTEST_MS = 60_000;
const MOST_VIDEOS = 50;
const COUNT_AGE_MS = 5 * 60_000;
/** What was told before the stream counted as begun. */
const MOST_EARLY = 40;
const EARLY_MS = 2 * 60_000;

const GONE: ReportedFeed = { since: 0, online: false, kbps: 0, holdingSince: 0 };

/** Those that come in, or are held on the clip. */
const activeFeeds = ({ feeds }: ReportedStatus) =>
  FEEDS.filter(feed => (feeds[feed]?.since ?? 0) > 0 || feeds[feed]?.online);

/** How many saw the drop, where somebody has counted lately. */
function lastViewers({ viewers, startedAt }: Recording, at: number) {
  const last = viewers.samples.at(-1);
  return last && at - (startedAt + last.t * 1000) < COUNT_AGE_MS ? { viewers: last.n } : {};
}

/** "obs_dropped" while the program is still away. */
const lastTurn = ({ health }: Recording) =>
  health.events.findLast(({ type }) => type === 'obs_dropped' || type === 'obs_back')?.type;

const isHolding = ({ holding }: Recording) => FEEDS.some(feed => holding[feed]);

/** All canvases come from one program: it has dropped once, however many of them stop. */
function followFeeds(recording: Recording, { feeds, source }: ReportedStatus, at: number, passed: number) {
  if (isHolding(recording)) recording.heldMs += passed;
  for (const feed of FEEDS) {
    const now = feeds[feed] ?? GONE;
    const heldSince = recording.holding[feed] ?? 0;
    const isHeld = now.holdingSince > 0;
    const isOn = now.since > 0 || now.online;
    const endedSince = recording.heldToTheEnd?.[feed] ?? 0;
    if (endedSince > 0 && isOn) {
      recording.heldToTheEnd = { ...recording.heldToTheEnd, [feed]: 0 };
      recording.back = { at, type: 'obs_back', feed, ms: at - endedSince };
    }
    if (isHeld === heldSince > 0) continue;
    if (isHeld) {
      if (!isHolding(recording)) {
        recording.obsDrops++;
        recording.droppedSource = recording.sentBy ?? source;
        noteEvent(recording, { at, type: 'obs_dropped', feed, ...lastViewers(recording, at) });
      }
      recording.holding[feed] = at;
      if (recording.back?.feed === feed) recording.back = undefined;
      continue;
    }
    recording.holding[feed] = 0;
    if (isOn) recording.back = { at, type: 'obs_back', feed, ms: at - heldSince };
    else recording.heldToTheEnd = { ...recording.heldToTheEnd, [feed]: heldSince };
  }
  if (!recording.back || isHolding(recording)) return;
  if (lastTurn(recording) !== 'obs_back') noteEvent(recording, recording.back);
  recording.back = undefined;
}

function followSignal({ ingest }: Recording, { feeds }: ReportedStatus) {
  const { links = 0, latencyMs = 0, protocol = '' } = feeds.main?.signal ?? {};
  ingest.linksMax = Math.max(ingest.linksMax, links);
  ingest.latencyMs = latencyMs || ingest.latencyMs;
  ingest.protocol ||= protocol;
}

/** By letter, as the samples have them. */
const flagsOf = ({ frozenSince, silentSince, holdingSince, backupSince }: Partial<ReportedFeed>) =>
  [frozenSince && 'z', silentSince && 's', holdingSince && 'h', backupSince && 'b'].filter(Boolean).join('');

function signalOf({ online, signal }: Partial<ReportedFeed>): Partial<HealthSample> {
  if (!online || !signal) return {};
  const { lossPct = 0, protocol, links = 0, latencyMs = 0 } = signal;
  return {
    ...(lossPct > 0 && { ls: Math.round(lossPct * 10) / 10 }),
    ...(protocol === 'srtla' && { lk: links }),
    ...(latencyMs > 0 && { lat: Math.round(latencyMs) }),
  };
}

function takeSample(recording: Recording, { feeds, destinations, pc }: ReportedStatus, at: number) {
  const { health, platforms, startedAt } = recording;
  if (at - health.lastSampleAt < health.sampleMs) return;
  health.lastSampleAt = at;
  const main: Partial<ReportedFeed> = feeds.main ?? {};
  const sent = destinations.filter(({ id }) => platforms.some(one => one.id === id));
  const flags = flagsOf(main);
  addSample(recording, {
    t: Math.floor((at - startedAt) / 1000),
    in: main.online ? Math.round(main.kbps ?? 0) : 0,
    out: Object.fromEntries(
      sent.map(({ id, state, kbps = 0 }) => [id, state === 'live' ? Math.round(kbps) : 0]),
    ),
    ...(flags && { f: flags }),
    ...signalOf(main),
    ...obsFigures(recording, pc, at),
  });
}

/** The report as it would be if the stream ended now. */
function finish(recording: Recording): AfterStreamReport {
  const { startedAt, endedAt, obsDrops, heldMs, goneMs, videos, ingest, viewers } = recording;
  const { lastSampleAt: _, ...health } = recording.health;
  const source = recording.source || 'obs';
  const sender = senderOf(recording);
  const dropped = senderOf({
    ingest,
    source: recording.droppedSource ?? recording.sentBy ?? recording.source,
  });
  return {
    startedAt,
    endedAt,
    obsDrops,
    heldMs,
    source,
    videos: [...videos],
    ...(goneMs && { goneMs }),
    platforms: recording.platforms.map(({ state, bytes, lastBytes, behindSince, ...platform }) => ({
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
    dropped,
    findings: findingsOf({ ...recording, dropped }, sender),
  };
}

/** The stream is back, and no BRB screen stood in for it. `isNoDrop`: the streamer had closed the app, or stopped OBS. */
function carryOn(ended: Recording, at: number, isNoDrop: boolean): Recording {
  const { streamId: _, isEndTold: __, isRelayLost, endedAt, ...recording } = structuredClone(ended);
  const goneMs = at - endedAt;
  for (const one of recording.platforms) if (!one.failed && !one.stoppedByHand) noteCut(one, 'sender');
  // It has ended nothing after all.
  const senderTrouble = { ...recording.senderTrouble, obs_lost: '' };
  const next = { ...recording, endedAt: 0, lastAt: at, senderTrouble, heldToTheEnd: {} };
  // It ended on the BRB screen: that drop is counted.
  const isCounted = lastTurn(next) === 'obs_dropped';
  if (isRelayLost && !isCounted) {
    noteEvent(next, { at: endedAt, type: 'relay_dropped', ...lastViewers(ended, endedAt) });
    noteEvent(next, { at, type: 'relay_back', ms: goneMs });
    return next;
  }
  if (isNoDrop && !isCounted) return next;
  if (!isNoDrop) next.goneMs = (next.goneMs ?? 0) + goneMs;
  if (!isCounted) {
    next.obsDrops++;
    next.droppedSource = next.sentBy ?? next.source;
    const viewers = lastViewers(ended, endedAt);
    noteEvent(next, { at: endedAt, type: 'obs_dropped', feed: 'main', noClip: true, ...viewers });
  }
  noteEvent(next, { at, type: 'obs_back', feed: 'main', ms: goneMs });
  return next;
}

/** The next day of a stream that never ends. Its platforms go on as they are, with nothing counted yet. */
function nextDay(before: Recording, at: number): Recording {
  const { source, videos, holding, conditions, ingest, health, platforms, obsBefore } = before;
  const next = {
    ...newRecording(at),
    source,
    videos: videos.slice(-1),
    holding,
    conditions,
    ingest,
    obsBefore,
  };
  next.health.watched = health.watched;
  next.platforms = platforms.map(one => ({
    ...one,
    liveMs: 0,
    drops: 0,
    reconnects: 0,
    failed: false,
    stoppedByHand: false,
    lastError: '',
    bytes: 0,
    behindMs: undefined,
  }));
  return next;
}

/**
 * Follows one stream after the other, and tells of each how it went. `saved`: one that ran when it was saved, to be
 * carried on. `goesOn`: whether what comes in now is the stream whose picture has ended.
 */
export function createReport(
  saved: Recording | null = null,
  goesOn: (ended: Recording) => boolean = () => false,
) {
  let recording = saved?.endedAt ? null : saved;
  /** It may be back. */
  let last = saved?.endedAt ? saved : null;
  let early: { events: ReportEvent[]; sender: SenderInfo | null; at: number } = {
    events: [],
    sender: null,
    at: 0,
  };
  let short: ShortReport | null = null;

  function begin(at: number) {
    const before = last;
    last = null;
    if (before && goesOn(before)) return carryOn(before, at, before === saved || before.isEndTold === true);
    const begun = newRecording(at);
    const { events, sender, at: told } = early;
    early = { events: [], sender: null, at: 0 };
    if (sender) noteSender(begun, sender, told);
    for (const event of events) if (at - event.at < EARLY_MS) noteEvent(begun, event);
    return begun;
  }

  function end(ended: Recording, at: number) {
    recording = null;
    last = ended;
    ended.endedAt = at;
    const isLong = at - ended.startedAt >= SHORTEST_MS;
    if (isLong && ended.platforms.length > 0) return finish(ended);
    const shortWhy = ended.platforms.length > 0 ? 'under-a-minute' : 'no-platforms';
    short = { ...finish(ended), short: true, shortWhy };
    return null;
  }

  return {
    /** Answers the report at the status that ends a stream of a minute or more with at least one platform. */
    update(status: ReportedStatus, at = Date.now()): AfterStreamReport | null {
      const isActive = activeFeeds(status).length > 0;
      if (!recording && !isActive) return null;
      recording ??= begin(at);
      followClock(recording, at);
      const passed = Math.max(0, at - recording.lastAt);
      recording.lastAt = at;

      const { source, videoName, app = '' } = status;
      recording.ingest.app ||= app;
      if (source && (!recording.source || source === 'video')) recording.source = source;
      if (videoName && !recording.videos.includes(videoName) && recording.videos.length < MOST_VIDEOS) {
        recording.videos.push(videoName);
      }
      for (const [kind, text] of Object.entries(status.senderTrouble ?? {})) {
        if (text) recording.senderTrouble = { ...recording.senderTrouble, [kind]: text };
      }
      // The platforms that it sent to end one after the other, and the picture last.
      if (status.senderTrouble?.relay_lost) recording.isRelayLost = true;
      if (status.senderTrouble?.obs_lost) recording.droppedSource = recording.sentBy;
      followSignal(recording, status);
      followFeeds(recording, status, at, passed);
      followHealth(recording, status, at, passed);
      for (const destination of status.destinations) followPlatform(recording, destination, { at, passed });
      takeSample(recording, status, at);
      if (FEEDS.some(feed => status.feeds[feed]?.online)) recording.sentBy = source;
      if (isActive) return null;
      recording.isEndTold = status.isEndTold;
      return end(recording, at);
    },
    isRunning: () => recording !== null,
    /** By which the stream that runs is known, until the PC's clock is put right. */
    startedAt: () => recording?.startedAt,
    /** Of the stream that runs. */
    current: () => recording && finish(recording),
    /** A stream that never ends gets a report a day. */
    split(at = Date.now()) {
      if (!recording || recording.platforms.length === 0) return null;
      const day = finish({ ...recording, endedAt: at });
      recording = nextDay(recording, at);
      return day;
    },

    note(text: string, at = Date.now()) {
      if (recording) noteEvent(recording, { at, type: 'note', detail: text.slice(0, 300) });
    },
    /** What sends the stream. */
    sender(info: SenderInfo, at = Date.now()) {
      if (recording) noteSender(recording, info, at);
      else early = { ...early, sender: { ...early.sender, ...info }, at };
    },
    log(event: { type: string; [field: string]: unknown }, at = Date.now()) {
      const cleaned = outsideEvent(event, at);
      if (!cleaned) return;
      if (recording) noteEvent(recording, cleaned);
      else early.events = [...early.events, cleaned].slice(-MOST_EARLY);
    },
    /** By destination. */
    viewers(counts: Record<string, unknown>, at = Date.now()) {
      if (recording) noteViewers(recording, counts, at);
    },
    trouble: (at = Date.now()) => recording && troubleOf(recording, at),
    /** The last one that was no stream, once. */
    takeShort() {
      const taken = short;
      short = null;
      return taken;
    },
    saved: () => structuredClone(recording),
    /** Whose picture has ended; null while one runs. */
    last: () => last,
  };
}
export type Report = ReturnType<typeof createReport>;
