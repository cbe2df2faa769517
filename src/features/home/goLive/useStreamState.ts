import { useEffect, useState, useSyncExternalStore } from 'react';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { isSent } from '#shared/live.ts';
import { ingestSourceName, streamAppById } from '#shared/streamApps/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive, useSetting } from '../../../live/index.tsx';
import { isRemoteMode } from '../../../services/address.ts';
import { apiRequest } from '../../../services/api.ts';
import { usePoll } from '../../../services/usePoll.ts';
import { didCloudSend, noteCloudSends } from '../../account/index.ts';
import { isInCloud } from '../../phone/index.ts';
import { isFed, type RelayState, useRelay } from '../../relay/index.ts';
import type { sortRows } from '../connectionRows.ts';
import { useLogged, useStreamLog } from '../streamLog.ts';
import { type CheckVerdict, isAllClear } from './checks.ts';
import { isStreamOnAir, type MomentInputs, streamMoment } from './moment/index.ts';
import { onWebsite } from './moment/onWebsite.ts';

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
  const relay = useRelay({ isWatched: enabled || where !== 'pc' });
  const { isCloud, stands } = relay;
  const isSending = isCloudOn(relay);
  useEffect(() => {
    if (isCloud && relay.status) noteCloudSends(isSending);
  }, [isCloud, relay.status, isSending]);
  const relayOn = enabled || isSending || (stands === 'signedOut' && didCloudSend());
  if (relay.status && relay.status !== lastRelay?.status)
    lastRelay = { status: relay.status, at: Date.now() };
  const signedOut = relayOn && stands === 'signedOut';
  const isTrusted = !signedOut || Date.now() - (lastRelay?.at ?? 0) < TRUSTED_FOR_MS;
  return {
    relay,
    relayOn,
    status: relayOn && isTrusted ? (lastRelay?.status ?? null) : null,
    fails: relayOn ? relay.connection.fails : 0,
    signedOut,
  };
}

function useNow(ms: number) {
  const [now, setNow] = useState(Date.now);
  usePoll(() => setNow(Date.now()), ms);
  return now;
}

type Platforms = Pick<ReturnType<typeof sortRows>, 'broken' | 'refused' | 'readyChat' | 'onAir'>;

/** All that the card shows: what it knows of the stream, and what it makes of that. */
export function useStreamState(platforms: Platforms, verdict: CheckVerdict | null = null) {
  const online = useOnline();
  const obs = useObs();
  const { relay, relayOn, status, fails, signedOut } = useRelayView();
  const { chat, times } = useStreamLog();
  const forgottenAt = useLogged(times.forgottenAt, at => at);
  const quiet = useLogged(chat, rows => rows.length === 0);
  const { ingestApp, ingestSource } = useSetting('relay');
  const dropWarnPct = Number(useSetting('obsControl').dropWarnPct) || USUAL_DROP_PCT;
  const startedAt = useLive('liveState', state => state?.stream.startedAt) ?? 0;
  const endedAt = useLive('liveState', state => state?.stream.endedAt) ?? 0;
  const phase = useLive('liveState', state => state?.stream.phase) ?? 'off';
  const source = status?.ingestSource ?? ingestSource;
  const app = streamAppById(ingestApp || status?.ingestApp);

  const isObsLost = platforms.onAir.some(({ trails }) => trails) && times.isCut();
  const phone = source === 'phone';
  const isLinkLost = !phone && !isObsLost && obs?.connected === false && times.isCut();
  // Whoever streams with a phone needs no OBS, and would go live from the wrong place with it.
  const isObsIdle = !obs?.active && obs?.state !== 'starting';
  /** What it sends to this PC's address stays on its own. */
  const isOutOfReach = !phone && app.id === 'obs' && Boolean(obs?.elsewhere) && !relay.isCloud;
  // No program on this PC sends what a phone does, and the website asks none.
  const isCloudAsked = isRemoteMode || (phone && isObsIdle);
  const endsInCloud =
    (isCloudAsked && relay.isCloud && isInCloud(relay.status)) || (isRemoteMode ? false : null);
  const known = {
    ...{ phase, online, relayOn, relay: status, relayFails: fails, signedOut, ...platforms },
    ...{ isObsLost, isLinkLost },
    obs: phone && isObsIdle ? null : obs,
    onAir: isObsLost ? platforms.onAir : platforms.onAir.filter(({ trails }) => !trails),
    ...{ phone, quiet, dropWarnPct },
    endsInCloud,
    isFed: !status || (!isOutOfReach && (obs?.sendsTo?.kind === 'sendaro' || isFed(status))),
    who: ingestSourceName({ ingestSource: source, ingestApp: app.id }, t),
    isObsApp: !phone && app.id === 'obs',
    startWord: t(app.start),
  };
  const isOnAir = isStreamOnAir(known);
  const now = useNow(isOnAir ? TICK_MS.live : TICK_MS.resting);

  // Nobody saw the end: the relay's report may tell of it.
  const wasSeen = endedAt > 0;
  const hasReport = !wasSeen && !isOnAir;
  const reportedEnd = (hasReport && status?.lastReport?.endedAt) || 0;
  const lastEnd = isOnAir ? 0 : wasSeen ? endedAt : reportedEnd;
  const inputs: MomentInputs = {
    ...known,
    now,
    liveMs: isSent(phase) && startedAt > 0 ? Math.max(0, now - startedAt) : 0,
    endedAt: lastEnd > forgottenAt ? lastEnd : 0,
    endedMs: wasSeen ? endedAt - startedAt : 0,
    lastReport: hasReport ? (status?.lastReport ?? null) : null,
    isAllClear: isAllClear({ ...known, verdict }),
  };
  const here = streamMoment(inputs);
  const moment = isRemoteMode ? onWebsite(here) : here;
  return { relay, inputs, isOnAir, moment };
}
export type StreamState = ReturnType<typeof useStreamState>;
