import type { PageRests } from '#shared/contract/hub.ts';
import type { Frame, FrameType } from '#shared/contract/index.ts';
import { withEdits } from '#shared/settings/edits.ts';
import type { Settings } from '#shared/settings/index.ts';
import { followBuild } from './buildId.ts';
import { openEventStream, type Wish } from './eventStream.ts';

/** What a page does with each type of frame. */
export type FrameHandlers = { [Type in FrameType]?: (frame: Frame<Type>) => void };

export interface LiveOptions {
  handlers: FrameHandlers;
  /** Is given every frame, ahead of its handler. */
  onFrame?: (frame: Frame) => void;
  /** Whether the page can hear of things a few seconds later while nobody sees it. */
  mayRest?: () => boolean;
  /** What the page does anything with, if it knows; the app spares it the rest. */
  uses?: readonly Wish[];
  open?: typeof openEventStream;
  /** True when the page reloads itself, since another build of the app runs now. */
  isReplaced?: (buildId: string) => boolean;
  /** The wait after a connection is lost. */
  retryMs?: number;
}

const OPEN = 1;
const WATCH_EVERY_MS = 5000;
/** The server speaks several times a minute: a socket that is silent for so long is dead, however open it looks. */
const SILENCE_MS = 35_000;
/** A phone loses it while it sleeps, or on the way to another network: one sign of life that is missing then is enough. */
const SILENCE_AFTER_WAKING_MS = 20_000;
const WAKE_MS = 100;
/** What a busy app may take for the first one. */
const OPENS_WITHIN_MS = 10_000;
/**
 * After a phone's sleep a new connection may travel on a dead one, where it neither opens nor fails. Browsers keep up to
 * six; tries behind those have longer and longer, for slow networks.
 */
const REOPENS_WITHIN_MS = 1500;
const DEAD_ONES = 5;
/** The app may be closed for hours: a wait that doubled with each try would end at once, being too long for a timer. */
const OPENS_MOST_MS = 30_000;

function attempt(handle: () => void) {
  try {
    handle();
  } catch (error) {
    console.warn('[live] a frame was dropped:', error);
  }
}

/**
 * The page's connection to the live events of the app. It comes back by itself for as long as the page lives, and
 * the first frame of every connection, `hello`, holds what the page has missed. Answers what ends it.
 */
export function startLiveConnection({
  handlers,
  onFrame,
  uses,
  mayRest,
  open = openEventStream,
  isReplaced = followBuild(),
  retryMs = 1500,
}: LiveOptions) {
  let stream: ReturnType<typeof openEventStream> | null = null;
  let lastHeard = 0;
  let mostSilence = SILENCE_MS;
  let watchdog: ReturnType<typeof setInterval> | undefined;
  /** In a row, since there was a connection; null before the first. */
  let tries: number | null = null;
  /** The PC may have slept, or set its clock back. */
  const isSilent = () => Math.abs(Date.now() - lastHeard) > mostSilence;
  let retry: ReturnType<typeof setTimeout> | undefined;

  function connectAfter(ms: number) {
    clearTimeout(retry);
    retry = setTimeout(connect, ms);
  }

  function drop() {
    clearInterval(watchdog);
    const old = stream;
    stream = null;
    if (!old) return;
    // An old connection may still speak, long after a new one has taken its place.
    old.onopen = old.onmessage = old.onclose = old.onerror = null;
    old.close();
  }

  function lose() {
    drop();
    connectAfter(retryMs);
  }
  function giveUp() {
    drop();
    connectAfter(WAKE_MS);
  }
  function patience() {
    if (tries === null) return OPENS_WITHIN_MS;
    tries += 1;
    return Math.min(OPENS_MOST_MS, REOPENS_WITHIN_MS * 2 ** Math.max(0, tries - DEAD_ONES));
  }

  function hear() {
    lastHeard = Date.now();
    mostSilence = SILENCE_MS;
  }
  function receiveFrame(text: string) {
    hear();
    attempt(() => {
      // A page that rested gets several at once.
      for (const frame of [JSON.parse(text)].flat()) take(frame);
    });
  }

  /** The settings as the app last told them, for pages that take them whole. */
  let settings: Settings | null = null;
  function whole(frame: Frame): Frame {
    if (frame.type === 'hello') settings = frame.config?.settings ?? null;
    if (frame.type === 'settings') settings = frame.settings;
    if (frame.type !== 'settingsEdits' || !settings) return frame;
    settings = withEdits(settings, frame.edits);
    return { type: 'settings', settings, save: frame.save };
  }

  function take(sent: Frame) {
    attempt(() => {
      const frame = whole(sent);
      // A part of the page that stumbles over a frame mustn't cost the others what it brings.
      if (onFrame) attempt(() => onFrame(frame));
      if (frame.type === 'hello' && frame.buildId && isReplaced(frame.buildId)) return;
      (handlers[frame.type] as ((frame: Frame) => void) | undefined)?.(frame);
    });
  }

  function connect() {
    clearTimeout(retry);
    if (stream?.readyState === OPEN) return;
    drop();
    try {
      stream = open(uses);
    } catch {
      return lose();
    }
    watchdog = setTimeout(giveUp, patience());
    stream.onopen = () => {
      hear();
      tries = 0;
      if (document.hidden) tellRest();
      clearTimeout(watchdog);
      watchdog = setInterval(() => isSilent() && lose(), WATCH_EVERY_MS);
    };
    stream.onmessage = ({ data }) => receiveFrame(data);
    stream.onclose = lose;
    stream.onerror = lose;
  }

  /** After sleep or a lost network nobody should wait for the next try. */
  function wake() {
    if (stream?.readyState === OPEN) {
      mostSilence = SILENCE_AFTER_WAKING_MS;
      if (!isSilent()) return;
      drop();
    }
    if (tries !== null) tries = 0;
    connectAfter(WAKE_MS);
  }
  function tellRest() {
    if (!mayRest || stream?.readyState !== OPEN) return;
    const message: PageRests = { type: 'pageRests', rests: document.hidden && mayRest() };
    stream.send(JSON.stringify(message));
  }
  function onVisibility() {
    tellRest();
    if (!document.hidden) wake();
  }

  document.addEventListener('visibilitychange', onVisibility);
  window.addEventListener('pageshow', wake);
  window.addEventListener('online', wake);
  connect();

  return () => {
    document.removeEventListener('visibilitychange', onVisibility);
    window.removeEventListener('pageshow', wake);
    window.removeEventListener('online', wake);
    clearTimeout(retry);
    drop();
  };
}
