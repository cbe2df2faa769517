import type { LiveSource, StreamPhase } from '#shared/live.ts';
import { staysOpen } from '#shared/platforms/list.ts';
import { isNumber, isObject } from '#shared/settings/rules.ts';
import { fedNow, lastFedAt, sendersOf, TRAILS_MS, trails } from './fed.ts';
import { WAIT_FOR_TWITCH_MS } from './session.ts';
import {
  BLIP_MS,
  heardPlatform,
  heardSender,
  isOldNews,
  isSure,
  isSurelyLive,
  type LiveReport,
  type PlatformSign,
  RESUME_GRACE_MS,
  SAME_CHAT_MS,
  type SenderReport,
  type SenderSign,
} from './signs.ts';

/** Somebody looks so often, unless the PC sleeps or the app is closed. */
export const LOOK_MS = 30_000;
const UNWATCHED_MS = 4 * LOOK_MS;
/** Until then, what OBS sends is still on its way through the simulcast. */
const ON_ITS_WAY_MS = 10_000;
/** What stopped so shortly before the stream's end has ended it. */
const TOGETHER_MS = 2 * 60_000;
/** So long it may send on without its link. Its PC may have lost its power, too. */
const CUT_OFF_MS = 2 * 60 * 60_000;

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
  ...{ at: 0, watchedSince: 0, phase: 'off', stream: null, lastOverAt: 0 },
  ...{ platforms: {}, senders: {}, fedAt: {} },
  ...{ isPrivate: false, isHeld: false, isTaken: true, isStarting: false, told: null, planned: null },
};

export const isUnwatched = ({ at }: StreamRecord, now: number) => at > 0 && now - at > UNWATCHED_MS;

const signsOf = ({ platforms, senders }: StreamRecord) => [
  ...Object.values(platforms),
  ...Object.values(senders),
];
/** Those that have the stream, as far as anybody can tell. */
export const platformsOn = (record: StreamRecord, now: number) =>
  Object.keys(record.platforms).filter(
    id => isSurelyLive(record.platforms[id]!, now) && !trails(record, id, now),
  );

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

interface Run {
  by: Stream['by'];
  since: number;
  isOld: boolean;
  /** It doesn't say which stream it stands for. */
  isVague?: boolean;
}

/** A stream that runs goes on while a platform is connected to anew. */
const mayBeSeen = ({ isPrivate, isTaken, stream }: StreamRecord) =>
  !isPrivate && (isTaken || stream?.endedAt === 0);

/** Viewers have what OBS sends, although nobody else says so. */
function isObsSeen(record: StreamRecord, now: number) {
  const { senders, isPrivate, stream, watchedSince } = record;
  const { obs, simulcast } = senders;
  if (!obs?.isOurs) return true;
  // Once it has come in, the simulcast knows better since when.
  const isIn = simulcast !== undefined && isSure(simulcast);
  if (!obs.isCut) {
    const isOnItsWay = now - Math.max(obs.since, watchedSince) < ON_ITS_WAY_MS;
    return !isIn && !isOnItsWay && mayBeSeen(record);
  }
  // The stream that ran comes back with OBS's line.
  const wasIn = !simulcast || (simulcast.to.length > 0 && (isIn || simulcast.endedAt >= obs.since));
  return !isPrivate && wasIn && !!stream && !stream.isOver && obs.since <= (stream.endedAt || now);
}

/** All that say that viewers have a stream now, the surest first. */
function runsNow(record: StreamRecord, now: number): Run[] {
  const { platforms, senders, isTaken, stream, watchedSince } = record;
  const { event, obs, video, simulcast } = senders;
  function runsThere(by: Run['by'], isWanted: (source: LiveSource) => boolean): Run[] {
    const live = platformsOn(record, now).filter(id => isWanted(platforms[id]!.source));
    return live.map(id => {
      const sign = platforms[id]!;
      const isLeftOver = staysOpen(id) && stream !== null && sign.since < stream.endedAt;
      return {
        by,
        since: isLeftOver ? now : sign.since,
        isOld: isOldNews(sign, watchedSince),
        isVague: isLeftOver || by === 'chat',
      };
    });
  }
  const runs = (by: Run['by'], sign: SenderSign | undefined, isPublic: boolean): Run[] =>
    sign && isSure(sign) && isPublic ? [{ by, since: sign.since, isOld: sign.since < watchedSince }] : [];
  const isPublic = mayBeSeen(record);
  const endedAt = stream?.isOver ? 0 : stream?.endedAt;
  /** Nothing of it arrives: it keeps the stream that runs, and says nothing of its start. */
  const keeping = (sign: SenderSign | undefined) => sign && { ...sign, since: endedAt || now };
  /** Its link is gone, and no platform had the stream that could tell of an end. */
  const isCutOff = obs?.isLost && stream?.by === 'obs' && Object.keys(stream.platforms).length === 0;
  const maySendOn =
    isCutOff && stream.endedAt === 0 && now - obs.endedAt < CUT_OFF_MS && (isPublic || !obs.isOurs);
  return [
    ...runsThere('platform', source => source === 'stream'),
    ...runs('event', event, event?.to.some(id => !trails(record, id, now)) === true),
    ...runs('simulcast', isTaken ? simulcast : keeping(simulcast), isPublic),
    ...runs('obs', obs?.isCut ? keeping(obs) : obs, isObsSeen(record, now)),
    ...runs('video', video, isPublic),
    ...(maySendOn ? [{ by: 'obs', since: obs.since, isOld: false } as const] : []),
    ...runsThere('chat', source => source !== 'stream'),
  ];
}

