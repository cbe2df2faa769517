import { AsyncLocalStorage } from 'node:async_hooks';
import { verbatim } from '#shared/msg.ts';
import type { StartedBy } from './saved.ts';
import type { Call, Step } from './steps/step.ts';

const DEPTH_MAX = 8;
/** Steps that set off several runs each would make millions within those levels. So many may come at once ... */
const RUNS_MAX = 1000;
/** ... and so many go on after that. */
const RUNS_A_SECOND = 100;
const TOO_DEEP = verbatim('ABORT: run_action nested more than 8 deep: does an action run itself?');

/** Where a run stands: how many are around it, what began them, and how much they have all started lately. */
export interface Nest {
  depth: number;
  family: { runs: number; at: number; by: StartedBy };
}

/**
 * Finds out which step has set a run off, however it did: by running the other action, or by moving a goal that another
 * action follows. Without an end to that, an action that sets itself off would hold up the whole app.
 */
export function createNesting() {
  const place = new AsyncLocalStorage<{ at: { call: Call; nest: Nest } | null }>();

  return {
    /** What the step does later on, such as a wheel that comes to rest, is no part of it. */
    async work(step: Step, call: Call, nest: Nest) {
      const here: { at: { call: Call; nest: Nest } | null } = { at: { call, nest } };
      try {
        await place.run(here, () => step(call));
      } finally {
        here.at = null;
      }
    },

    /** For a run that is to begin now. Null where it may not, which the step's own run tells. */
    enter(by: StartedBy = 'trigger'): Nest | null {
      const around = place.getStore()?.at;
      const now = performance.now();
      if (!around) return { depth: 0, family: { runs: 1, at: now, by } };
      const { depth, family } = around.nest;
      const forgotten = ((now - family.at) / 1000) * RUNS_A_SECOND;
      family.runs = Math.max(0, family.runs - forgotten);
      family.at = now;
      if (depth < DEPTH_MAX && family.runs < RUNS_MAX) {
        family.runs++;
        return { depth: depth + 1, family };
      }
      around.call.failed(TOO_DEEP);
      return null;
    },
  };
}
export type Nesting = ReturnType<typeof createNesting>;
