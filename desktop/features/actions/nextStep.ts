import { END_OF_ACTION } from '#shared/actions/stepTypes.ts';
import type { Run } from './run.ts';

/** Where the run goes on; `end` is behind its last step. `places`: where each step stands, by its id. */
export function nextStep(run: Run, places: ReadonlyMap<string, number>, end: number): number {
  const { cursor, loops, jumpTo } = run;
  run.jumpTo = '';
  if (jumpTo === END_OF_ACTION) return end;
  const target = jumpTo ? places.get(jumpTo) : undefined;
  if (target !== undefined) return target;

  // An outer loop may end at the same step as the one inside it.
  for (let loop = loops.at(-1); loop; loop = loops.at(-1)) {
    const until = places.get(loop.untilId);
    if (until !== undefined && cursor + 1 < until) break;
    if (until !== undefined && loop.remaining > 0 && loop.startIndex < end) {
      loop.remaining--;
      return loop.startIndex;
    }
    loops.pop();
  }
  return cursor + 1;
}
