import type { ShownMessage } from '#shared/contract/hub.ts';
import type { StreamSession } from '#shared/contract/streamAnalytics.ts';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { SessionBook } from './book.ts';
import { createOpenNote, type Noted } from './openNote.ts';
import { type About, newAbout, vodStateOf } from './session.ts';
import { createTally, type Tally } from './tally.ts';

/** Who still writes when a stream is over opens no new one. */
const STRAGGLER_MS = 10 * 60_000;
/** How long a stream may have gone on elsewhere before Twitch says that it begins. */
const SAME_START_MS = 10 * 60_000;
const IDLE_MS = 30 * 60_000;
const MICROS = 1_000_000;

type EndedReason = NonNullable<StreamSession['endedReason']>;
interface Start {
  channel?: string;
  platform?: string;
  title?: string;
  game?: string;
  /** When the line came that opens it, which belongs to it. */
  at?: number;
}
interface Open extends Noted {
  tally: Tally;
  /** Twitch itself said that it began. */
  isFromTwitch: boolean;
  /** Since when no platform is live any more; 0 while one is, or none was yet. */
  offSince: number;
  wasLive: boolean;
}

interface Deps {
  folder: string;
  book: SessionBook;
  /** The one channel that counts, in lower case; empty when all do. */
  channel: () => string;
  liveStates: () => Record<string, boolean>;
  /** What Twitch says of the running stream. */
  twitchStream: () => { title?: string; gameName?: string };
  isOwnOrBot: (row: MetricsEventRow) => boolean;
  onClosed: (session: StreamSession) => void;
}

const countsOf = ({ tally, superchatsValue }: Open) => ({ ...tally.result(), superchatsValue });

const emotesIn = ({ fragments }: ShownMessage) =>
  itemsOf(fragments)
    .filter(fragment => own(fragment, 'type') === 'emote')
    .map(fragment => toText(own(fragment, 'text')))
    .filter(Boolean);

/** Turns what happens into streams: one opens with the first sign of life, and closes when all is quiet. */
export function createRecorder(deps: Deps) {
  const { folder, book, channel, liveStates, twitchStream, isOwnOrBot, onClosed } = deps;
  let open: Open | null = null;
  let lastActivityAt = 0;
  let ended = false;

  const note = createOpenNote({ folder, book, running: () => open });

  function start(given: Start, isFromTwitch = false) {
    const { channel: named = '', platform = '', title = '', game = '', at: startedAt = Date.now() } = given;
    close('replaced');
    const about = newAbout({
      id: book.takeId(),
      startedAt,
      channel: named || channel(),
      platform,
      title,
      game,
    });
    const tally = createTally({ eventsEndGaps: true });
    open = { about, tally, superchatsValue: 0, isFromTwitch, offSince: 0, wasLive: false };
    lastActivityAt = startedAt;
    note.changed();
    return about.id;
  }

  function close(endedReason: EndedReason, endedAt = Date.now()) {
    if (!open) return null;
    const { about } = open;
    completeTitle(about);
    const counts = countsOf(open);
    open = null;
    const session: StreamSession = {
      ...about,
      ...counts,
      endedAt,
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

  /** Ends a stream in which nothing has happened for long. Not now: the PC may have slept through the night. */
  function closeIdle(now: number, quietSince = lastActivityAt) {
    if (open && now >= quietSince + IDLE_MS) close('idle', quietSince + IDLE_MS);
  }

  /** Tips come from no platform of their own. */
  function isLive(platform: string) {
    const states = liveStates();
    return states[platform] ?? Object.values(states).includes(true);
  }

  /** False for what belongs to no stream. */
  function isOnStream({ at, p, s }: MetricsEventRow) {
    if (open) return true;
    if (lastActivityAt && at - lastActivityAt < STRAGGLER_MS) return false;
    if (!isLive(p)) return false;
    start({ channel: s, platform: p, at });
    return true;
  }

  /** Named by the channel as viewers see it, which the typed one needn't be. */
  function goOnline(event: ShownMessage) {
    const stream = {
      channel: channel() || toText(event.user).trim().toLowerCase(),
      platform: 'twitch',
      title: toText(event.title),
      game: toText(event.gameName),
    };
    const isSame = open && !open.isFromTwitch && Date.now() - open.about.startedAt < SAME_START_MS;
    if (!open || !isSame) return void start(stream, true);
    const { about } = open;
    Object.assign(about, stream, { title: stream.title || about.title, game: stream.game || about.game });
    open.isFromTwitch = true;
    note.changed();
  }

  /** Twitch's record of a stream lags up to two minutes behind its beginning. */
  function completeTitle(about: About) {
    if (about.platform !== 'twitch' || about.title) return;
    const { title = '', gameName = '' } = twitchStream();
    Object.assign(about, { title, game: about.game || gameName });
  }

  return {
    record(row: MetricsEventRow, message: ShownMessage) {
      if (ended || (row.s && channel() && row.s !== channel())) return;
      closeIdle(row.at);
      if (row.p === 'twitch' && row.t === 'stream_online') return goOnline(message);
      if (row.p === 'twitch' && row.t === 'stream_offline') return void close('stream_offline');
      if (!isOnStream(row) || !open) return;
      lastActivityAt = row.at;
      const isFirstTimer = message.firstTimeChatter === true && !isOwnOrBot(row);
      open.tally.add(row, { isFirstTimer, emotes: emotesIn(message) });
      if (row.t === 'superchat') open.superchatsValue += (toNumber(message.amountMicros) || 0) / MICROS;
    },
    countModAction(action: string) {
      if (!open) return;
      const { modActions } = open.about;
      modActions[Object.hasOwn(modActions, action) ? (action as keyof typeof modActions) : 'other']++;
    },

    startSession: (given: Start) => start(given),
    endSession: () => close('manual'),
    /** What is known of the running stream without counting anything; null when none runs. */
    current: (): Readonly<About> | null => open?.about ?? null,
    getCurrent: (): StreamSession | null =>
      open && { ...structuredClone(open.about), ...countsOf(open), endedAt: 0, isLive: true },

    heartbeat() {
      if (!open) return;
      const now = Date.now();
      const isLive = Object.values(liveStates()).includes(true);
      open.wasLive ||= isLive;
      open.offSince = isLive || !open.wasLive ? 0 : open.offSince || now;
      closeIdle(now, Math.min(lastActivityAt, open.offSince || now));
      if (!open) return;
      completeTitle(open.about);
      note.changed();
    },

    closeInterrupted: note.closeInterrupted,
    /** On disk when it returns. Connections still report their end afterwards. */
    stop() {
      ended = true;
      close('shutdown');
      book.saveAtOnce();
      note.saveAtOnce();
    },
  };
}
