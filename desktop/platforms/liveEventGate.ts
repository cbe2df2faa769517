import type { ConnectionStatus, PlatformEvent } from '#shared/records.ts';

/** Twitch and Kick tell of each start themselves. */
const UNTOLD = new Set(['tiktok', 'youtube', 'instagram', 'facebook', 'rumble']);
/** Live for the first time this soon, the app is catching up with a stream that was already running. */
const LIVE_CATCHUP_MS = 90_000;
/** Back this soon, it is the same stream. */
const LIVE_RESUME_MS = 10 * 60_000;

/** Decides whether a platform that is live now has begun a stream: once per real stream. */
export function createLiveEventGate() {
  const firstHeard = new Map<string, number>();
  const caughtUp = new Set<string>();

  return {
    /** For every status of every platform. */
    note(platform: string) {
      if (!firstHeard.has(platform)) firstHeard.set(platform, performance.now());
    },
    /** Asked once, when a platform goes live. `endedAt`: when it was live last; 0 when that isn't known. */
    shouldEmit(platform: string, endedAt: number): boolean {
      if (!UNTOLD.has(platform)) return false;
      const now = performance.now();
      const isFirst = !caughtUp.has(platform);
      caughtUp.add(platform);
      if (isFirst && now - (firstHeard.get(platform) ?? now) <= LIVE_CATCHUP_MS) return false;
      return Date.now() - endedAt >= LIVE_RESUME_MS;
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
