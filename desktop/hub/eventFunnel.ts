import type { KnownStatus } from '#shared/contract/hub.ts';
import type { ChatMessage, PlatformEvent } from '#shared/records.ts';
import { clamp } from '#shared/settings/rules.ts';
import { guard } from '../lib/guard.ts';
import { createTimers } from '../lib/timers.ts';
import { normalize } from '../platforms/index.ts';
import { isReal } from './chat/road.ts';
import type { Tell } from './joining.ts';
import type { Quietly } from './quietly.ts';
import { RESUME_GRACE_MS } from './stream/signs.ts';

interface Deps {
  tell: Tell;
  stampChannel: (message: ChatMessage) => void;
  onChat: (message: ChatMessage) => void;
  /** Twitch has told of a start or an end, ahead of its stream record. Answers when it last ended there. */
  noteStream: (on: boolean, at: number, about?: PlatformEvent) => number;
  /** How the connection to Twitch's events stands. */
  twitchStatus: () => KnownStatus | null;
  quietly: Quietly;
}

/** Twitch's stream record lags up to two minutes behind its "online". */
const STATS_LOOKS_MS = [15_000, 60_000];

/** The road of platform events: into chat like any message, after the stream's start and end are judged. */
export function createEventFunnel(deps: Deps) {
  const { tell, stampChannel, onChat, noteStream, twitchStatus, quietly } = deps;
  const timers = createTimers();
  /** Since Twitch's "online", until its "offline". `recordedAt`: when its stream record last said so too. */
  let online: { user: PlatformEvent['user']; at: number; recordedAt: number } | null = null;
  /** `isGuess`: Twitch hasn't told of the end. */
  let heldOffline: { cancel: () => void; isGuess: boolean } | null = null;

  function wasAwaySince(time: number) {
    const status = twitchStatus();
    return status?.state === 'connected' && status.updatedAt > time;
  }

  const pollTwitch = () => tell('streamDoubted', 'twitch');

  /** OBS restarted or a short outage would otherwise end the stream and fire every go-live automation again. */
  function holdOffline(event: PlatformEvent, { at = Date.now(), isGuess = false } = {}) {
    heldOffline?.cancel();
    const endedAt = noteStream(false, at);
    // The PC's clock may have been put back.
    const leftMs = clamp(endedAt + RESUME_GRACE_MS - Date.now(), 0, RESUME_GRACE_MS);
    const cancel = timers.after(leftMs, () => {
      heldOffline = null;
      console.log('[session] Twitch stayed offline: the stream has ended');
      passOn(event);
    });
    heldOffline = { cancel, isGuess };
    console.log(
      '[session] Twitch went offline: waiting 3 min before ending the stream (back online sooner = the same stream)',
    );
  }

  function sameStreamGoesOn() {
    heldOffline?.cancel();
    heldOffline = null;
    noteStream(true, Date.now());
    console.log(
      '[session] Twitch is back online: the same stream continues (no new session, go-live actions not repeated)',
    );
    pollTwitch();
  }

  function noteOnline(event: PlatformEvent) {
    online = { user: event.user, at: Date.now(), recordedAt: 0 };
    noteStream(true, Date.now(), event);
    pollTwitch();
    for (const ms of STATS_LOOKS_MS) timers.after(ms, pollTwitch);
  }

  /** For automations alone: after a reconnect it would put a "live" pill on every overlay. */
  function announceLive(event: PlatformEvent) {
    guard('normalize', 'live event', () => normalize(event));
    tell('wentLive', event);
  }

  function passOn(event: PlatformEvent) {
    const fromTwitch = event.platform === 'twitch';
    if (fromTwitch && event.type === 'stream_online') noteOnline(event);
    if (fromTwitch && event.type === 'stream_offline') online = null;
    send(event);
  }

  function send(event: PlatformEvent) {
    const fresh = { ...event, id: Date.now() + Math.random() };
    if (event.type === 'live') announceLive(fresh);
    else onChat(fresh);
  }

  return {
    onEvent(event: PlatformEvent) {
      quietly('events.channel', () => stampChannel(event));
      const fromTwitch = event.platform === 'twitch';
      // A test neither starts nor ends the stream.
      if (!isReal(event)) send(event);
      else if (fromTwitch && event.type === 'stream_offline') holdOffline(event);
      else if (fromTwitch && event.type === 'stream_online' && heldOffline) sameStreamGoesOn();
      else passOn(event);
    },
    /**
     * What Twitch's stream record says at each look. An "offline" that was sent while the PC slept never comes, and
     * the next evening would then count as the same stream.
     */
    noteTwitchRecord(isLive: boolean) {
      if (isLive && heldOffline?.isGuess) sameStreamGoesOn();
      if (!online || heldOffline) return;
      const { user, at, recordedAt } = online;
      if (isLive) online.recordedAt = Date.now();
      else if (recordedAt && wasAwaySince(at)) {
        const offline = {
          kind: 'event',
          type: 'stream_offline',
          platform: 'twitch',
          user,
          value: null,
        } as const;
        holdOffline(offline, { at: recordedAt, isGuess: true });
      }
    },
    pollTwitch,
    stop: timers.stop,
  };
}
