import { staysOpen } from '#shared/platforms/list.ts';
import type { StreamRecord } from './record.ts';
import { CATCH_UP_MS, isSure, type PlatformSign } from './signs.ts';

/** So long a platform may go on calling a stream live that nobody sends any more. */
export const TRAILS_MS = 5 * 60_000;

type Known = Pick<StreamRecord, 'platforms' | 'senders' | 'fedAt'>;

/** What a platform tells of itself sends nothing. */
export const sendersOf = ({ obs, video, simulcast }: Known['senders']) =>
  [obs, video, simulcast].filter(sender => sender !== undefined);

/** What OBS sent to the simulcast comes back with its line. */
const waitsForObs = ({ senders: { obs } }: Known) =>
  obs !== undefined && isSure(obs) && obs.isOurs && obs.isCut;

/** The platforms that get what is sent from here, whether or not they have been heard of. */
export const fedNow = (senders: Known['senders']) =>
  sendersOf(senders).flatMap(sender => (isSure(sender) ? sender.to : []));

/** Also by what is out of reach, or comes back by itself. */
const mayBeFed = (record: Known, platform: string) =>
  sendersOf(record.senders).some(
    sender =>
      sender.to.includes(platform) &&
      (isSure(sender) || sender.isLost || (sender === record.senders.simulcast && waitsForObs(record))),
  );

/** It has another stream since. Where it doesn't say since when, it may only be heard of late. */
const hasBegunSince = ({ since, isTold, firstSeenAt }: PlatformSign, at: number) =>
  since > (isTold ? at : Math.max(at, firstSeenAt + CATCH_UP_MS));

/** When a platform that may still say "live" got the last of this stream; 0 where nobody can tell. */
export function lastFedAt(record: Known, platform: string) {
  const sign = record.platforms[platform];
  const { event } = record.senders;
  const told = event?.to.includes(platform) ? event : undefined;
  const fedAt = mayBeFed(record, platform) ? 0 : (record.fedAt[platform] ?? 0);
  if (told?.on && told.since > fedAt) return 0;
  const at = Math.max(told && !told.on ? told.endedAt : 0, fedAt);
  return sign && hasBegunSince(sign, at) ? 0 : at;
}

/** It still says "live" after all that fed it has stopped: some do for minutes. */
const isLate = (at: number, now: number) => at > 0 && now - at < TRAILS_MS;

/** It still says so long after that, and will until somebody ends the stream there. */
export function isLeftOpen(record: Known, platform: string, now: number) {
  const at = lastFedAt(record, platform);
  const hasSaidOff = (record.platforms[platform]?.toldOffAt ?? 0) > at;
  return at > 0 && !isLate(at, now) && staysOpen(platform) && !hasSaidOff;
}

/** It told of the end, and couldn't be asked since: what it had said before is no new stream. */
function isUnasked({ senders: { event }, platforms }: Known, platform: string) {
  const { source, toldOnAt = 0 } = platforms[platform] ?? {};
  const hasToldEnd = event?.on === false && event.to.includes(platform);
  return hasToldEnd && source === 'stream' && toldOnAt < event.endedAt + TRAILS_MS;
}

/** Nothing more comes to it, whatever it says. */
export function trails(record: Known, platform: string, now: number) {
  const fedAt = lastFedAt(record, platform);
  return (
    isLate(fedAt, now) || (fedAt > 0 && isUnasked(record, platform)) || isLeftOpen(record, platform, now)
  );
}
