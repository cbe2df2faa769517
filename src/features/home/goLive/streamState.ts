import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { isSent, type StreamView } from '#shared/live.ts';
import { ingestSourceName, streamAppById } from '#shared/streamApps/index.ts';
import { t } from '../../../i18n/index.ts';
import { isInCloud } from '../../phone/index.ts';
import { goesPast, isFed } from '../../relay/index.ts';
import type { sortRows } from '../connectionRows.ts';
import { type CheckVerdict, isAllClear } from './checks.ts';
import { isStreamOnAir, type MomentInputs, type ObsView, streamMoment } from './moment/index.ts';
import { onWebsite } from './moment/onWebsite.ts';

/** What a window has heard of the stream by now, from frames, answers and its own clock. */
export interface HeardOfStream {
  now: number;
  /** The page is open on the service's website, and not in the app. */
  isRemote: boolean;
  /** The system has a network. */
  online: boolean;
  /** As the hub's record has it. */
  stream: StreamView | null;
  /** Null while it isn't to be seen here. */
  obs: ObsView | null;
  /** OBS was gone in the middle of its stream. */
  isCut: boolean;
  platforms: Pick<ReturnType<typeof sortRows>, 'broken' | 'refused' | 'readyChat' | 'onAir'>;
  relayOn: boolean;
  /** The relay is the account's. */
  isCloud: boolean;
  /** Null before its first answer, and once the last one is too old. */
  relay: FullRelayStatus | null;
  /** What the account's relay says, also while it has nowhere to send the stream: a phone's can be ended there. */
  cloud?: FullRelayStatus | null;
  relayFails: number;
  /** When the PC last answered, once the website gets no word from it any more; else 0. */
  silentSince: number;
  signedOut: boolean;
  /** As the streamer has chosen them, which counts until the relay has answered. */
  source: { ingestSource: string; ingestApp: string };
  dropWarnPct: number;
  /** Nobody has written anything yet. */
  quiet: boolean;
  /** When the streamer had read of the last end, and went on. */
  forgottenAt: number;
  /** Of the last pre-stream check; null where none counts. */
  verdict: CheckVerdict | null;
}

const NOTHING_HEARD = { phase: 'off', startedAt: 0, steadySince: 0, endedAt: 0 } as const;

/** What Home makes of that. */
export function streamState(heard: HeardOfStream) {
  const { now, isRemote, online, obs, isCut, platforms, isCloud, relay, quiet, dropWarnPct } = heard;
  const { relayOn, relayFails, silentSince, signedOut, forgottenAt, verdict } = heard;
  const { phase, startedAt, steadySince, endedAt } = heard.stream ?? NOTHING_HEARD;
  const ingestSource = (relay ?? heard.cloud)?.ingestSource ?? heard.source.ingestSource;
  const app = streamAppById(heard.source.ingestApp || relay?.ingestApp);

  const isObsLost = platforms.onAir.some(({ trails }) => trails) && isCut;
  const phone = ingestSource === 'phone';
  const isLinkLost = !phone && !isObsLost && obs?.connected === false && isCut;
  // Whoever streams with a phone needs no OBS, and would go live from the wrong place with it.
  const isObsIdle = !obs?.active && obs?.state !== 'starting';
  const isOutOfReach = !phone && app.id === 'obs' && Boolean(obs?.elsewhere) && !isCloud;
  // No program on this PC sends what a phone does, and the website asks none.
  const isCloudAsked = isRemote || (phone && isObsIdle);
  const endsInCloud =
    (isCloudAsked && isInCloud(heard.cloud ?? (isCloud ? relay : null))) || (isRemote ? false : null);
  const known = {
    ...platforms,
    phase,
    online,
    relayOn,
    relay,
    relayFails,
    silentSince,
    signedOut,
    isObsLost,
    isLinkLost,
    obs: phone && isObsIdle ? null : obs,
    onAir: isObsLost ? platforms.onAir : platforms.onAir.filter(({ trails }) => !trails),
    phone,
    quiet,
    dropWarnPct,
    endsInCloud,
    isOutOfReach,
    isPassedBy: relayOn && goesPast(relay, { phase, steadySince, fails: relayFails }, now),
    isPhoneKeptOut: phone && heard.cloud?.enabled === false && heard.cloud.destinations.length > 0,
    isFed: !relay || (!isOutOfReach && (obs?.sendsTo?.kind === 'sendaro' || isFed(relay))),
    who: ingestSourceName({ ingestSource, ingestApp: app.id }, t),
    isObsApp: !phone && app.id === 'obs',
    startWord: t(app.start),
  };
  const isOnAir = isStreamOnAir(known);

  // Nobody saw the end: the relay's report may tell of it.
  const wasSeen = endedAt > 0;
  const hasReport = !wasSeen && !isOnAir;
  const reportedEnd = (hasReport && relay?.lastReport?.endedAt) || 0;
  const lastEnd = isOnAir ? 0 : wasSeen ? endedAt : reportedEnd;
  const inputs: MomentInputs = {
    ...known,
    now,
    liveMs: isSent(phase) && startedAt > 0 ? Math.max(0, now - startedAt) : 0,
    endedAt: lastEnd > forgottenAt ? lastEnd : 0,
    endedMs: wasSeen ? endedAt - startedAt : 0,
    brokeOff: wasSeen && heard.stream?.brokeOff === true,
    lastReport: hasReport ? (relay?.lastReport ?? null) : null,
    isAllClear: isAllClear({ ...known, verdict }),
  };
  const moment = streamMoment(inputs);
  return { inputs, isOnAir, moment: isRemote ? onWebsite(moment) : moment };
}
