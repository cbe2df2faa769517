import type { StreamPhase } from '#shared/live.ts';
import { byClock } from './byClock.ts';
import { fedNow, lastFedAt, sendersOf, TRAILS_MS, trails } from './fed.ts';
import { CUT_OFF_MS, ON_ITS_WAY_MS, type Run, runsNow } from './runs.ts';
import { WAIT_FOR_TWITCH_MS } from './session.ts';
import {
  heardPlatform,
  heardSender,
  isSure,
  type LiveReport,
  type PlatformSign,
  RESUME_GRACE_MS,
  SAME_CHAT_MS,
  type SenderReport,
  type SenderSign,
} from './signs.ts';

/** Somebody looks so often, unless the PC sleeps or the app is closed. */
export const LOOK_MS = 30_000;
export const UNWATCHED_MS = 4 * LOOK_MS;
/** What stopped so shortly before the stream's end has ended it. */
const TOGETHER_MS = 2 * 60_000;

/** "event": a platform that tells itself of each start and end, ahead of its record of the stream. */
export type Sender = 'event' | 'simulcast' | 'obs' | 'video';

/** One stream, from the first platform that had it to the last. */
export interface Stream {
  /** Names it: when it was first heard of. */
  id: number;
  startedAt: number;
  /** Until then another one ran: a platform may call both the same. */
  after: number;
  /** 0 while it runs. */
  endedAt: number;
  /** The end stands from then on: until then it may turn out to go on. */
  overAt: number;
  isOver: boolean;
  /** Nobody ended it. */
  brokeOff: boolean;
  /** A platform has had it from the simulcast. */
  wasTaken: boolean;
  /** The surest of those who say so. */
  by: 'platform' | Sender | 'chat';
  /** When its session began; 0 until then. */
  sessionAt: number;
  /** Since when counters of one stream count it; 0 while they still hold the last one's. */
  countedAt: number;
  /** As last shown. */
  title: string;
  category: string;
  platforms: { [platform: string]: { startedAt: number; endedAt: number } };
}

export interface StreamRecord {
  /** When somebody last looked. */
  at: number;
  /** Before that, nobody did: the app was closed, or the PC slept. */
  watchedSince: number;
  phase: StreamPhase;
  /** The one that runs, or the last one. */
  stream: Stream | null;
  /** Before this run of the app: when the last stream was over; 0 where nobody knows. */
  lastOverAt: number;
  platforms: { [platform: string]: PlatformSign };
  senders: { [Name in Sender]?: SenderSign };
  /** When a platform last got anything from here, whether or not it has been heard of by then. */
  fedAt: { [platform: string]: number };
  /** When what sends last got its line back; 0 for never. */
  backAt: number;
  /** Nobody but the streamer gets what goes to the simulcast. */
  isPrivate: boolean;
  /** Viewers see what stands in for a stream that broke off. */
  isHeld: boolean;
  /** A platform has taken what the simulcast sends, or nobody can tell. */
  isTaken: boolean;
  isStarting: boolean;
  /** What the platform that names the stream last said of it. */
  told: { platform: string; title: string; category: string } | null;
  /** What the streamer has called the next stream. */
  planned: { title: string; category: string } | null;
}

export interface SimulcastWord extends Pick<StreamRecord, 'isPrivate' | 'isHeld' | 'isTaken'> {
  report: SenderReport;
}

export type StreamNews =
  /** Time has passed. */
  | { type: 'time' }
  | { type: 'platform'; platform: string; report: LiveReport }
  /** Switched off: switched on again, it is judged afresh. */
  | { type: 'forget'; platform: string }
  | { type: 'sender'; sender: Sender; report: SenderReport; isStarting?: boolean }
  | ({ type: 'simulcast' } & SimulcastWord)
  /** Somebody ends what an OBS that is gone has left behind. */
  | { type: 'end' }
  | { type: 'about'; title: string; category: string };

export const NO_STREAM: StreamRecord = {
  at: 0,
  watchedSince: 0,
  phase: 'off',
  stream: null,
  lastOverAt: 0,
  platforms: {},
  senders: {},
  fedAt: {},
  backAt: 0,
  isPrivate: false,
  isHeld: false,
  isTaken: true,
  isStarting: false,
  told: null,
  planned: null,
};

export const isUnwatched = ({ at }: StreamRecord, now: number) => at > 0 && now - at > UNWATCHED_MS;

