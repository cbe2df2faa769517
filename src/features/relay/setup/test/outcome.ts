import type { ObsCheckItem, ObsCheckRun } from '#shared/contract/obsCheck.ts';

const isFix = ({ level }: ObsCheckItem) => level === 'fix';

/** Settings that a platform would refuse, over all that was read. */
const fixesOf = (run: Pick<ObsCheckRun, 'feeds'> | null | undefined) =>
  Object.values(run?.feeds ?? {}).flatMap(feed => ('items' in feed ? feed.items.filter(isFix) : []));
export const fixCount = (run: Parameters<typeof fixesOf>[0]) => fixesOf(run).length;

/** Whether all of them can be changed from here: there is no button for a codec. */
export const canFixAll = (run: Pick<ObsCheckRun, 'feeds'>, can: readonly ObsCheckItem['id'][]) =>
  fixesOf(run).every(({ id }) => can.includes(id));

export const isCheckRunning = (run: Pick<ObsCheckRun, 'state'> | null | undefined) =>
  run?.state === 'waiting' || run?.state === 'checking';

/** What the last check that finished says; "" while none is there. */
export const obsCheckOutcome = (run: Pick<ObsCheckRun, 'state' | 'feeds'> | null | undefined) =>
  run?.state !== 'done' ? '' : fixCount(run) > 0 ? 'fixes' : 'passed';
