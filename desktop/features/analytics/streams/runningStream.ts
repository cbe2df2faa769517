import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Away, StreamSession } from '#shared/contract/streamAnalytics.ts';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { Stream } from '../../../hub/index.ts';
import { guard } from '../../../lib/guard.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { type CountWindow, createOpenNote, type Left, type Noted } from './leftOpen.ts';
import type { SessionBook } from './savedStreams.ts';
import { type About, newAbout, vodStateOf } from './savedStreams.ts';
import { createTally, type Tally } from './streamCounts.ts';

/** After an end by hand, who still writes opens no new one. */
const STRAGGLER_MS = 10 * 60_000;
/** A stream that was started by hand may go on as the one that a platform has. */
const SAME_START_MS = 10 * 60_000;
/** One that was started by hand, and that no platform has, ends by itself. */
const IDLE_MS = 30 * 60_000;
/** Platforms tell of their streams some minutes late. */
const WAITING_MS = 5 * 60_000;
/** Chat may come while its platform is still asked whether anybody is live. */
const AHEAD_MS = 10_000;

type EndedReason = NonNullable<StreamSession['endedReason']>;
interface Start {
  channel?: string;
  platform?: string;
  title?: string;
  game?: string;
}
interface Open extends Noted {
  tally: Tally;
  /** 0 while it goes on. */
  endedAt: number;
  /** It can't have begun earlier: another one was open, or the streamer has started it. */
  notBefore: number;
  /** The streamer has named it. */
  isNamed: boolean;
}
interface Line {
  row: MetricsEventRow;
  message: ShownMessage;
  /** The stream that it was said to be part of, ahead of its turn. */
  toldOf?: number;
}

interface Deps {
  keeper: Keeper;
  folder: string;
  book: SessionBook;
  /** Rows of earlier runs are earlier. */
  bornAt: number;
  /** The one channel that counts, in lower case; empty when all do. */
  channel: () => string;
  /** The one that runs, or the last one. */
  stream: () => Readonly<Stream> | null;
  isOwnOrBot: (row: MetricsEventRow) => boolean;
  isFirstChat: (row: MetricsEventRow) => boolean;
  countWindow: CountWindow;
  /** Counts again what the logs hold. */
  recount: (tally: Tally, from: number, to: number) => Promise<void>;
  /** The message is part of that stream. */
  onCounted: (message: ShownMessage, stream: Readonly<About>, at: number) => void;
  onClosed: (session: StreamSession) => void;
}

const emotesIn = ({ fragments }: ShownMessage) =>
  itemsOf(fragments)
    .filter(fragment => own(fragment, 'type') === 'emote')
    .map(fragment => toText(own(fragment, 'text')))
    .filter(Boolean);

/** Twitch's where it had the stream: it alone counts views later. */
const platformOf = ({ platforms }: Stream) =>
  'twitch' in platforms ? 'twitch' : (Object.keys(platforms)[0] ?? '');

