import type { ObsCheckItem, ObsCheckRun } from '#shared/contract/obsCheck.ts';

const isFix = ({ level }: ObsCheckItem) => level === 'fix';

/** Settings that a platform would refuse, over all that was read. */
export const fixCount = (run: Pick<ObsCheckRun, 'feeds'> | null | undefined) =>
  Object.values(run?.feeds ?? {}).flatMap(feed => ('items' in feed ? feed.items.filter(isFix) : [])).length;

export const isCheckRunning = (run: Pick<ObsCheckRun, 'state'> | null | undefined) =>
  run?.state === 'waiting' || run?.state === 'checking';

/** What the last check that finished says; "" while none is there. */
export const obsCheckOutcome = (run: Pick<ObsCheckRun, 'state' | 'feeds'> | null | undefined) =>
  run?.state !== 'done' ? '' : fixCount(run) > 0 ? 'fixes' : 'passed';
