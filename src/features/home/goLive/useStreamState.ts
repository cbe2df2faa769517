import { useEffect, useState, useSyncExternalStore } from 'react';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { isSent } from '#shared/live.ts';
import { useLive, useSetting } from '../../../live/index.tsx';
import { isRemoteMode } from '../../../services/address.ts';
import { apiRequest } from '../../../services/api.ts';
import { usePoll } from '../../../services/usePoll.ts';
import { didCloudSend, noteCloudSends } from '../../account/index.ts';
import { type RelayState, useRelay, useSilentSince } from '../../relay/index.ts';
import { useLogged, useStreamLog } from '../streamLog.ts';
import type { CheckVerdict } from './checks.ts';
import { type HeardOfStream, streamState } from './streamState.ts';

const GO_LIVE_POLL_INTERVAL = 2000;
const USUAL_DROP_PCT = 5;
/** While it runs the clock counts seconds; else nothing on the card is that new. */
const TICK_MS = { live: 1000, resting: 60_000 };

function followNetwork(onChange: () => void) {
  const events = ['online', 'offline'];
  for (const event of events) window.addEventListener(event, onChange);
  return () => {
    for (const event of events) window.removeEventListener(event, onChange);
  };
}
const useOnline = () => useSyncExternalStore(followNetwork, () => navigator.onLine);

/** OBS as Home shows it; null while it isn't to be seen here. */
function useObs() {
  const { obs } = useStreamLog();
  const isEnabled = useLive('settings', ({ actions }) => actions.obs.enabled);
  const isObsShown = useSetting('obsControl').showOnHome && isEnabled;
  const status = useLogged(obs, view => view);
  async function ask() {
    const before = obs.now();
    const answer = await apiRequest('GET /api/obs/stream/status').catch(() => null);
    // What came in the meantime is newer.
    if (answer && obs.now() === before) obs.change(() => answer.status);
  }
  usePoll(ask, isObsShown ? GO_LIVE_POLL_INTERVAL : null);
  return isObsShown ? status : null;
}

/**
 * How the relay stood last: Home shows it until there is an answer. A sign-in that has run out makes the relay forget it,
 * and a stream that runs goes on; but nobody knows for how long.
 */
let lastRelay: { status: FullRelayStatus; at: number } | null = null;
const TRUSTED_FOR_MS = 10 * 60_000;

/** The account's relay has a switch of its own. It counts here once it has somewhere to send to, or a test to hold back. */
const isCloudOn = ({ isCloud, status }: RelayState) =>
  isCloud && status !== null && (status.testHold || (status.enabled && status.destinations.length > 0));

function useRelayView() {
  const { enabled, where } = useSetting('relay');
  const relay = useRelay({ isWatched: isRemoteMode || enabled || where !== 'pc' });
  const silentSince = useSilentSince();
  const { isCloud, stands } = relay;
  const isSending = isCloudOn(relay);
  const isOff = isCloud && relay.status?.enabled === false;
  // Only the cloud can tell why.
  const isUnseen = useLive('liveState', state => state?.stream.phase) === 'private' && isCloud;
  useEffect(() => {
    if (isCloud && relay.status) noteCloudSends(isSending);
  }, [isCloud, relay.status, isSending]);
  const relayOn = (enabled && !isOff) || isSending || isUnseen || (stands === 'signedOut' && didCloudSend());
  if (relay.status && relay.status !== lastRelay?.status)
    lastRelay = { status: relay.status, at: Date.now() };
  const signedOut = relayOn && stands === 'signedOut';
  const isTrusted = !signedOut || Date.now() - (lastRelay?.at ?? 0) < TRUSTED_FOR_MS;
  return {
    state: relay,
    relayOn,
    isCloud,
    relay: relayOn && isTrusted ? (lastRelay?.status ?? null) : null,
    relayFails: relayOn ? relay.connection.fails : 0,
    silentSince,
    signedOut,
  };
}

/** All that the card shows: what it knows of the stream, and what it makes of that. */
export function useStreamState(platforms: HeardOfStream['platforms'], verdict: CheckVerdict | null = null) {
  const online = useOnline();
  const obs = useObs();
  const { state: relay, ...heardOfRelay } = useRelayView();
  const { chat, times } = useStreamLog();
  const forgottenAt = useLogged(times.forgottenAt, at => at);
  const quiet = useLogged(chat, rows => rows.length === 0);
  const { ingestApp, ingestSource } = useSetting('relay');
  const dropWarnPct = Number(useSetting('obsControl').dropWarnPct) || USUAL_DROP_PCT;
  // Viewer counts change each second, and none of it stands here.
  const phase = useLive('liveState', state => state?.stream.phase) ?? 'off';
  const startedAt = useLive('liveState', state => state?.stream.startedAt) ?? 0;
  const steadySince = useLive('liveState', state => state?.stream.steadySince) ?? 0;
  const endedAt = useLive('liveState', state => state?.stream.endedAt) ?? 0;
  const brokeOff = useLive('liveState', state => state?.stream.brokeOff) ?? false;
  const [now, setNow] = useState(Date.now);
  const state = streamState({
    ...heardOfRelay,
    cloud: relay.isCloud ? relay.status : null,
    now,
    isRemote: isRemoteMode,
    online,
    stream: { phase, startedAt, steadySince, endedAt, brokeOff },
    obs,
    isCut: times.isCut(),
    platforms,
    source: { ingestApp, ingestSource },
    dropWarnPct,
    quiet,
    forgottenAt,
    verdict,
  });
  usePoll(() => setNow(Date.now()), state.isOnAir || isSent(phase) ? TICK_MS.live : TICK_MS.resting);
  return { relay, ...state };
}
export type StreamState = ReturnType<typeof useStreamState>;
