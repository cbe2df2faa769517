import type { ActionRun } from '../contract/actions.ts';

const RUNS_MAX = 200;

/** The newest first. Of a full history the busiest action gives way, so that the last runs of each one stay. */
export function withRun(runs: readonly ActionRun[], run: ActionRun): ActionRun[] {
  const all = [run, ...runs];
  if (all.length <= RUNS_MAX) return all;
  const counts = new Map<string, number>();
  for (const { actionId } of all) counts.set(actionId, (counts.get(actionId) ?? 0) + 1);
  const most = Math.max(...counts.values());
  return all.toSpliced(
    all.findLastIndex(({ actionId }) => counts.get(actionId) === most),
    1,
  );
}
