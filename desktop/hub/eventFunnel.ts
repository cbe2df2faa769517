import type { ChatMessage, PlatformEvent } from '#shared/records.ts';
import { guard } from '../lib/guard.ts';
import { createTimers } from '../lib/timers.ts';
import { normalize } from '../platforms/index.ts';
import type { HubFeatures } from './features.ts';
import type { Quietly } from './quietly.ts';
import { RESUME_GRACE_MS, type StreamSession } from './streamSession.ts';

interface Deps {
  features: Partial<HubFeatures>;
  session: Pick<StreamSession, 'note'>;
  stampChannel: (message: ChatMessage) => void;
  onChat: (message: ChatMessage) => void;
  logTrigger: (line: string) => void;
  quietly: Quietly;
}

/** Twitch's stream record lags up to two minutes behind its "online". */
const STATS_LOOKS_MS = [15_000, 60_000];

/** The road of platform events: into chat like any message, after the stream's start and end are judged. */
export function createEventFunnel({ features, session, stampChannel, onChat, logTrigger, quietly }: Deps) {
  const timers = createTimers();
  let cancelHeldOffline: (() => void) | null = null;

  const pollTwitch = () => quietly('twitch.stats', () => features.twitch?.pollStats());

  /** OBS restarted or a short outage would otherwise end the stream and fire every go-live automation again. */
  function holdOffline(event: PlatformEvent) {
    cancelHeldOffline?.();
    cancelHeldOffline = timers.after(RESUME_GRACE_MS, () => {
      cancelHeldOffline = null;
      console.log('[session] Twitch stayed offline: the stream has ended');
      passOn(event);
    });
    console.log(
      '[session] Twitch went offline: waiting 3 min before ending the stream (back online sooner = the same stream)',
    );
  }

  function sameStreamGoesOn() {
    cancelHeldOffline?.();
    cancelHeldOffline = null;
    console.log(
      '[session] Twitch is back online: the same stream continues (no new session, go-live actions not repeated)',
    );
    pollTwitch();
  }

  function noteOnline(event: PlatformEvent) {
    if (event.platform === 'twitch') {
      pollTwitch();
      for (const ms of STATS_LOOKS_MS) timers.after(ms, pollTwitch);
      session.note('twitch', 'start');
    }
    quietly('events.music', () => features.music?.resetStreamRequestCounts());
    quietly('events.bot', () => features.bot?.onStreamOnline());
  }

  /** For automations alone: after a reconnect it would put a "live" pill on every overlay. */
  function announceLive(event: PlatformEvent) {
    guard('normalize', 'live event', () => normalize(event));
    quietly('events.triggers', () => features.triggers?.processMessage(event, logTrigger));
    quietly('events.actions', () => features.actions?.processMessage(event));
  }

  function passOn(event: PlatformEvent) {
    if (event.type === 'stream_online') noteOnline(event);
    if (event.type === 'stream_offline' && event.platform === 'twitch') session.note('twitch', 'end');
    const fresh = { ...event, id: Date.now() + Math.random() };
    if (event.type === 'live') announceLive(fresh);
    else onChat(fresh);
  }

  return {
    onEvent(event: PlatformEvent) {
      quietly('events.channel', () => stampChannel(event));
      const fromTwitch = event.platform === 'twitch';
      if (fromTwitch && event.type === 'stream_offline') holdOffline(event);
      else if (fromTwitch && event.type === 'stream_online' && cancelHeldOffline) sameStreamGoesOn();
      else passOn(event);
    },
    pollTwitch,
    stop: timers.stop,
  };
}
export type EventFunnel = ReturnType<typeof createEventFunnel>;
