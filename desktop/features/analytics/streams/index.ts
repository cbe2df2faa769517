/*
 * Wires together the parts that follow a stream from recording to its summary. The recorder counts
 * the running stream, the book holds the closed ones, and the video views settle later what Twitch
 * counted. A closed session gets its summary at once unless its view count is pending; then
 * settling triggers it. Reads of sessions combine the book with the recorder's current one.
 * `start` sets the timers before it files an interrupted stream, and `stop` clears them and raises
 * a flag that ends the recount of older streams.
 */
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Away, StreamSession, WindowSummary } from '#shared/contract/streamAnalytics.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import type { CreateMessage } from '../../../connectors/languageModel.ts';
import type { HelixResult } from '../../../connectors/twitchAuth.ts';
import type { Joining, Stream } from '../../../hub/index.ts';
import { guard } from '../../../lib/guard.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import type { Notifications } from '../../../notices/notifications.ts';
import type { Store } from '../../../store/index.ts';
import type { Ask } from '../ask.ts';
import type { ViewerMetrics } from '../viewers/index.ts';
import { orderOf } from '../viewers/rowClock.ts';
import { createStreamList, streamSpans } from './joinedStreams.ts';
import { HEARTBEAT_MS } from './leftOpen.ts';
import { createStreamNotices } from './notices.ts';
import { recountOlder } from './olderCounts.ts';
import { createRecorder } from './runningStream.ts';
import { type About, createSessionBook, newAbout } from './savedStreams.ts';
import { createSideLogs } from './sideLogs.ts';
import { chatterKey } from './streamCounts.ts';
import { createNarratives } from './summary/askModel.ts';
import { createSummaries } from './summary/index.ts';
import { eachRow, type StreamWindow } from './timeSpans/rows.ts';
import { createVideoViews, POLL_MS } from './videoViews.ts';

interface Deps {
  keeper: Keeper;
  store: Pick<Store, 'settings'>;
  viewers: Pick<
    ViewerMetrics,
    'folder' | 'rowTime' | 'ready' | 'newcomersOf' | 'isFirstChat' | 'names' | 'people' | 'getDefaultChannel'
  >;
  /** Asks the logs beside the main thread. */
  ask: Ask;
  /** The one that runs, or the last one. */
  stream: () => Readonly<Stream> | null;
  /** The message is part of that stream. */
  onCounted: (message: ShownMessage, stream: Readonly<About>, at: number) => void;
  askTwitch: (path: string) => Promise<HelixResult>;
  /** The signed-in channel's; empty while nobody is signed in. */
  twitchUserId: () => string;
  notifications: Pick<Notifications, 'add'>;
  createMessage: CreateMessage;
  packaged: boolean;
  /** The record of a stream is complete. */
  onFiled: () => void;
  t: Translate;
  tp: TranslateCount;
}

