import { END_OF_ACTION } from '#shared/actions/stepTypes.ts';
import type { Run } from './run.ts';

/** Where the run goes on; `end` is behind its last step. `places`: where each step stands, by its id. */
export function nextStep(run: Run, places: ReadonlyMap<string, number>, end: number): number {
  const { cursor, loops, jumpTo } = run;
  run.jumpTo = '';
  if (jumpTo === END_OF_ACTION) return end;
  const target = jumpTo ? places.get(jumpTo) : undefined;
  // A step that was moved above the jump to it is behind: the page shows "The next step" there.
  if (target !== undefined && target >= cursor) {
    // Whoever jumps out of a loop has left it, and all inside it.
    const left = loops.findIndex(({ untilId }) => target >= (places.get(untilId) ?? 0));
    if (left >= 0) loops.splice(left);
    return target;
  }

  // An outer loop may end at the same step as the one inside it.
  for (let loop = loops.at(-1); loop; loop = loops.at(-1)) {
    const until = places.get(loop.untilId) ?? 0;
    // Without a step in between there is nothing to repeat.
    const isLoop = until > loop.startIndex;
    if (isLoop && cursor + 1 < until) break;
    if (isLoop && loop.remaining > 0 && run.isWanted()) {
      loop.remaining--;
      return loop.startIndex;
    }
    loops.pop();
  }
  return cursor + 1;
}
