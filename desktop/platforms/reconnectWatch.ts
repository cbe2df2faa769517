import { getPlatform } from '#shared/platforms/list.ts';
import type { ConnectionStatus } from '#shared/records.ts';
import { entryOf } from '../lib/maps.ts';

export const RECONNECT_WINDOW_MS = 5 * 60_000;
const THRESHOLD = 3;

/** Nothing is live to connect to yet: retrying then is waiting, not dropping. */
const WAITING = new Set<string>(['idle', 'waiting_for_live', 'waiting_for_broadcast', 'off']);

/** Connectors tell of a lost line in either word. */
const DROPS = new Set<string>(['disconnected', 'reconnecting']);

interface Watched {
  /** Oldest first. */
  drops: number[];
  /** Connected since its last counted drop. */
  armed: boolean;
  unstable: boolean;
}

interface Edges {
  onUnstable?: (drops: number) => void;
  onStable?: () => void;
}

/** Counts real drops per platform: chat sent meanwhile is lost, and overlays can't show that. */
export function createReconnectWatch() {
  const platforms = new Map<string, Watched>();

  const watched = (platform: string) =>
    entryOf(platforms, platform, () => ({ drops: [], armed: false, unstable: false }));

  function note({ platform, state, reason }: ConnectionStatus) {
    if (!platform || getPlatform(platform)?.readsBack) return;
    const entry = watched(platform);
    if (state === 'connected') entry.armed = true;
    else if (reason === 'offline' || WAITING.has(state)) entry.armed = false;
    else if (DROPS.has(state) && entry.armed) {
      entry.armed = false;
      entry.drops.push(Date.now());
    }
  }

  function compute(platform: string) {
    const entry = watched(platform);
    const since = Date.now() - RECONNECT_WINDOW_MS;
    entry.drops = entry.drops.filter(at => at >= since);
    return { unstable: entry.drops.length >= THRESHOLD, count: entry.drops.length };
  }

  return {
    /** Where a platform stands at this moment. */
    look: compute,
    /** Answers where the platform stands, and tells when it crosses the line in either direction. */
    track(status: ConnectionStatus, { onUnstable, onStable }: Edges = {}) {
      note(status);
      const result = compute(status.platform);
      const entry = watched(status.platform);
      if (result.unstable !== entry.unstable) {
        entry.unstable = result.unstable;
        if (result.unstable) onUnstable?.(result.count);
        else onStable?.();
      }
      return result;
    },
  };
}
