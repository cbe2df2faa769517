import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { keep, recall } from '../../../services/stored.ts';
import { isIncoming } from './frame/index.ts';

const changedName = (isCloud: boolean) => `sendaro.guide.sourceChanged.${isCloud ? 'cloud' : 'pc'}`;

/** What arrived before says nothing of the program that the streamer has picked now. */
export const forgetConnected = (isCloud: boolean) => keep(changedName(isCloud), String(Date.now()));

const changedAt = (isCloud: boolean) => Number(recall(changedName(isCloud))) || 0;

/** Whoever has begun a check of what streams now has set it up as far as that. */
export const wasCheckBegun = ({ obsCheck }: Pick<FullRelayStatus, 'obsCheck'>, isCloud: boolean) =>
  obsCheck !== null && obsCheck.state !== 'cancelled' && obsCheck.startedAt > changedAt(isCloud);

type Seen = Pick<FullRelayStatus, 'feeds' | 'ingestSource' | 'obsCheck' | 'lastObsCheck' | 'lastReport'>;

/** The relay has got a stream from what the streamer streams with now. */
export function isAppConnected(status: Seen | null, isCloud: boolean): boolean {
  if (!status) return false;
  const { ingestSource, obsCheck, lastObsCheck, lastReport } = status;
  if (ingestSource !== 'video' && isIncoming(status)) return true;
  const since = changedAt(isCloud);
  const times = [
    obsCheck?.state === 'done' ? obsCheck.finishedAt : 0,
    lastObsCheck?.at,
    lastReport?.source === 'video' ? 0 : lastReport?.startedAt,
  ];
  return times.some(at => at && at > since);
}
