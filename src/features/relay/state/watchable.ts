import type { FullRelayStatus, RelayDestinationStatus } from '#shared/contract/relay.ts';
import type { StreamView } from '#shared/live.ts';
import { isHiddenByYoutube, isYoutube } from '../youtube/state.ts';

/** Polls in a row that may go unanswered before nobody knows how the relay stands. One may get lost. */
export const SILENT_AFTER = 2;
/** A stream that has just begun, or come back, may still be on its way here. */
const ARRIVES_MS = 10_000;

/** Viewers can watch the stream there. */
export const isWatchable = (
  destination: Pick<RelayDestinationStatus, 'state'> & Partial<Pick<RelayDestinationStatus, 'platform'>>,
  status: Partial<Pick<FullRelayStatus, 'youtubeLive'>>,
) => destination.state === 'live' && !(isYoutube(destination) && isHiddenByYoutube(status));

type Heard = Pick<FullRelayStatus, 'enabled' | 'feeds' | 'destinations'>;

/** A stream runs, and nothing of it comes in: whatever sends it goes past Sendaro. */
export const goesPast = (
  status: Heard | null,
  { phase, steadySince, fails }: Pick<StreamView, 'phase' | 'steadySince'> & { fails: number },
  now = Date.now(),
) =>
  (phase === 'live' || phase === 'connecting') &&
  steadySince > 0 &&
  now - steadySince >= ARRIVES_MS &&
  fails < SILENT_AFTER &&
  status?.enabled === true &&
  Object.values(status.feeds).every(({ online, holdingSince }) => !online && !holdingSince) &&
  !status.destinations.some(({ state }) => ['connecting', 'live', 'reconnecting'].includes(state));
