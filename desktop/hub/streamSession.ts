import { createTimers } from '../lib/timers.ts';
import type { Store } from '../store/index.ts';
import type { Emit } from './engineEvents.ts';
import type { Joined, Tell } from './joining.ts';

/** An end followed by a start within it is the same stream. */
export const RESUME_GRACE_MS = 3 * 60_000;

const CHOICES = ['twitch', 'obs', 'platforms'] as const;
type Choice = (typeof CHOICES)[number];
/** Who says that a stream runs. A pre-recorded video always counts, the others only when chosen. */
export type SessionSource = Choice | 'video';

/** Twitch's stream record tells it only minutes later. */
interface StreamAbout {
  title?: unknown;
  gameName?: unknown;
}

interface Deps {
  store: Pick<Store, 'settings' | 'twitchAuth'>;
  tell: Tell;
  obs: Joined['obs'];
  emit: Emit;
}

/** The app's one notion of a running stream. */
export function createStreamSession({ store, tell, obs, emit }: Deps) {
  const signals = new Map<SessionSource, boolean>();
  const timers = createTimers();
  let open = false;
  let lastEdge: 'start' | 'end' | null = null;
  let cancelHeldEnd: (() => void) | null = null;

  function sourceNow(): Choice {
    const chosen = CHOICES.find(choice => choice === store.settings.sendaro?.sessionSource);
    if (chosen) return chosen;
    const { tokens, user, eventsEnabled } = store.twitchAuth;
    if (tokens?.access_token && user && eventsEnabled) return 'twitch';
    return obs().connected ? 'obs' : 'platforms';
  }
  const counts = (source: SessionSource) => source === 'video' || source === sourceNow();
  /** A video may hand over to a live picture, and whoever ended may be back: then its end is not the stream's. */
  const goesOn = (ended: SessionSource) =>
    ([ended, 'video', sourceNow()] as const).some(source => signals.get(source));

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

  return {
    sourceNow,
    note(source: SessionSource, edge: 'start' | 'end', about: StreamAbout = {}) {
      signals.set(source, edge === 'start');
      const anyRuns = [...signals.values()].includes(true);
      // Facebook's page is only read while any signal says that a stream runs.
      tell('streaming', anyRuns);
      // Which signal counts may have changed since the start: the last one to end takes the stream with it.
      const wasLast = open && !anyRuns && !cancelHeldEnd;
      if (!counts(source) && !wasLast) return;
      if (edge === 'end') {
        // Twitch's own end has waited already, in the event funnel.
        if (source === 'twitch') end(source);
        else holdEnd(source);
      } else if (cancelHeldEnd) {
        dropHeldEnd();
        console.log(`[session] ${source} is back: the same stream session continues`);
      } else start(source, about);
    },
    stop: timers.stop,
  };
}
export type StreamSession = ReturnType<typeof createStreamSession>;
