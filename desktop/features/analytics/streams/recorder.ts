import { join } from 'node:path';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { StreamSession } from '#shared/contract/streamAnalytics.ts';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { readJson } from '../../../lib/files.ts';
import { createSavedFile } from '../../../lib/savedFile.ts';
import type { SessionBook } from './book.ts';
import { type About, newAbout } from './session.ts';
import { createTally, type Tally } from './tally.ts';

export const HEARTBEAT_MS = 60_000;
/** Who still writes when a stream is over opens no new one. */
const STRAGGLER_MS = 10 * 60_000;
/** How long a stream may have gone on elsewhere before Twitch says that it begins. */
const SAME_START_MS = 10 * 60_000;
const IDLE_MS = 30 * 60_000;
const NOTE_MS = 1000;
const MICROS = 1_000_000;

type EndedReason = NonNullable<StreamSession['endedReason']>;
interface Start {
  channel?: string;
  platform?: string;
  title?: string;
  game?: string;
}
interface Open {
  about: About;
  tally: Tally;
  /** In whole currency, which the logs don't hold. */
  superchatsValue: number;
  /** Twitch itself said that it began. */
  isFromTwitch: boolean;
  /** Since when no platform is live any more; 0 while one is, or none was yet. */
  offSince: number;
  wasLive: boolean;
}

/** What is noted of the running stream for the case that the app is killed. */
export interface OpenNote {
  about: About;
  superchatsValue: number;
  at: number;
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

/** Only Twitch tells later how many watched. */
export const vodStateOf = ({ platform }: About) => (platform === 'twitch' ? 'pending' : 'no_vod');

const countsOf = ({ tally, superchatsValue }: Open) => ({ ...tally.result(), superchatsValue });

const emotesIn = ({ fragments }: ShownMessage) =>
  itemsOf(fragments)
    .filter(fragment => own(fragment, 'type') === 'emote')
    .map(fragment => toText(own(fragment, 'text')))
    .filter(Boolean);

/** Turns what happens into streams: one opens with the first sign of life, and closes when all is quiet. */
export function createRecorder(deps: Deps) {
  const { folder, book, channel, liveStates, twitchStream, isOwnOrBot, onClosed } = deps;
  const notePath = join(folder, 'open-session.json');
  let open: Open | null = null;
  let lastActivityAt = 0;
  let ended = false;

  const note = createSavedFile({
    path: notePath,
    area: 'stream-analytics',
    delayMs: NOTE_MS,
    content: (): OpenNote | null =>
      open && { about: open.about, superchatsValue: open.superchatsValue, at: Date.now() },
  });
  const interrupted = readNote();

  /** The stream during which the app was killed, unless it was closed after all. */
  function readNote(): OpenNote | null {
    const saved = readJson(notePath, 'stream-analytics');
    const id = toNumber(own(own(saved, 'about'), 'id'));
    if (!(id > 0) || book.find(id)) return null;
    book.keepId(id);
    return saved as OpenNote;
  }

  function start({ channel: given = '', platform = '', title = '', game = '' }: Start, isFromTwitch = false) {
    close('replaced');
    const startedAt = Date.now();
    const about = newAbout({
      id: book.takeId(),
      startedAt,
      channel: given || channel(),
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

  function close(endedReason: EndedReason) {
    if (!open) return null;
    const { about } = open;
    completeTitle(about);
    const counts = countsOf(open);
    open = null;
    const session: StreamSession = {
      ...about,
      ...counts,
      endedAt: Date.now(),
      endedReason,
      vodFinalState: vodStateOf(about),
    };
    book.add(session);
    // Only then: whoever dies in between has it twice on disk, and knows it by its id.
    void book.flush().then(() => {
      if (!ended) note.changed();
    });
    onClosed(session);
    return session.id;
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
    start({ channel: s, platform: p });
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
    Object.assign(open.about, stream);
    open.isFromTwitch = true;
    note.changed();
  }

  /** Twitch's record of a stream lags up to two minutes behind its beginning. */
  function completeTitle(about: About) {
    if (about.platform !== 'twitch' || about.title) return;
    const { title = '', gameName = '' } = twitchStream();
    Object.assign(about, { title, game: about.game || gameName });
  }

  function isOver({ offSince }: Open, now: number) {
    return now - lastActivityAt > IDLE_MS || (offSince > 0 && now - offSince >= IDLE_MS);
  }

  return {
    record(row: MetricsEventRow, message: ShownMessage) {
      if (ended || (row.s && channel() && row.s !== channel())) return;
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
    /** 0 when none runs. */
    currentId: () => open?.about.id ?? 0,
    /** What is known of the stream, if this one runs. */
    running: (id: number): Readonly<About> | null => (open?.about.id === id ? open.about : null),
    getCurrent: (): StreamSession | null =>
      open && { ...structuredClone(open.about), ...countsOf(open), endedAt: 0, isLive: true },

    heartbeat() {
      if (!open) return;
      const now = Date.now();
      const isLive = Object.values(liveStates()).includes(true);
      open.wasLive ||= isLive;
      open.offSince = isLive || !open.wasLive ? 0 : open.offSince || now;
      if (isOver(open, now)) return void close('idle');
      completeTitle(open.about);
      note.changed();
    },

    interrupted,
    /** On disk when it returns. Connections still report their end afterwards. */
    stop() {
      ended = true;
      close('shutdown');
      book.saveAtOnce();
      note.saveAtOnce();
    },
  };
}
export type Recorder = ReturnType<typeof createRecorder>;