const signsOf = ({ platforms, senders }: StreamRecord) => [
  ...Object.values(platforms),
  ...Object.values(senders),
];
function hear(record: StreamRecord, news: StreamNews, now: number) {
  const { platforms, senders, stream } = record;
  switch (news.type) {
    case 'platform':
      platforms[news.platform] = heardPlatform(platforms[news.platform], news.report, now);
      break;
    case 'forget':
      delete platforms[news.platform];
      break;
    case 'sender':
      if (senders[news.sender]?.isCut && news.report.on && !news.report.isCut) record.backAt = now;
      senders[news.sender] = heardSender(senders[news.sender], news.report, now);
      record.isStarting = news.isStarting ?? record.isStarting;
      break;
    case 'simulcast':
      // For viewers the stream begins only now.
      if (news.report.on && ((record.isPrivate && !news.isPrivate) || (!record.isTaken && news.isTaken))) {
        for (const sender of Object.values(senders)) if (sender.on) sender.since = now;
      }
      senders.simulcast = heardSender(senders.simulcast, news.report, now);
      record.isPrivate = news.isPrivate;
      record.isHeld = news.isHeld;
      record.isTaken = news.isTaken;
      break;
    case 'end':
      if (senders.obs) senders.obs.isBroken = false;
      break;
    case 'about':
      if (!stream || stream.isOver) {
        record.planned = { title: news.title, category: news.category };
        break;
      }
      stream.title = news.title || stream.title;
      stream.category = news.category || stream.category;
  }
}

/** An end that isn't over yet was none, if this began before it or soon afterwards. */
const goesOn = ({ endedAt, isOver }: Stream, { since, isVague }: Run) =>
  endedAt === 0 || (!isOver && since - endedAt < (isVague ? SAME_CHAT_MS : RESUME_GRACE_MS));

const newStream = ({ stream: last, lastOverAt }: StreamRecord, now: number): Stream => ({
  id: Math.max(now, (last?.id ?? 0) + 1),
  startedAt: now,
  after: last?.endedAt ?? lastOverAt,
  endedAt: 0,
  overAt: 0,
  isOver: false,
  brokeOff: false,
  wasTaken: false,
  by: 'chat',
  sessionAt: 0,
  countedAt: 0,
  title: '',
  category: '',
  platforms: {},
});

/** When each platform had it. */
function notePlatforms({ platforms }: Stream, record: StreamRecord, now: number) {
  const { event } = record.senders;
  const told = event && isSure(event) ? event.to.map(id => [id, event] as const) : [];
  const seen = Object.entries(record.platforms).filter(([, sign]) => isSure(sign));
  const on = new Map<string, { since: number }>(
    [...told, ...seen].filter(([id]) => !trails(record, id, now)),
  );
  for (const [id, { since }] of on) {
    platforms[id] = { startedAt: platforms[id]?.startedAt ?? since, endedAt: 0 };
  }
  for (const [id, had] of Object.entries(platforms)) {
    if (on.has(id)) continue;
    const toldAt = event?.to.includes(id) ? event.endedAt : 0;
    had.endedAt ||= record.platforms[id]?.endedAt || lastFedAt(record, id) || toldAt || now;
  }
}

/** Twitch names the stream where it has it, else the platform that began first. What the streamer wrote since stands. */
function noteTold(stream: Stream, record: StreamRecord, now: number) {
  const { platforms, told } = record;
  const named = Object.keys(stream.platforms).filter(
    id => stream.platforms[id]!.endedAt === 0 && (platforms[id]?.title || platforms[id]?.category),
  );
  const [first] = named.sort((a, b) => stream.platforms[a]!.startedAt - stream.platforms[b]!.startedAt);
  const hasTwitch = named.includes('twitch');
  const platform = hasTwitch ? 'twitch' : first;
  if (!platform) return;
  const { title, category, namedAt } = platforms[platform]!;
  // At the end of an evening, the last platform would rename all of it: by what it has shown all the time, or shows late.
  const { endedAt = 0 } = (told && !hasTwitch && stream.platforms[told.platform]) || {};
  if (endedAt > 0 && (namedAt < endedAt || now - endedAt < RESUME_GRACE_MS)) return;
  const isNews = told?.platform !== platform;
  if (isNews || told.title !== title) stream.title = title || stream.title;
  if (isNews || told.category !== category) stream.category = category || stream.category;
  record.told = { platform, title, category };
}

