import type { FullRelayStatus, RelayDestinationStatus, RelayFeedStatus } from '#shared/contract/relay.ts';
import { isWatchable } from '../relay/index.ts';

export type SessionKind =
  | 'offline'
  | 'unknown'
  | 'stalled'
  | 'test'
  | 'sendoff'
  | 'paused'
  | 'onair'
  | 'nowhere'
  | 'connecting'
  | 'private'
  | 'brb';

/** How the phone's stream stands. */
export interface PhoneSessionState {
  kind: SessionKind;
  since: number;
  /** Until the stream ends, while it is held. */
  left?: number;
}

const STALLED_MS = 5000;
const MOST_RATES = 40;

/** Since when viewers see what stands in for a feed. */
const holds = (status: FullRelayStatus | null) =>
  [status?.feeds?.main, status?.feeds?.vertical]
    .map(one => one?.holdingSince ?? 0)
    .filter(since => since > 0);

/** The feed that a phone sends to right now. */
export const onlineFeed = (status: FullRelayStatus | null): RelayFeedStatus | undefined =>
  [status?.feeds?.main, status?.feeds?.vertical].find(feed => feed?.online);

/** A stream comes in there, or viewers see what stands in for it. */
export const isInCloud = (status: FullRelayStatus | null) =>
  onlineFeed(status) !== undefined || holds(status).length > 0;

/** What only a row of statuses tells. */
export interface Heard {
  status: FullRelayStatus | null;
  /** Since when the phone is connected and sends nothing; 0 while it sends. */
  zeroSince: number;
  /** Bit rates, the newest last. */
  rates: readonly number[];
}
export const NOTHING_HEARD: Heard = { status: null, zeroSince: 0, rates: [] };

export function hear({ zeroSince, rates }: Heard, status: FullRelayStatus | null, now: number): Heard {
  const feed = onlineFeed(status);
  if (!feed) return { ...NOTHING_HEARD, status };
  const kbps = Number(feed.kbps) || 0;
  return {
    status,
    zeroSince: kbps > 0 ? 0 : zeroSince || now,
    rates: [...rates, kbps].slice(-MOST_RATES),
  };
}

/** Platforms that have shut down are gone, and those that OBS serves itself don't count. */
export const listed = (status: FullRelayStatus | null): readonly RelayDestinationStatus[] =>
  status?.destinations?.filter(({ enabled, state }) => enabled && state !== 'retired') ?? [];

export function phoneSession(
  { status, zeroSince }: Heard,
  isOffline: boolean,
  now: number,
  /** Since when viewers have it: the phone may have sent to a private test before. 0 where nobody knows. */
  publicSince = 0,
): PhoneSessionState {
  const feed = onlineFeed(status);
  if (!status || !isInCloud(status)) return { kind: 'offline', since: 0 };
  if (isOffline) return { kind: 'unknown', since: feed?.since ?? 0 };
  if (!feed) {
    const since = Math.min(...holds(status));
    return { kind: 'brb', since, left: (status.holdMs ?? 0) - (now - since) };
  }

  const since = feed.since || now;
  const isStalled = zeroSince > 0 && now - zeroSince >= STALLED_MS && now - since >= STALLED_MS;
  const counted = listed(status).filter(({ state }) => state !== 'by_obs');
  const kind = (): SessionKind => {
    if (isStalled) return 'stalled';
    if (status.testHold) return 'test';
    // An older cloud doesn't say, and sends.
    if (status.enabled === false) return 'sendoff';
    if (counted.length === 0) return 'private';
    if ((status.feeds.main.pausedSince ?? 0) > 0) return 'paused';
    if (counted.some(one => isWatchable(one, status))) return 'onair';
    // YouTube may have the stream, and wait for the streamer's word.
    return counted.every(({ state }) => ['failed', 'needs_setup', 'live'].includes(state))
      ? 'nowhere'
      : 'connecting';
  };
  const found = kind();
  return { kind: found, since: found === 'onair' && publicSince > 0 ? publicSince : since };
}

export function signalQuality({ lossPct = 0, dropped = 0 }: { lossPct?: number; dropped?: number }) {
  if (lossPct >= 10 || dropped > 20) return 'weak' as const;
  return lossPct >= 2 || dropped > 0 ? ('fair' as const) : ('good' as const);
}

const OPENED_MS = 2000;
const SOON_MS = 20_000;

interface Opened {
  status: FullRelayStatus | null;
  /** When this page was last brought to the front. */
  visibleAt: number;
  isPhone: boolean;
}

/**
 * Seconds from looking at this page until the stream stopped; null when the one has nothing to do with the other.
 * Phone apps stop sending when another app comes to the front.
 */
export function stoppedByOpening({ status, visibleAt, isPhone }: Opened): number | null {
  const holdingSince = status?.feeds?.main?.holdingSince ?? 0;
  if (!isPhone || status?.phoneApp === 'belabox' || !holdingSince) return null;
  const after = holdingSince - visibleAt;
  return after >= -OPENED_MS && after <= SOON_MS ? Math.max(0, Math.round(after / 1000)) : null;
}
