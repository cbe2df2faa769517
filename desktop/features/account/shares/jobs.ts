import { guard } from '../../../lib/guard.ts';

/** A share's work with the account, one job after the other. One that fails costs the next ones nothing. */
export function createJobs(area: string) {
  let last: Promise<unknown> = Promise.resolve();
  return {
    /** Ends with the job. */
    add(what: string, job: () => unknown): Promise<unknown> {
      last = last.then(() => guard(area, what, async () => job()));
      return last;
    },
    /** Ends with all that was asked for so far. */
    idle: () => last,
  };
}
export type Jobs = ReturnType<typeof createJobs>;