/** OBS had gone, and the stream with it: at once, or once viewers had waited for it long enough. */
function hasBrokenOff({ startedAt, endedAt }: Stream, { senders: { obs }, phase }: StreamRecord) {
  if (!obs?.isBroken || obs.endedAt < startedAt) return false;
  return phase === 'held' || endedAt - obs.endedAt < TOGETHER_MS;
}

function judge(record: StreamRecord, now: number) {
  const runs = runsNow(record, now);
  let { stream } = record;
  if (runs.length > 0) {
    const isNew = !stream || !runs.some(run => goesOn(stream!, run));
    if (!stream || isNew) {
      stream = { ...newStream(record, now), ...record.planned };
      Object.assign(record, { told: null, planned: null });
    }
    // How long OBS has been sending holds a private test too: what an earlier run of the app saw begin, it can't correct.
    const isKnown = stream.startedAt < record.watchedSince;
    const starts = isKnown ? runs.filter(({ by }) => by === 'platform') : runs;
    // A platform may count it to the broadcast of the stream before.
    const since = starts.map(run => run.since).filter(at => at >= stream!.after);
    Object.assign(stream, { endedAt: 0, brokeOff: false, by: runs[0]!.by });
    stream.wasTaken ||= record.isTaken && runs.some(({ by }) => by === 'simulcast');
    stream.startedAt = Math.min(stream.startedAt, ...since);
    if (isNew && runs.every(({ isOld }) => isOld)) {
      stream.sessionAt = stream.startedAt;
      // Where no other stream is known, what has been counted so far may be its own.
      if (stream.after === 0) stream.countedAt = stream.startedAt;
    }
  }
  if (stream) notePlatforms(stream, record, now);
  if (stream?.endedAt === 0) noteTold(stream, record, now);
  if (stream?.endedAt === 0 && runs.length === 0) {
    const ends = [...Object.values(stream.platforms), ...Object.values(record.senders)].map(
      one => one.endedAt,
    );
    stream.endedAt = Math.max(stream.startedAt, ...ends);
    stream.overAt = now + RESUME_GRACE_MS;
    stream.brokeOff = hasBrokenOff(stream, record);
  }
  if (stream?.endedAt) stream.isOver ||= now >= stream.overAt;
  record.stream = stream;

  const isSent = sendersOf(record.senders).some(isSure);
  if (runs.length > 0) record.phase = record.isHeld ? 'held' : 'live';
  else if (isSent && record.isPrivate) record.phase = 'private';
  else if (isSent || record.isStarting) record.phase = 'connecting';
  else record.phase = record.stream ? 'ended' : 'off';
}

/** Whoever gets it; 0 while nothing is sent. */
export function sentSince(record: StreamRecord) {
  const starts = sendersOf(record.senders)
    .filter(isSure)
    .map(({ since }) => since);
  return starts.length > 0 ? Math.min(...starts) : 0;
}

/** How the stream stands after what was heard of it. */
export function nextRecord(before: StreamRecord, news: StreamNews, now: number): StreamRecord {
  const record = structuredClone(now < before.at ? byClock(before, now) : before);
  record.watchedSince ||= now;
  if (isUnwatched(before, now)) {
    record.watchedSince = now - LOOK_MS;
    // What was true then has to be told again.
    for (const sign of signsOf(record)) if (isSure(sign)) sign.endedAt = before.at;
  }
  for (const id of fedNow(record.senders)) record.fedAt[id] = now;
  hear(record, news, now);
  judge(record, now);
  record.at = now;
  return record;
}

/** When the record changes although nobody says anything; infinity when it won't. */
export function nextChangeAt(record: StreamRecord, now: number) {
  const { stream, platforms, senders, fedAt, watchedSince } = record;
  const times = [
    stream?.endedAt && !stream.isOver ? stream.overAt : 0,
    stream && !stream.sessionAt ? stream.id + WAIT_FOR_TWITCH_MS : 0,
    senders.obs?.on ? Math.max(senders.obs.since, watchedSince) + ON_ITS_WAY_MS : 0,
    senders.obs?.isLost ? senders.obs.endedAt + CUT_OFF_MS : 0,
    senders.event?.endedAt ? senders.event.endedAt + TRAILS_MS : 0,
    ...Object.values(platforms).map(({ offAt }) => offAt),
    ...Object.values(fedAt).map(at => at + TRAILS_MS),
  ];
  return Math.min(...times.filter(at => at > now));
}
