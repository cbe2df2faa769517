/*
 * Asks Rumble again and again about one link and hands on what is new through callbacks. `connect`
 * checks the link, picks or makes a tracker and starts the loop in `follow`, which asks, passes on
 * the answer or the failure, waits and asks again until its signal is aborted. The status, the
 * running controller and the followed link are shared between them, so an old loop has to be ended
 * before a new one starts; `connect` sees to that itself.
 */
import type { RumbleReaderStatus } from '#shared/contract/rumble.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ConnectionStatus, ConnectorCallbacks } from '#shared/records.ts';
import { guard } from '../../lib/guard.ts';
import { pause } from '../../lib/pause.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import type { RumbleParsed } from './answer.ts';
import type { RumbleHeard } from './heard.ts';
import { validateUrl } from './link.ts';
import { byOwnClock, toMessages } from './messages.ts';
import { fetchState, LinkRefused } from './request.ts';
import { createTracker, type Tracker } from './tracker.ts';

export { parse } from './answer.ts';
export { createRumbleHeard } from './heard.ts';
export { toMessages } from './messages.ts';

/** From the end of one answer to the next question. */
const TIMES = { liveMs: 3000, idleMs: 15_000, errorMs: 15_000, timeoutMs: 10_000 };

export type RumbleStats = Pick<RumbleParsed, 'live' | 'viewers' | 'title' | 'followerCount'>;

export interface RumbleCallbacks extends Pick<ConnectorCallbacks, 'onChat' | 'onEvent' | 'onStatus'> {
  /** After every answer. */
  onStats: (stats: RumbleStats) => void;
}

interface Deps {
  addresses: Pick<ServiceAddresses, 'rumble'>;
  heard: RumbleHeard;
  t: Translate;
  times?: Partial<typeof TIMES>;
}

const IDLE: RumbleReaderStatus = {
  state: 'idle',
  channel: '',
  live: false,
  viewers: 0,
  chats: 0,
  rants: 0,
  error: '',
};

/**
 * Reads a Rumble live through the streamer's Live Stream API link, the only way that Rumble offers. The link works as
 * a password: nothing that leaves here holds it.
 */
export function createRumble({ addresses, heard, t, times }: Deps) {
  const { liveMs, idleMs, errorMs, timeoutMs } = { ...TIMES, ...times };
  // Replaced by a new object at each change, never altered in place, since every reader starts
  // from the same `IDLE`.
  let status = IDLE;
  let running = new AbortController();
  let followed: { url: string; tracker: Tracker } | null = null;

  async function follow({ url, tracker }: NonNullable<typeof followed>, callbacks: RumbleCallbacks) {
    const { onChat, onEvent, onStatus, onStats } = callbacks;
    // Taken once, at the start. `connect` puts a new controller into `running`, and a loop that
    // looked there each round would miss its own end and go on beside the new one.
    const { signal } = running;
    let told = '';

    // Reports only a change of state or error; otherwise a live would be told as connected every
    // few seconds.
    function tell(state: RumbleReaderStatus['state'], more: Partial<ConnectionStatus> = {}) {
      const key = `${state} ${more.error ?? ''}`;
      if (key === told) return;
      told = key;
      guard('rumble', 'reporting', () => onStatus({ platform: 'rumble', state, ...more }));
    }

    /** This and `fail` answer how long to wait. */
    function passOnAnswer(answer: RumbleParsed & { aheadMs: number }) {
      const { channel, live, viewers, title, followerCount, aheadMs } = answer;
      const { chat, events } = toMessages(byOwnClock(tracker.newItems(answer), aheadMs));
      // Passes the function `tracker.heard`, not its result, so the keys are read when the file is
      // written. New items are noted at once, quiet answers about once a minute.
      heard.note(url, tracker.heard, { live, isNew: chat.length + events.length > 0 });
      const state = live ? 'connected' : 'waiting_for_live';
      const chats = status.chats + chat.length;
      const rants = status.rants + events.filter(({ type }) => type === 'tip').length;
      status = { state, channel, live, viewers, chats, rants, error: '' };
      tell(state, { channel });
      guard('rumble', 'handing on the stats', () => onStats({ live, viewers, title, followerCount }));
      for (const line of chat) guard('rumble', 'a chat line', () => onChat(line));
      for (const event of events) guard('rumble', 'an event', () => onEvent(event));
      return live ? liveMs : idleMs;
    }

    // Channel and counts outlive a failure. A refused link is marked as such, but is asked again
    // after the same wait.
    function fail(error: Error) {
      const { message } = error;
      status = { ...status, state: 'error', live: false, viewers: 0, error: message };
      tell('error', {
        error: message,
        ...(error instanceof LinkRefused && { reason: 'access_denied' }),
      });
      return errorMs;
    }

    tell('connecting');
    while (!signal.aborted) {
      const answer = await fetchState(url, { addresses, t, timeoutMs }).catch((error: Error) => error);
      // Aborting does not stop a question already asked. Without this check its late answer would
      // overwrite the status that `disconnect` has set.
      if (signal.aborted) return;
      await pause(answer instanceof Error ? fail(answer) : passOnAnswer(answer), signal);
    }
  }

  function disconnect() {
    running.abort();
    followed = null;
    status = { ...status, state: 'idle', live: false, viewers: 0, error: '' };
  }

  return {
    getStatus: (): RumbleReaderStatus => ({ ...status }),
    validateUrl: (pasted: string) => validateUrl(pasted, t),
    disconnect,

    /**
     * What the stream already shows counts as known: only what comes from now on is handed on. Connected anew to the same
     * link, it goes on where it was.
     */
    connect(link: string, callbacks: RumbleCallbacks) {
      // Has to be read before `disconnect`, which clears `followed`.
      const before = followed;
      disconnect();
      const checked = validateUrl(link, t);
      if (!checked.ok) {
        const { error } = checked;
        status = { ...status, state: 'error', error };
        return callbacks.onStatus({ platform: 'rumble', state: 'error', error, reason: 'access_denied' });
      }
      status = { ...status, state: 'connecting', chats: 0, rants: 0 };
      // An aborted controller stays aborted, so each connection needs its own.
      running = new AbortController();
      const { url } = checked;
      // The same link keeps its tracker and so what that knows. Another link, or one connected
      // after `disconnect`, gets a new tracker, filled from the notes of the last run if these
      // still apply.
      followed = before?.url === url ? before : { url, tracker: createTracker(heard.before(url)) };
      void follow(followed, callbacks);
    },
  };
}
export type Rumble = ReturnType<typeof createRumble>;
