import { uptime } from 'node:os';
import { isDeepStrictEqual } from 'node:util';
import type { Broadcast } from '#shared/contract/index.ts';
import { isOnAir, type LiveSnapshot, type LiveState, type StreamView } from '#shared/live.ts';
import { platformIds } from '#shared/platforms/list.ts';
import { coalesce } from '../../lib/coalesce.ts';
import type { Keeper } from '../../lib/keeper.ts';
import type { Store } from '../../store/index.ts';
import type { Emit } from '../engineEvents.ts';
import type { Joined, Tell } from '../joining.ts';
import { isLeftOpen, trails } from './fed.ts';
import {
  isUnwatched,
  LOOK_MS,
  nextChangeAt,
  nextRecord,
  type Sender,
  type SimulcastWord,
  type Stream,
  type StreamNews,
  type StreamRecord,
  sentSince,
  UNWATCHED_MS,
} from './record.ts';
import { wasFound } from './runs.ts';
import { afterRestart, leftRunning, readSaved, savedRecord } from './saved.ts';
import { chosenSignal, type SessionSignal, sessionSignal, signalledAt } from './session.ts';
import { isLive, isSure, type LiveReport, type SenderReport } from './signs.ts';

export type { Stream } from './record.ts';
export { RESUME_GRACE_MS } from './signs.ts';

/** Viewer counts change all the time, and no overlay needs each one. */
const FRAME_MS = 1000;

/** What is sent reaches nobody yet, or nobody but the streamer. */
const isUnseen = ({ phase }: StreamRecord) => phase === 'private' || phase === 'connecting';

interface Deps {
  keeper: Keeper;
  store: Pick<Store, 'settings' | 'twitchAuth'>;
  tell: Tell;
  obs: Joined['obs'];
  broadcast: Broadcast;
  emit: Emit;
  /** `endedAt`: when that platform had a stream last; 0 when that isn't known. */
  wentLive: (platform: string, endedAt: number) => void;
}

