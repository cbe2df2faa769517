import type { KnownStatus } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { plainError } from '#shared/plainError/index.ts';
import { getPlatform } from '#shared/platforms/list.ts';
import type { ConnectionStatus, PlatformEvent } from '#shared/records.ts';
import { guard } from '../lib/guard.ts';
import { createTimers } from '../lib/timers.ts';
import {
  buildLiveEvent,
  createLiveEventGate,
  createReconnectWatch,
  type PlatformAdapter,
  RECONNECT_WINDOW_MS,
} from '../platforms/index.ts';
import { type ConnectionNotices, isTwitch } from './connectionNotices.ts';
import type { Tell } from './joining.ts';
import type { Quietly } from './quietly.ts';
import type { StreamKeeper } from './stream/index.ts';

const platformName = (id: string) => getPlatform(id.replace(/_events$/, ''))?.label ?? '';

interface Deps {
  tell: Tell;
  broadcast: Broadcast;
  notices: ConnectionNotices;
  live: () => Pick<StreamKeeper, 'set' | 'forget' | 'feedViewerGoal'>;
  onEvent: (event: PlatformEvent) => void;
  adapter: (platform: string) => PlatformAdapter | null;
  quietly: Quietly;
}

/** How every connection stands, and what follows from a change. */
export function createConnectionStatus(deps: Deps) {
  const { tell, broadcast, notices, live, adapter, quietly } = deps;
  const known = new Map<string, KnownStatus>();
  const gate = createLiveEventGate();
  const watch = createReconnectWatch();
  const timers = createTimers();
  const looksAgain = new Set<string>();

  function plain(status: ConnectionStatus): ConnectionStatus {
    const { error, detail, platform } = status;
    if (typeof error !== 'string') return status;
    const sentence = plainError(error, { platform: platformName(String(platform ?? '')) });
    return sentence ? { ...status, error: sentence, detail: detail ?? error } : status;
  }

  function feedLiveState(
    { platform, state, live: told, startedAt }: ConnectionStatus,
    wasConnected: boolean,
  ) {
    const isOn = told === true;
    const connected = state === 'connected';
    const { askStream, tellsStream } = adapter(platform) ?? {};
    if (askStream) {
      if (isOn) live().set(platform, { live: isOn, startedAt, source: 'stream' });
      // A chat can be connected while nothing is on air.
      if (connected !== wasConnected) tell('streamDoubted', platform);
    } else if (state === 'idle') {
      live().forget(platform);
      live().feedViewerGoal(platform, 0);
    } else if (!tellsStream) {
      live().set(platform, { live: connected || isOn, source: 'connector', confirmed: told === false });
    }
  }

  /** Together with whether the connection keeps dropping. Once it has been quiet, pages hear of it by themselves. */
  function judge(status: ConnectionStatus) {
    const { platform } = status;
    const { unstable, count } = watch.track(status, {
      onUnstable: drops => notices.unstable(platform, drops),
      onStable: () => notices.stable(platform),
    });
    if (unstable && !looksAgain.has(platform)) {
      looksAgain.add(platform);
      timers.after(RECONNECT_WINDOW_MS + 1000, () => {
        looksAgain.delete(platform);
        const last = known.get(platform);
        if (last) broadcast('status', { status: judge(last) });
      });
    }
    return { ...status, unstable, recentReconnects: count };
  }

  /** Answers the status with the verdict on its stability. */
  function note(status: ConnectionStatus): ConnectionStatus {
    const { platform, state, error = null, reason } = status;
    const before = known.get(platform)?.state;
    const wasConnected = before === 'connected';
    gate.note(platform);
    known.set(platform, { ...plain(status), updatedAt: Date.now() });
    // Whoever hears of it may ask for the status.
    quietly('connections.live', () => feedLiveState(status, wasConnected));
    if (state !== before) {
      // Read again later, whatever language the sentence was in.
      tell('connectionChanged', platform, state, { error: reason === 'offline' ? reason : error });
    }
    const judged = judge(status);
    // The bell may still tell of a run of the app that is over.
    if (state === 'connected' && judged.recentReconnects === 0) notices.stable(platform);
    if (isTwitch(platform)) notices.twitch(plain(status), before);
    return judged;
  }

  return {
    onStatus(status: ConnectionStatus) {
      broadcast('status', { status: plain(status.platform ? note(status) : status) });
    },
    /** A platform is live that wasn't, as far as the hub's record knows. Automations hear of each stream once. */
    wentLive(platform: string, endedAt: number) {
      const status = known.get(platform);
      if (!status || !gate.shouldEmit(platform, endedAt)) return;
      const event = buildLiveEvent(status);
      console.log(`[live-event] ${platform} went live (channel=${event.channel || '?'})`);
      guard('live-event', `${platform} dispatch`, () => deps.onEvent(event));
    },
    get: (platform: string) => known.get(platform) ?? null,
    isConnected: (platform: string) => known.get(platform)?.state.toLowerCase() === 'connected',
    all: () => Object.fromEntries(known),
    /** Whether it keeps dropping, and how often it did in the last few minutes. */
    stability: watch.look,
    stop() {
      timers.stop();
      notices.stop();
    },
  };
}
export type ConnectionStatuses = ReturnType<typeof createConnectionStatus>;
