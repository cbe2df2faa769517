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
  waiting: Waiting[];
}
interface Waiting {
  run: () => Promise<void>;
  /** Neither switched off nor deleted meanwhile. */
  isWanted: () => boolean;
}

/** Starts runs: at once, or one after the other where the action has a queue. */
export function createDispatch({ saved, run, nesting, history, turns }: Deps) {
  const queues = new Map<string, Queue>();
  const warn = createSparingWarn();

  async function work(queue: Queue) {
    if (queue.busy) return;
    queue.busy = true;
    for (let next = queue.waiting.shift(); next; next = queue.waiting.shift()) {
      await guard('actions', 'run', next.run);
    }
    queue.busy = false;
  }

  /** Ends with the run, but never waits for a queue. */
  async function dispatch(id: string, message: Happening, cause: Cause, nest = nesting.enter()) {
    const current = () => (nest ? saved.mayRun(id, nest.family.by) : undefined);
    const action = current();
    if (!action || !nest) return;
    const name = queueOf(action);
    if (name === CONCURRENT) return turns.begin(() => run(action, message, cause, nest));

    const queue = entryOf(queues, name, () => ({ busy: false, waiting: [] }));
    queue.waiting.push({
      isWanted: () => current() !== undefined,
      // It may be switched off, changed or deleted until its turn comes.
      async run() {
        const then = current();
        if (then) await turns.begin(() => run(then, message, cause, nest));
      },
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
  }

  return {
    dispatch,
    /** After a save: whoever switches an action off and on has had enough of what waits. */
    dropUnwanted() {
      for (const queue of queues.values()) queue.waiting = queue.waiting.filter(({ isWanted }) => isWanted());
    },
  };
}
export type Dispatch = ReturnType<typeof createDispatch>['dispatch'];