/** The app's one notion of a running stream. Whoever can tell, tells it; all others ask it. */
export function createStream({ keeper, store, tell, obs, broadcast, emit, wentLive }: Deps) {
  let timer: NodeJS.Timeout | undefined;
  let clock: NodeJS.Timeout | undefined;
  let isClosing = false;
  /** In seconds since the PC's start, its sleep included. */
  let lookedAt = Number.NEGATIVE_INFINITY;
  const frame = coalesce(() => broadcast('liveState', { liveState: payload() }), FRAME_MS);
  const file = keeper.file({
    name: 'stream.json',
    area: 'stream',
    subject: 'streams',
    holds: 'object or null',
    content: () => savedRecord(record, isClosing, saved),
  });
  const saved = readSaved(file.load());
  let record: StreamRecord = afterRestart(saved, Date.now(), Date.now() - uptime() * 1000);

  const chosen = () => chosenSignal(store, obs().connected);
  const isLiveOn = (known: StreamRecord, id: string, now: number) =>
    isLive(known.platforms[id]!, now) && !isLeftOpen(known, id, now);
  const liveOf = (known: StreamRecord, now: number) =>
    Object.keys(known.platforms).filter(id => isLiveOn(known, id, now));

  /** For the streamer's actions. Of a platform that was switched off, nothing is said. */
  function announce(before: StreamRecord, now: number) {
    const [were, are] = [liveOf(before, before.at), liveOf(record, now)];
    for (const id of are) {
      if (were.includes(id)) continue;
      wentLive(id, Math.max(before.platforms[id]?.endedAt ?? 0, before.stream?.platforms[id]?.endedAt ?? 0));
      if (wasFound(record, id)) continue;
      console.log('[live]', id, 'went live');
      emit({ type: 'platform_live', platform: id });
    }
    for (const id of were) {
      if (are.includes(id) || !record.platforms[id]) continue;
      console.log('[live]', id, 'went offline');
      emit({ type: 'platform_offline', platform: id });
      // TikTok stops counting when its live ends, and never says 0.
      feedViewerGoal(id, 0);
    }
  }

  function beginSession(signal: SessionSignal) {
    console.log(`[session] stream session started (source=${signal})`);
    tell('streamStarted');
    emit({ type: 'stream_session_start', platform: signal });
  }
  function endSession({ endedAt }: Stream) {
    console.log('[session] stream session ended');
    tell('streamEnded');
    // Nobody thanks yesterday's viewers.
    if (endedAt >= record.watchedSince) emit({ type: 'stream_session_end', platform: chosen().signal });
  }
  /** A stream has one session, which ends with it. */
  function followSession({ stream: was }: StreamRecord, now: number) {
    const { stream } = record;
    const isOver = stream?.id !== was?.id || stream?.isOver;
    if (was?.sessionAt && !was.isOver && isOver) endSession(stream?.id === was.id ? stream : was);
    if (!stream) return;
    const choice = chosen();
    const signal = sessionSignal(record, choice, now);
    // While the session still waits for Twitch, viewers' support counts already.
    const isCounted = stream.sessionAt || signal || (choice.isAutomatic && isOnAir(record.phase));
    if (isCounted && !stream.countedAt) {
      stream.countedAt = now;
      tell('streamOnline', choice.isAutomatic ? stream.startedAt : signalledAt(record, signal));
    }
    if (!signal) return;
    stream.sessionAt = now;
    beginSession(signal);
  }

  function move(news: StreamNews, now: number) {
    const before = record;
    const shown = snapshot();
    record = nextRecord(before, news, now);
    clearTimeout(timer);
    const dueAt = nextChangeAt(record, now);
    if (dueAt < Number.POSITIVE_INFINITY) timer = setTimeout(look, dueAt - now).unref();
    if (record.phase !== before.phase) console.log(`[stream] ${record.phase} (${record.stream?.by ?? '-'})`);
    followSession(before, now);
    announce(before, now);
    if (!isDeepStrictEqual(snapshot(), shown)) frame.request();
    // Whoever has just pressed "Go live" waits for it, and that OBS is back is told at once, too.
    if (record.phase !== before.phase || record.backAt !== before.backAt) frame.flush();
    const hasMoved = !isDeepStrictEqual(record.stream, before.stream);
    if (hasMoved || !isDeepStrictEqual(record.senders, before.senders)) file.changed();
    if (hasMoved && record.stream) tell('streamMoved', record.stream);
  }
  function hear(news: StreamNews) {
    if (isClosing) return;
    const now = Date.now();
    const wasWatched = uptime() - lookedAt <= UNWATCHED_MS / 1000;
    lookedAt = uptime();
    // Only the PC's clock was put forward.
    if (wasWatched && isUnwatched(record, now)) record = { ...record, at: now };
    // What ended while nobody looked ended before the news.
    if (isUnwatched(record, now)) move({ type: 'time' }, now);
    move(news, now);
  }
  const look = () => hear({ type: 'time' });

  const view = (): StreamView => {
    const { phase, stream, backAt, watchedSince } = record;
    // OBS may begin long after a phone that streams to another platform.
    const steady = (since: number) => since && Math.max(since, sentSince(record), backAt, watchedSince);
    if (isUnseen(record)) {
      const startedAt = sentSince(record);
      return { phase, startedAt, steadySince: steady(startedAt), endedAt: 0, brokeOff: false };
    }
    const { startedAt = 0, endedAt = 0, brokeOff = false } = stream ?? {};
    return { phase, startedAt, steadySince: steady(startedAt), endedAt, brokeOff };
  };
  function snapshot(): LiveSnapshot {
    const now = Date.now();
    const stream = view();
    const active = isOnAir(stream.phase);
    const platforms = Object.entries(record.platforms).map(([id, sign]) => {
      const live = isLiveOn(record, id, now);
      const { viewerCount, source, since } = sign;
      const trailing = live && trails(record, id, now) && { trails: true as const };
      return [id, { live, viewerCount, startedAt: live ? since : 0, source, ...trailing }] as const;
    });
    return {
      platforms: Object.fromEntries(platforms),
      session: { active, startedAt: active ? stream.startedAt : 0 },
      stream,
    };
  }

  /** The streamer may leave a platform out of the viewer total. */
  const counted = (): Record<string, boolean | undefined> => store.settings.sendaro?.viewerTotal ?? {};
  function payload(): LiveState {
    const now = snapshot();
    const sources = Object.entries(now.platforms)
      .filter(([id, { live }]) => live && counted()[id] !== false)
      .map(([platform, { viewerCount }]) => ({ platform, viewerCount }));
    return { ...now, viewers: { total: sources.reduce((sum, one) => sum + one.viewerCount, 0), sources } };
  }

  function feedViewerGoal(platform: string, count: number) {
    tell('viewersChanged', platform, counted()[platform] === false ? 0 : count);
  }
  const set = (platform: string, report: LiveReport) => hear({ type: 'platform', platform, report });

  return {
    set,
    /** What a platform itself says of its stream: for the live panels, the viewers goal and the analytics. */
    setStream(platform: string, stream: LiveReport & { live: boolean; viewerCount: number }) {
      const { live, viewerCount } = stream;
      const viewers = live ? viewerCount : 0;
      set(platform, { ...stream, viewerCount: viewers, source: 'stream' });
      feedViewerGoal(platform, viewers);
      if (live) tell('viewersCounted', platform, viewers);
    },
    /** It was asked, and gave no answer. What ran there when the app was closed goes on until somebody knows better. */
    noteSilence(platform: string) {
      const startedAt = record.platforms[platform] ? 0 : leftRunning(saved, platform, Date.now());
      if (startedAt) set(platform, { live: true, startedAt, source: 'stream' });
    },
    forget: (platform: string) => hear({ type: 'forget', platform }),
    noteSender: (sender: Sender, report: SenderReport, isStarting = false) =>
      hear({ type: 'sender', sender, report, isStarting }),
    /** The simulcast's word, from this PC or the cloud: it alone knows who gets what it is sent. */
    noteSimulcast: (word: SimulcastWord) => hear({ type: 'simulcast', ...word }),
    /** Somebody ends what an OBS that is gone has left behind. */
    noteEnd: () => hear({ type: 'end' }),
    /** As a platform shows them now. */
    noteAbout: (title: string, category: string) => hear({ type: 'about', title, category }),

    payload,
    view,
    /** The one that runs, or the last one. */
    stream: (): Readonly<Stream> | null => record.stream,
    /** The one that viewers have; null while none runs. */
    running: (): Readonly<Stream> | null => (isOnAir(record.phase) ? record.stream : null),
    /** Viewers have it from this PC's simulcast. */
    endsWithApp() {
      const { simulcast } = record.senders;
      const isFromHere = simulcast !== undefined && isSure(simulcast) && !simulcast.isInCloud;
      return isOnAir(record.phase) && isFromHere && simulcast.to.length > 0;
    },
    /** Viewers have a stream, or will in a moment. */
    isOn: () => isOnAir(record.phase) || record.phase === 'connecting',
    /** Every platform with whether the streamer is live there. */
    platformLiveStates(): Record<string, boolean> {
      const { platforms } = snapshot();
      return Object.fromEntries(
        platformIds({ kind: 'streaming' }).map(id => [id, platforms[id]?.live ?? false]),
      );
    },
    feedViewerGoal,
    start() {
      isClosing = false;
      look();
      clock ??= setInterval(() => {
        look();
        if (isOnAir(record.phase)) file.changed();
      }, LOOK_MS).unref();
    },
    /** What the app ends with itself, such as the simulcast, is no end of the stream: the next start may find it running. */
    stop() {
      isClosing = true;
      if (record.stream) file.changed();
      clearTimeout(timer);
      clearInterval(clock);
      clock = undefined;
      frame.cancel();
    },
  };
}
export type StreamKeeper = ReturnType<typeof createStream>;
