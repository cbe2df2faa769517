/*
 * Carries an action through its steps: runAction builds a Run from the action, the message and the
 * cause, then hands one step after another to work, which looks the step's type up in the table of
 * steps and lets nesting call it. Steps steer by writing to the shared Run, and nextStep makes the
 * next cursor of it. When the loop ends, the run goes to history with the time it took. Runs at
 * work are kept in a set, so that a save can reach them.
 */
import { verbatim } from '#shared/msg.ts';
import type { Action, ActionStep } from '#shared/settings/actions.ts';
import { isObject, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { namesSong } from '../../lib/namesSong.ts';
import type { Expand } from './expand.ts';
import type { History } from './history.ts';
import type { Nest, Nesting } from './nesting.ts';
import { nextStep } from './nextStep.ts';
import type { Cause, Happening, Run, Song } from './run.ts';
import type { Saved } from './saved.ts';
import { FilteredWords } from './steps/othersWords.ts';
import { createCall, type Step, type Steps } from './steps/step.ts';
import { tokensOf } from './tokens.ts';
import type { Turns } from './turns.ts';

const STEPS_MAX = 10_000;

/** Every run of an action that waits for no other. */
export const CONCURRENT = 'concurrent';
/**
 * Spaces around the name don't count: " alerts " and "alerts" are one queue, and a name of spaces
 * alone waits for no other.
 */
export const queueOf = ({ queue }: Pick<Action, 'queue'>) => toText(queue).trim() || CONCURRENT;

/**
 * The given fields are spread last, so they win over these defaults.
 */
export const newRun = (fields: Pick<Run, 'action' | 'triggerType' | 'message'> & Partial<Run>): Run => ({
  tokens: tokensOf(fields.message),
  lines: [],
  queue: CONCURRENT,
  cursor: 0,
  loops: [],
  jumpTo: '',
  aborted: false,
  isWanted: () => true,
  ...fields,
});

interface Deps {
  saved: Pick<Saved, 'mayRun'>;
  /** By type. */
  steps: Steps;
  expand: Expand;
  nesting: Nesting;
  history: Pick<History, 'finished'>;
  turns: Pick<Turns, 'letOthersWork'>;
  nowPlaying: () => Promise<Song | null>;
}

/** Takes an action through its steps, one after the other. */
export function createRunner({ saved, steps, expand, nesting, history, turns, nowPlaying }: Deps) {
  async function work(step: ActionStep, run: Run, nest: Nest) {
    const call = createCall(step, run, expand);
    if (step.pcOnly) return call.skipped('it is kept on another PC');
    const act = own(steps, toText(step.type)) as Step | undefined;
    if (!act) return call.failed(`unknown event type ${toText(step.type)}`);
    try {
      // Within the try, so that a failed lookup fails this step and not the whole run.
      if (namesSong(Object.values(step).flat())) run.song = await nowPlaying();
      await nesting.work(act, call, nest);
    } catch (error) {
      if (error instanceof FilteredWords) call.skipped(`${toText(step.type)}: skipped (${error.message})`);
      else call.failed(`EXCEPTION ${(error as Error).message}`);
    }
  }

  const running = new Set<Run>();

  /** Never fails, and ends when its last step has. */
  async function runAction(action: Action, message: Happening, cause: Cause, nest: Nest) {
    const startedAt = Date.now();
    const todo = itemsOf(action.events).filter(isObject) as unknown as ActionStep[];
    const places = new Map(todo.map(({ id }, index) => [id, index]));
    // Asks the saved actions at each call, so a run notices in the middle that its action was
    // switched off.
    const isWanted = () => saved.mayRun(action.id, nest.family.by) !== undefined;
    const run = newRun({ action, message, ...cause, queue: queueOf(action), isWanted });
    running.add(run);

    for (let done = 0; run.cursor < todo.length && !run.aborted; done++) {
      // Counts the steps done, not the cursor, which jumps and loops move back: 10,000 steps are
      // worked, and the next one ends the run.
      if (done === STEPS_MAX) {
        const text = verbatim(`ABORT: step limit (${STEPS_MAX}) exceeded: runaway loop?`);
        run.lines.push({ at: Date.now(), text, outcome: 'failed' });
        break;
      }
      await work(todo[run.cursor]!, run, nest);
      if (!run.aborted) run.cursor = nextStep(run, places, todo.length);
      await turns.letOthersWork();
    }
    running.delete(run);
    history.finished(run, Date.now() - startedAt);
  }

  return {
    run: runAction,
    /** After a save. One that is switched on again begins anew, and doesn't go on. */
    endUnwanted() {
      // The run's own isWanted would turn true again once the action is switched back on. A
      // constant false keeps the run ended for good.
      for (const run of running) if (!run.isWanted()) run.isWanted = () => false;
    },
  };
}
export type RunAction = ReturnType<typeof createRunner>['run'];
