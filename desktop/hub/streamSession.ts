import { createTimers } from '../lib/timers.ts';
import type { Store } from '../store/index.ts';
import type { Emit } from './engineEvents.ts';
import type { Joined, Tell } from './joining.ts';
import { RESUME_GRACE_MS } from './stream/record.ts';

/** So long other platforms wait for Twitch, where it usually starts the session. */
const WAIT_FOR_TWITCH_MS = 2 * 60_000;

const CHOICES = ['twitch', 'obs', 'platforms'] as const;
type Choice = (typeof CHOICES)[number];
/** Who says that a stream runs. A pre-recorded video always counts, the others only when chosen. */
export type SessionSource = Choice | 'video';

/** Twitch's stream record tells it only minutes later. */
interface StreamAbout {
  title?: unknown;
  gameName?: unknown;
  /** It ran before the app looked, which is no news. */
  isOld?: boolean;
}

interface Deps {
  store: Pick<Store, 'settings' | 'twitchAuth'>;
  tell: Tell;
  obs: Joined['obs'];
  emit: Emit;
  /** What is sent has reached nobody yet, or nobody but the streamer is to see it. */
  isUnseen: () => boolean;
}

/** When counters begin anew and session actions run: with the signal that the streamer has chosen. */
export function createStreamSession({ store, tell, obs, emit, isUnseen }: Deps) {
  const signals = new Map<SessionSource, boolean>();
  /** Began while nobody saw the stream. */
  const unseen = new Map<SessionSource, StreamAbout>();
  const timers = createTimers();
  let open = false;
  /** Twitch starts the session as a rule, and had no part in this one's start. */
  let isWithoutTwitch = false;
  let lastEdge: 'start' | 'end' | null = null;
  let cancelHeldEnd: (() => void) | null = null;

  const chosen = () => CHOICES.find(choice => choice === store.settings.sendaro?.sessionSource);
  function sourceNow(): Choice {
    const choice = chosen();
    if (choice) return choice;
    const { tokens, user, eventsEnabled } = store.twitchAuth;
    if (tokens?.access_token && user && eventsEnabled) return 'twitch';
    return obs().connected ? 'obs' : 'platforms';
  }
  const counts = (source: SessionSource) => source === 'video' || source === sourceNow();
  const isOn = (source: SessionSource) => signals.get(source) === true && !unseen.has(source);
  /** A video may hand over to a live picture, and whoever ended may be back: then its end is not the stream's. */
  const goesOn = (ended: SessionSource) =>
    ([ended, 'video', sourceNow(), ...(isWithoutTwitch ? ['platforms' as const] : [])] as const).some(isOn);

  function start(source: SessionSource, about: StreamAbout) {
    if (open) return;
    open = true;
    lastEdge = 'start';
    tell('streamOnline', { kind: 'event', type: 'stream_online', platform: source });
    console.log(`[session] stream session started (source=${source})`);
    tell('streamStarted');
    emit({ type: 'stream_session_start', platform: source, ...about });
  }

  /** Honoured even when this run never saw the start: the app may have been opened mid-stream. */
  function end(source: SessionSource) {
    dropHeldEnd();
    if (lastEdge === 'end' || goesOn(source)) return;
    open = false;
    isWithoutTwitch = false;
    lastEdge = 'end';
    console.log(`[session] stream session ended (source=${source})`);
    tell('streamEnded');
    emit({ type: 'stream_session_end', platform: source });
  }

  function dropHeldEnd() {
    cancelHeldEnd?.();
    cancelHeldEnd = null;
  }

  function holdEnd(source: SessionSource) {
    if (lastEdge === 'end' || cancelHeldEnd) return;
    // Whatever counts by then: streamers close OBS after a stream, and no other end may ever come.
    cancelHeldEnd = timers.after(RESUME_GRACE_MS, () => end(source));
    console.log(`[session] ${source} stopped: waiting 3 min before ending the stream session`);
  }

  /** Signed in to Twitch, and live elsewhere alone. */
  function startWithoutTwitch() {
    const isAlone = !chosen() && sourceNow() === 'twitch' && isOn('platforms') && !isOn('twitch');
    if (!isAlone || open) return;
    start('platforms', {});
    isWithoutTwitch = true;
  }

  function begin(source: SessionSource, about: StreamAbout) {
    if (cancelHeldEnd && (counts(source) || isWithoutTwitch)) {
      dropHeldEnd();
      console.log(`[session] ${source} is back: the same stream session continues`);
    } else if (about.isOld) return;
    else if (counts(source)) start(source, about);
    else if (source === 'platforms') timers.after(WAIT_FOR_TWITCH_MS, startWithoutTwitch);
  }

  return {
    sourceNow,
    note(source: SessionSource, edge: 'start' | 'end', about: StreamAbout = {}) {
      signals.set(source, edge === 'start');
      const anyRuns = [...signals.values()].includes(true);
      // Facebook's page is only read while any signal says that a stream runs.
      tell('streaming', anyRuns);
      if (edge === 'start') {
        // Platforms say themselves that viewers have the stream.
        if ((source === 'obs' || source === 'video') && isUnseen()) unseen.set(source, about);
        else begin(source, about);
        return;
      }
      if (unseen.delete(source)) return;
      // Which signal counts may have changed since the start: the last one to end takes the stream with it.
      const wasLast = open && !anyRuns && !cancelHeldEnd;
      if (!counts(source) && !wasLast) return;
      // Twitch's own end has waited already, in the event funnel.
      if (source === 'twitch') end(source);
      else holdEnd(source);
    },
    /** Viewers have the stream now. */
    seen() {
      const begun = [...unseen];
      unseen.clear();
      for (const [source, about] of begun) begin(source, about);
    },
    stop: timers.stop,
  };
}
export type StreamSession = ReturnType<typeof createStreamSession>;
