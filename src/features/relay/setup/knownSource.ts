import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { own, toNumber, toText } from '#shared/settings/rules.ts';
import { keepJson, recallJson } from '../../../services/stored.ts';
import { isIncoming } from './frame/feedFormat.ts';

type Source = Pick<FullRelayStatus, 'where' | 'ingestSource' | 'ingestApp'>;

const nameOf = ({ where }: Source) => `sendaro.guide.source.${where}`;

/** "phone", or the program's id. */
export const sourceOf = ({ ingestSource, ingestApp }: Record<'ingestSource' | 'ingestApp', string>) =>
  ingestSource === 'phone' ? 'phone' : ingestApp;

/** What the streamer streams with, and since when; null before a guide was ever open. */
function recallSource(status: Source) {
  const kept = recallJson(nameOf(status));
  return kept ? { source: toText(own(kept, 'source')), since: toNumber(own(kept, 'since')) } : null;
}

/** A video only takes the program's place for a while. */
const isKept = (status: Source, known: ReturnType<typeof recallSource>) =>
  status.ingestSource === 'video' || known?.source === sourceOf(status);

/**
 * Keeps in mind when the streamer took to another program or phone, wherever that was chosen: what arrived before says
 * nothing of the new one. Answers whether this is the first that it hears of.
 */
export function rememberSource(status: Source) {
  const known = recallSource(status);
  if (isKept(status, known)) return false;
  keepJson(nameOf(status), { source: sourceOf(status), since: known ? Date.now() : 0 });
  return known === null;
}

/** The same program now sends in another way. */
export const forgetConnected = (status: Source) =>
  keepJson(nameOf(status), { source: sourceOf(status), since: Date.now() });

function changedAt(status: Source) {
  const known = recallSource(status);
  if (!known) return 0;
  return isKept(status, known) ? known.since : Number.POSITIVE_INFINITY;
}

/** The last test of what streams now. The run itself is forgotten with the next start of the app. */
export const keptCheck = (status: Source & Pick<FullRelayStatus, 'lastObsCheck'>) =>
  status.lastObsCheck && status.lastObsCheck.at > changedAt(status) ? status.lastObsCheck : null;

type Seen = Source & Pick<FullRelayStatus, 'feeds' | 'obsCheck' | 'lastObsCheck' | 'lastReport'>;

/** Whether anything has ever come in, from whatever it was. */
export const wasUsed = (status: Seen) =>
  isIncoming(status) || [status.obsCheck, status.lastObsCheck, status.lastReport].some(Boolean);

/** The relay has got a stream from what the streamer streams with now. */
export function isAppConnected(status: Seen | null): boolean {
  if (!status) return false;
  const { ingestSource, obsCheck, lastObsCheck, lastReport } = status;
  if (ingestSource !== 'video' && isIncoming(status)) return true;
  const since = changedAt(status);
  const times = [
    obsCheck?.state === 'done' ? obsCheck.finishedAt : 0,
    lastObsCheck?.at,
    lastReport?.source === 'video' ? 0 : lastReport?.startedAt,
  ];
  return times.some(at => at && at > since);
}

/** The next stream will come in, as far as anybody can tell before it begins. */
export function isFed(status: FullRelayStatus) {
  const { where, obsMode, obsPointed, obsPlugin, moblinRemote } = status;
  const { installed, signedIn, sameAccount } = obsPlugin;
  const isSignedIn = signedIn !== false && sameAccount !== false;
  const sendsByItself =
    sourceOf(status) === 'obs' &&
    installed === true &&
    // The account's relay takes only what its owner sends.
    (where === 'cloud' ? isSignedIn : obsMode === 'plugin');
  const isPhoneSetUp = status.ingestSource === 'phone' && moblinRemote?.connected === true;
  return obsPointed || sendsByItself || isPhoneSetUp || isAppConnected(status);
}
