import type { ConnectionState, ConnectionStatus, PlatformEvent } from '#shared/records.ts';

/** Their chat can only be joined while the streamer is live, so joining it means "went live". */
const LIVE_ON_CONNECT = new Set(['tiktok', 'youtube', 'instagram', 'facebook', 'rumble']);
/** A first connection this soon is the app catching up with a stream that was already running. */
const LIVE_CATCHUP_MS = 90_000;
/** A connection back this soon after a drop is the same stream. */
const LIVE_RESUME_MS = 10 * 60_000;

/** Decides when a chat connection coming up means that the streamer went live: once per real stream. */
export function createLiveEventGate() {
  const firstHeard = new Map<string, number>();
  const caughtUp = new Set<string>();
  const lastDrop = new Map<string, number>();

  return {
    /** For every status of every platform. */
    note(platform: string, state: ConnectionState, wasConnected: boolean) {
      if (!platform) return;
      if (!firstHeard.has(platform)) firstHeard.set(platform, Date.now());
      if (wasConnected && state !== 'connected') lastDrop.set(platform, Date.now());
    },
    /** Asked once, when a platform becomes connected. */
    shouldEmit(platform: string): boolean {
      if (!LIVE_ON_CONNECT.has(platform)) return false;
      const now = Date.now();
      const isFirst = !caughtUp.has(platform);
      caughtUp.add(platform);
      if (isFirst && now - (firstHeard.get(platform) ?? now) <= LIVE_CATCHUP_MS) return false;
      const drop = lastDrop.get(platform);
      return drop === undefined || now - drop >= LIVE_RESUME_MS;
    },
  };
}

/** The app's own "went live", for automations only. */
export function buildLiveEvent({ platform, channel }: ConnectionStatus): PlatformEvent {
  return {
    kind: 'event',
    type: 'live',
    platform: platform as PlatformEvent['platform'],
    channel: channel || '',
    user: channel || platform,
    value: channel || '',
    timestamp: Date.now(),
    id: Date.now() + Math.random(),
  };
}