/** Keeps what happens on each stream. When one runs, the hub says. */
export function createRecorder(deps: Deps) {
  const { keeper, folder, book, bornAt, channel, stream, isOwnOrBot, isFirstChat } = deps;
  const { countWindow, recount, onCounted, onClosed } = deps;
  let open: Open | null = null;
  /** What came while no stream was known: one may have begun already, or go on. */
  let waiting: Line[] = [];
  let lastActivityAt = 0;
  let stoppedByHandAt = 0;
  let isResuming = false;
  let ended = false;

  const note = createOpenNote({
    keeper,
    folder,
    book,
    stream,
    running: () =>
      open && {
        about: { ...open.about, endedAt: open.endedAt },
        streamId: open.streamId,
        banned: open.banned,
        counts: ended ? open.tally.result(open.endedAt || Date.now()) : undefined,
      },
  });
  /** It was over before the app could see that. */
  async function fileInterrupted(endedAt = 0) {
    const session = await note.fileInterrupted(countWindow, endedAt);
    if (session && !ended) onClosed(session);
  }

  /** Of the stream that a restart interrupted: as the hub knows it, also before that stands. */
  function endOf({ about, streamId, at }: Left) {
    const now = stream();
    return now?.id === streamId ? now.endedAt : about.endedAt || at;
  }

  /** The stream that a restart interrupted, as long as it may go on. */
  function interrupted() {
    const [left, now] = [note.interrupted(), stream()];
    return left && left.streamId === now?.id && !now.isOver ? left : null;
  }

  function count({ row, message, toldOf }: Line) {
    if (!open) return;
    const { about, tally } = open;
    lastActivityAt = row.at;
    about.channel ||= row.s || (row.t === 'stream_online' ? row.u.toLowerCase() : '');
    // Nobody could say so of lines that came while the app was still reading whom it knows.
    const isFirstTimer = message.firstTimeChatter ?? (row.t === 'chat' && isFirstChat(row));
    tally.add(row, { isFirstTimer, emotes: emotesIn(message) });
    // A timeout is over for who writes again.
    if (row.t === 'chat') open.banned = open.banned.filter(viewer => viewer !== `${row.p}:${row.id}`);
    if (toldOf !== about.id) onCounted(message, about, row.at);
  }
  function wait(line: Line) {
    const { row, message } = line;
    const about = open?.about ?? interrupted()?.about;
    // The next crash may come before anybody has said that it goes on.
    if (about) onCounted(message, about, row.at);
    waiting.push({ ...line, toldOf: about?.id });
    // Not at each line: a lively chat goes on between two streams.
    const isFull = row.at - waiting[0]!.row.at > 2 * WAITING_MS;
    if (isFull) waiting = waiting.filter(one => row.at - one.row.at < WAITING_MS);
  }
  /** Whoever writes then belongs to it only where it goes on. */
  const isAfterEnd = ({ row }: Line) => Boolean(open?.endedAt) && row.at > open!.endedAt;
  /** Whatever came since it began belongs to it. */
  function countWaiting() {
    const since = open?.about.startedAt ?? Number.POSITIVE_INFINITY;
    const isDue = (line: Line) => line.row.at >= since && !isAfterEnd(line);
    const due = waiting.filter(isDue);
    waiting = waiting.filter(line => !isDue(line));
    due.forEach(count);
  }

  /** Where nobody tells when it began, it did with the first line. */
  function beginOf({ id, startedAt }: Stream) {
    if (startedAt < id) return startedAt;
    const first = waiting.find(({ row }) => row.at > startedAt - AHEAD_MS);
    return Math.min(startedAt, first?.row.at ?? startedAt);
  }

  const newTally = (away?: readonly Away[]) =>
    createTally({ eventsEndGaps: true, away, isNoViewer: isOwnOrBot });
  function begin(about: About, streamId: number, more: Partial<Open> = {}) {
    const fresh = { tally: newTally(), banned: [], endedAt: 0, notBefore: 0, isNamed: false };
    open = { ...fresh, ...more, about, streamId };
    lastActivityAt = Date.now();
    countWaiting();
    note.changed();
  }

  function close(endedReason: EndedReason, endedAt = Date.now()) {
    if (!open) return null;
    const { about, banned } = open;
    const counts = open.tally.result(endedAt);
    open = null;
    const session: StreamSession = {
      ...about,
      ...counts,
      banned,
      endedAt: Math.max(endedAt, about.startedAt),
      endedReason,
      vodFinalState: vodStateOf(about),
    };
    // Only then: whoever dies in between has it twice on disk, and knows it by its id.
    void book.add(session).then(() => {
      if (!ended) note.changed();
    });
    onClosed(session);
    return session.id;
  }

  /** The app was closed in mid-stream, and a platform still has the same one. */
  async function resume({ about, streamId, banned, counts }: Noted) {
    isResuming = true;
    const tally = newTally(about.away);
    await guard('stream-analytics', 'counting the stream again', () =>
      recount(tally, about.startedAt, bornAt - 1),
    );
    if (ended) return;
    tally.keepEmotes(counts?.topEmotes ?? []);
    isResuming = false;
    note.settled();
    begin({ ...about, endedAt: 0 }, streamId, { tally, banned, notBefore: about.startedAt });
    follow();
  }

  function noteAbout(now: Readonly<Stream>) {
    if (!open) return;
    const { about, notBefore, isNamed } = open;
    about.startedAt = Math.max(Math.min(about.startedAt, now.startedAt), notBefore);
    about.platform = platformOf(now) || about.platform;
    if (!isNamed) about.title = now.title || about.title;
    about.game = now.category || about.game;
    about.platforms = Object.keys(now.platforms);
    open.endedAt = now.endedAt;
    countWaiting();
  }

  /** As the hub knows the stream now. */
  function follow() {
    const now = stream();
    if (ended || isResuming || !now) return;
    const goesOn = interrupted();
    if (goesOn) {
      if (!now.endedAt) void resume(goesOn);
      return;
    }
    const left = note.interrupted();
    if (left) void fileInterrupted(left.streamId === now.id ? now.endedAt : 0);

    if (open && open.streamId !== now.id) {
      const isSame = !open.streamId && now.startedAt - open.about.startedAt < SAME_START_MS;
      if (!isSame && (open.streamId || !now.endedAt)) close('replaced', open.endedAt || Date.now());
      else if (isSame && !now.endedAt) open.streamId = now.id;
    }
    if (!open && !now.endedAt && Date.now() - stoppedByHandAt >= STRAGGLER_MS) {
      const isAnew = stoppedByHandAt > now.startedAt;
      const lastEnd = book.all().at(-1)?.endedAt ?? 0;
      // The PC's clock may have been ahead then.
      const notBefore = isAnew ? Date.now() : lastEnd > Date.now() ? 0 : lastEnd;
      const startedAt = Math.max(beginOf(now), notBefore);
      begin(newAbout({ id: book.takeId(), startedAt, channel: channel() }), now.id, { notBefore });
    }
    if (open?.streamId !== now.id) return;
    noteAbout(now);
    if (now.isOver) close('stream_offline', now.endedAt);
    else note.changed();
  }

  /** Not now: the PC may have slept through the night. */
  function closeIdle() {
    if (open?.streamId === 0 && Date.now() >= lastActivityAt + IDLE_MS)
      close('idle', lastActivityAt + IDLE_MS);
  }

  return {
    record(row: MetricsEventRow, message: ShownMessage) {
      if (ended || (row.s && channel() && row.s !== channel())) return;
      closeIdle();
      if (!open) follow();
      const line = { row, message };
      if (open && !isAfterEnd(line)) count(line);
      else wait(line);
    },
    countModAction(action: string) {
      if (!open) return;
      const { modActions } = open.about;
      modActions[Object.hasOwn(modActions, action) ? (action as keyof typeof modActions) : 'other']++;
    },
    noteBanned(viewer: string) {
      if (open && !open.banned.includes(viewer)) open.banned = [...open.banned, viewer];
    },
    /** From the running stream. */
    banned: () => open?.banned ?? [],
    follow,

    startSession({ channel: named = '', platform = '', title = '', game = '' }: Start) {
      close('replaced');
      const id = book.takeId();
      const now = stream();
      const notBefore = Date.now();
      const about = newAbout({
        id,
        startedAt: notBefore,
        channel: named || channel(),
        platform,
        title,
        game,
      });
      begin(about, now && !now.endedAt ? now.id : 0, { notBefore, isNamed: title !== '' });
      return id;
    },
    endSession() {
      stoppedByHandAt = Date.now();
      return close('manual');
    },
    /** What is known of the running stream without counting anything; null when none runs. */
    current: (): Readonly<About> | null => open?.about ?? null,
    /** After a quit, also the one of which nobody knows yet whether it goes on. */
    getCurrent(): StreamSession | null {
      const left = note.interrupted();
      const shown = open
        ? {
            about: open.about,
            counts: open.tally.result(open.endedAt || Date.now()),
            endedAt: open.endedAt,
          }
        : !isResuming && left?.counts && { about: left.about, counts: left.counts, endedAt: endOf(left) };
      if (!shown) return null;
      const { about, counts, endedAt } = shown;
      return { ...structuredClone(about), ...counts, endedAt, ...(endedAt === 0 && { isLive: true }) };
    },

    heartbeat() {
      closeIdle();
      if (open) note.changed();
    },

    /** What the last run of the app left open goes on or ends here. */
    async start() {
      if (!interrupted()) await fileInterrupted();
      follow();
    },
    /** On disk when it returns: it may go on with the next start. Connections still report their end afterwards. */
    stop() {
      ended = true;
      if (open) note.changed();
      book.saveAtOnce();
      note.saveAtOnce();
    },
  };
}
