import { guard } from '../../lib/guard.ts';
import { entryOf } from '../../lib/maps.ts';
import { createSparingWarn } from '../../lib/sparingWarn.ts';
import type { History } from './history.ts';
import type { Nesting } from './nesting.ts';
import type { Cause, Happening } from './run.ts';
import { CONCURRENT, queueOf, type RunAction } from './runner.ts';
import type { Saved } from './saved.ts';
import type { Turns } from './turns.ts';

const WAITING_MAX = 200;

interface Deps {
  saved: Pick<Saved, 'mayRun'>;
  run: RunAction;
  nesting: Pick<Nesting, 'enter'>;
  history: Pick<History, 'skipped'>;
  turns: Pick<Turns, 'begin'>;
}

interface Queue {
  busy: boolean;
  waiting: (() => Promise<void>)[];
}

/** Starts runs: at once, or one after the other where the action has a queue. */
export function createDispatch({ saved, run, nesting, history, turns }: Deps) {
  const queues = new Map<string, Queue>();
  const warn = createSparingWarn();

  async function work(queue: Queue) {
    if (queue.busy) return;
    queue.busy = true;
    for (let next = queue.waiting.shift(); next; next = queue.waiting.shift()) {
      await guard('actions', 'run', next);
    }
    queue.busy = false;
  }

  /** Ends with the run, but never waits for a queue. */
  return async (id: string, message: Happening, cause: Cause, nest = nesting.enter()): Promise<void> => {
    const current = () => (nest ? saved.mayRun(id, nest.family.by) : undefined);
    const action = current();
    if (!action || !nest) return;
    const name = queueOf(action);
    if (name === CONCURRENT) return turns.begin(() => run(action, message, cause, nest));

    const queue = entryOf(queues, name, () => ({ busy: false, waiting: [] }));
    // It may be switched off, changed or deleted until its turn comes.
    queue.waiting.push(async () => {
      const then = current();
      if (then) await turns.begin(() => run(then, message, cause, nest));
    });
    const dropped = queue.waiting.splice(0, Math.max(0, queue.waiting.length - WAITING_MAX)).length;
    if (dropped > 0) {
      warn(`[actions] queue "${name}" overflow: dropped ${dropped} oldest entries (cap=${WAITING_MAX})`);
      history.skipped(action, message, cause, 'queue full', {
        type: 'queue_full',
        text: `skipped: ${dropped} waiting ${dropped === 1 ? 'run' : 'runs'} dropped, the "${name}" queue was full (${WAITING_MAX})`,
      });
    }
    void work(queue);
  };
}
export type Dispatch = ReturnType<typeof createDispatch>;