/** Knows each stream from its first line to Twitch's final view count. */
export function createStreamAnalytics(deps: Deps) {
  const { keeper, store, viewers, ask, notifications, packaged, t, tp } = deps;
  const { folder, getDefaultChannel: channel } = viewers;
  const timers: NodeJS.Timeout[] = [];
  // `recountOlder` looks at this after each count it waited for, so a result that arrives after
  // `stop` is not written to the book.
  let isStopped = false;

  const book = createSessionBook(keeper, folder);
  const notices = createStreamNotices({ notifications, t, tp });
  const narratives = createNarratives({ keeper, folder, createMessage: deps.createMessage });
  const summaries = createSummaries({ book, narratives, summarizeWindow, store, packaged, notices, t });
  const recorder = createRecorder({
    keeper,
    folder,
    book,
    bornAt: viewers.rowTime(),
    channel,
    stream: deps.stream,
    // `countWindow` is a constant defined further down. The arrow function looks it up when
    // called; naming it here directly would throw while this object is built.
    countWindow: (from, to, away) => countWindow(from, to, away),
    // Feeds the recorder's own tally row by row, whereas `countWindow` gets finished counts back
    // from `ask`.
    async recount(tally, from, to) {
      await viewers.ready;
      const newcomers = viewers.newcomersOf(from, to);
      await eachRow(windowOf(from, to), row => {
        // A row ordered after `to` is left out here, so it can't enter the tally through this
        // recount.
        if (orderOf(row) <= to) tally.add(row, { isFirstTimer: newcomers.has(chatterKey(row)) });
      });
    },
    onCounted: deps.onCounted,
    isOwnOrBot: row => viewers.people().isOwnOrBotRow(row),
    isFirstChat: viewers.isFirstChat,
    // The notice goes out before `onFiled`, and the summary is started without waiting for it.
    onClosed(session) {
      notices.ended(session);
      deps.onFiled();
      // Those of Twitch wait for their views.
      if (session.vodFinalState !== 'pending') void summaries.triggerAiSummary(session.id);
    },
  });
  const { current, countModAction, getCurrent } = recorder;
  // 0 stands for no running stream, so callers must not take it for a session's id.
  const currentId = () => current()?.id ?? 0;
  const sideLogs = createSideLogs({ keeper, folder, currentId, countModAction });
  const { pollVodSettlement } = createVideoViews({
    book,
    askTwitch: deps.askTwitch,
    userId: deps.twitchUserId,
    // The notice announces a summary only if nothing speaks against one at this moment: `whyNot`
    // gives null then.
    onSettled(session) {
      notices.viewsCounted(session, summaries.whyNot() === null);
      void summaries.triggerAiSummary(session.id);
    },
  });
  // Joined streams need the counts alone, so `lastAt` is dropped.
  const joinStreams = createStreamList({
    countSpan: async (from, to, away) => (await countWindow(from, to, away)).counts,
    channel,
  });

  // Channel and names are read anew for each window, so a count that starts after a change uses
  // the new values.
  const windowOf = (from: number, to: number): StreamWindow => ({
    folder,
    from,
    to,
    channel: channel(),
    names: viewers.names(),
  });
  const countWindow = async (from: number, to: number, away?: readonly Away[]) => {
    // Until then nobody can tell who was new.
    await viewers.ready;
    // Only the keys of the newcomers go along with the question, as a set.
    const newcomers = new Set(viewers.newcomersOf(from, to).keys());
    return ask('countWindow', windowOf(from, to), newcomers, away);
  };

  /** The same numbers as of a stream, for any time. */
  async function summarizeWindow(from: number, to: number): Promise<WindowSummary> {
    // Shaped like a session so that it can be shown as one: the counts replace the blank values of
    // `newAbout`, and `synthetic` marks that no such stream was recorded.
    const { counts } = await countWindow(from, to);
    const about = newAbout({ id: book.nextId(), startedAt: from, channel: channel() });
    return { ...about, ...counts, endedAt: to, synthetic: true };
  }

  /** Other channels stay on disk. Of Twitch, only the streamer's own one is ever heard. */
  const isOwn = ({ channel: theirs, platform }: StreamSession) =>
    !channel() || !theirs || theirs === channel() || platform === 'twitch';
  // The running session is compared first, and the book is searched only for other ids.
  function getSession(id: number) {
    const current = getCurrent();
    return current?.id === id ? current : book.find(id);
  }
  // The running session goes last to keep the oldest first, the order that `groupForJoin` relies
  // on.
  const withCurrent = (closed: readonly StreamSession[]) => {
    const current = getCurrent();
    return current ? [...closed, current] : closed;
  };
  /** The oldest first. `wanted` names another channel. */
  const lastSessions = (limit: number, wanted: string) => {
    // An empty `wanted` falls back to `isOwn`. The limit applies to closed sessions, and a running
    // one comes on top: a limit of 20 can give 21.
    const closed = book.all().filter(wanted ? session => session.channel === wanted : isOwn);
    return withCurrent(closed.slice(-limit)).map(session => ({
      ...session,
      firstTimeChatters: Math.min(session.firstTimeChatters, session.uniqueChatters),
    }));
  };

  return {
    on: {
      ...sideLogs.on,
      // The recorder looks up the stream itself through `deps.stream`.
      streamMoved: () => recorder.follow(),
      shown({ kind, platform, userId, msgId, all }) {
        if (kind === 'moderation' && userId && !msgId && !all) recorder.noteBanned(`${platform}:${userId}`);
      },
    } as NonNullable<Joining['on']>,
    /** Whom moderators removed then. */
    bannedWithin: (from: number, to: number) =>
      new Set([
        ...book
          .all()
          .filter(session => session.startedAt < to && session.endedAt > from)
          .flatMap(({ banned = [] }) => banned),
        ...recorder.banned(),
      ]),
    record: recorder.record,
    getCurrent,
    getSession,
    windowOf,
    /** When it ran; null for one that nobody knows. */
    spanOf(id: number) {
      const session = getSession(id);
      // A running session has an `endedAt` of 0, so its span reaches up to now.
      return session && { from: session.startedAt, to: session.endedAt || Date.now() };
    },
    startSession: recorder.startSession,
    endSession: recorder.endSession,
    // `lastSessions` builds a new array, so reversing it in place leaves the book's order alone.
    listSessions: (limit: number, wanted = '') => lastSessions(limit, wanted).reverse(),
    /** With what a restart tore apart joined again. */
    listStreams: (limit: number, wanted = '') => joinStreams(lastSessions(limit, wanted)),
    deleted: book.deleted,
    // Takes all of the own sessions without a limit, since the caller measures its windows by
    // these starts.
    streamSpans: () => streamSpans(withCurrent(book.all().filter(isOwn))),
    /** The running one stays. */
    deleteSessions(ids: readonly number[]) {
      // The check for a truthy id matters while nothing runs: `currentId` is 0 then, and an id of
      // 0 would otherwise count as the running one.
      const skipped = ids.filter(id => id && id === currentId());
      return { deleted: book.remove(new Set(ids)), skipped };
    },
    summarizeWindow,
    pollVodSettlement,
    triggerAiSummary: summaries.triggerAiSummary,
    whyNoSummary: summaries.whyNot,
    generateNarrative: narratives.generateNarrative,

    async start() {
      const settle = () => guard('stream-analytics', 'view counts', pollVodSettlement);
      // `unref` keeps the timers from holding the process open by themselves.
      timers.push(setInterval(recorder.heartbeat, HEARTBEAT_MS).unref());
      timers.push(setInterval(settle, POLL_MS).unref());
      summaries.resume();
      // Awaited, so that the interrupted stream has been dealt with before view counts are fetched
      // and older streams are counted again. Those two then run on without holding up `start`.
      await guard('stream-analytics', 'filing the interrupted stream', recorder.start);
      // It may run for some minutes only.
      void settle();
      void guard('stream-analytics', 'counting older streams', () =>
        recountOlder(book, countWindow, () => isStopped),
      );
    },
    stop() {
      isStopped = true;
      // `splice(0)` empties the list while clearing it, so a second `stop` finds no timers left.
      for (const timer of timers.splice(0)) clearInterval(timer);
      recorder.stop();
      sideLogs.stop();
    },
  };
}
export type StreamAnalytics = ReturnType<typeof createStreamAnalytics>;