/** An end that isn't over yet was none, if this began before it or soon afterwards. */
const goesOn = ({ endedAt, isOver }: Stream, { since, isVague }: Run) =>
  endedAt === 0 || (!isOver && since - endedAt < (isVague ? SAME_CHAT_MS : RESUME_GRACE_MS));

const newStream = ({ stream: last, lastOverAt }: StreamRecord, now: number): Stream => ({
  id: Math.max(now, (last?.id ?? 0) + 1),
  startedAt: now,
  after: last?.endedAt ?? lastOverAt,
  ...{ endedAt: 0, overAt: 0, isOver: false, brokeOff: false, by: 'chat', sessionAt: 0, countedAt: 0 },
  ...{ title: '', category: '', platforms: {} },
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
  // At the end of an evening, the last platform to notice would rename all of it.
  const before = told && !hasTwitch && stream.platforms[told.platform];
  if (before && before.endedAt > 0 && now - before.endedAt < RESUME_GRACE_MS) return;
  const { title, category } = platforms[platform]!;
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

/** What is still to come, and how far ahead at most. */
const TO_COME = new Map([
  ['overAt', RESUME_GRACE_MS],
  ['offAt', BLIP_MS],
]);
/** The PC's clock may have been put back: then nothing has happened later than now. */
const byClock = <Known extends object>(known: Known, now: number): Known =>
  Object.fromEntries(
    Object.entries(known).map(([name, value]) => {
      if (isObject(value)) return [name, byClock(value, now)];
      const isTime = isNumber(value) && name !== 'id';
      return [name, isTime ? Math.min(value, now + (TO_COME.get(name) ?? 0)) : value];
    }),
  ) as Known;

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

/** Older versions noted less. */
export interface SavedRecord extends Partial<Pick<StreamRecord, 'senders' | 'fedAt'>> {
  stream: Omit<Stream, 'sessionAt' | 'countedAt' | 'brokeOff'> &
    Partial<Pick<Stream, 'sessionAt' | 'countedAt' | 'brokeOff'>>;
  confirmedAt?: number;
  /** False where the app was killed. */
  isClosed?: boolean;
}
/** Null before the first stream. */
export const savedRecord = (
  { stream, senders, fedAt, at }: StreamRecord,
  isClosed: boolean,
): SavedRecord | null => stream && { stream, senders, fedAt, confirmedAt: at, isClosed };

/** Until they are heard of, they may well send on. */
function outOfReach({ event: _, ...senders }: StreamRecord['senders'], confirmedAt: number) {
  const lost = Object.entries(senders).map(([name, sign]) => {
    return [name, isSure(sign) ? { ...sign, on: false, isLost: true, endedAt: confirmedAt } : sign];
  });
  return Object.fromEntries(lost) as StreamRecord['senders'];
}

/**
 * After a crash: whoever still has the same stream goes on with it. Else it ended when it was last confirmed.
 * `bootedAt`: when this PC was started.
 */
export function afterRestart(before: SavedRecord | null, now: number, bootedAt = 0): StreamRecord {
  if (!before) return NO_STREAM;
  const { stream: saved, confirmedAt = 0, senders = {}, fedAt = {} } = byClock(before, now);
  for (const id of fedNow(senders)) fedAt[id] = confirmedAt;
  const known = { ...NO_STREAM, senders: outOfReach(senders, confirmedAt), fedAt };
  const { startedAt } = saved;
  if (saved.isOver) return { ...known, lastOverAt: saved.endedAt };
  const endedAt = saved.endedAt || Math.max(Math.min(confirmedAt, now), startedAt);
  // What sent it from this PC went down together with the app.
  const isCrash = before.isClosed === false && (senders.simulcast?.on === true || bootedAt > confirmedAt);
  const stream = {
    ...{ sessionAt: startedAt, countedAt: startedAt },
    ...saved,
    brokeOff: saved.endedAt ? saved.brokeOff === true : isCrash,
    // An end that was seen stands as soon as it would have without the restart.
    ...{ endedAt, overAt: saved.endedAt ? saved.overAt : now + RESUME_GRACE_MS },
  };
  return { ...known, phase: 'ended', stream };
}
