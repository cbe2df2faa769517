/*
 * Steps that decide where a run goes on, how long it waits and which other action it starts. They
 * leave the cursor alone: they set jumpTo, push onto loops or set aborted on the run, and the
 * runner acts on that once the step has returned. Conditions are judged by passes, which may wait
 * for the thread that matches regular expressions. Another action is run directly or handed to
 * dispatch, depending on its queue. Delays of all runs share one set of timers, which ends with
 * stop.
 */
import type { Action } from '#shared/settings/actions.ts';
import { isText, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { orElse } from '../../../lib/guard.ts';
import { createTimers } from '../../../lib/timers.ts';
import type { Dispatch } from '../dispatch.ts';
import type { Nesting } from '../nesting.ts';
import { numberOr } from '../numberOr.ts';
import type { Patterns } from '../patterns.ts';
import { CONCURRENT, queueOf, type RunAction } from '../runner.ts';
import type { Call, Steps } from './step.ts';

const HOUR_MS = 60 * 60_000;

interface Deps {
  /** By id, also what is switched off. */
  find: (id: string) => Action | undefined;
  run: RunAction;
  dispatch: Dispatch;
  nesting: Pick<Nesting, 'enter'>;
  patterns: Pick<Patterns, 'matching'>;
}

/** What steers the action itself. */
export function createFlowSteps({ find, run, dispatch, nesting, patterns }: Deps) {
  const timers = createTimers();

  async function passes(op: string, left: string, right: string, { message }: Call): Promise<boolean> {
    const isSame = (value: unknown) => toText(value).toLowerCase() === right.toLowerCase();
    switch (op) {
      case 'eq':
        return left === right;
      case 'neq':
        return left !== right;
      case 'contains':
        return left.includes(right);
      case 'startswith':
        return left.startsWith(right);
      case 'regex':
        // The answer is the set of patterns that matched. An invalid or disabled one isn't in it,
        // so the condition is simply false.
        return (await patterns.matching([right], left)).has(right);
      case 'gte':
        // Compared as numbers, with 0 to fall back on: "10" is at least "9" here, though as texts
        // it would come first.
        return numberOr(0, left) >= numberOr(0, right);
      case 'lte':
        return numberOr(0, left) <= numberOr(0, right);
      case 'role':
        return isSame(message.role);
      case 'platform':
        return isSame(message.platform);
      default:
        // An unknown operator doesn't fail the step, but takes the "else" way.
        return false;
    }
  }

  const steps: Steps = {
    // Held between 0 and an hour: -5 waits 0ms, and 7,200,000 waits 3,600,000.
    async delay({ step, number, log }) {
      // Older actions keep it one level down.
      const ms = Math.min(HOUR_MS, Math.max(0, number('ms', numberOr(0, own(step.params, 'ms')))));
      await new Promise<void>(resolve => timers.after(ms, resolve));
      log(`waited ${ms}ms`);
    },
    comment: ({ fill, log }) => log(`# ${fill('text')}`),
    log: ({ fill, log }) => log(fill('text')),
    stop({ run, log }) {
      // The runner looks at this before the next step, and leaves the cursor where it is.
      run.aborted = true;
      log('stop');
    },

    async if(call) {
      const { run, stored, fill, choice, log } = call;
      const op = choice('op', 'eq');
      const left = fill('left');
      const right = fill('right', op === 'regex' ? 'regex' : 'raw');
      const passed = await passes(op, left, right, call);
      // An empty id means no jump: the run goes on with the next step.
      run.jumpTo = stored(passed ? 'thenJumpToId' : 'elseJumpToId');
      log(`if ${left} ${op} ${right} => ${passed}`);
    },
    goto({ run, stored, log }) {
      run.jumpTo = stored('targetId').trim();
      log(`go to ${run.jumpTo || '(next step)'}`);
    },
    random_branch({ run, step, log }) {
      const { branches } = step;
      const list = itemsOf(isText(branches) ? orElse([], () => JSON.parse(branches)) : branches);
      const weights = list.map(branch => Math.max(0, numberOr(1, own(branch, 'weight'))));
      // Weights 1 and 3 give a draw from 0 up to 4. A draw of 2.5 leaves 1.5 after the first
      // branch and -1.5 after the second, which is taken. A weight of 0 is never drawn, and with
      // no weight above 0 nothing is.
      let left = Math.random() * weights.reduce((sum, weight) => sum + weight, 0);
      const drawn = list.find((_, index) => {
        left -= weights[index]!;
        return left < 0;
      });
      if (!drawn) return;
      run.jumpTo = toText(own(drawn, 'jumpToId'));
      log(`branch -> ${run.jumpTo || '(none)'}`);
    },
    loop_n({ run, stored, number, log }) {
      const count = number('count', 0);
      const untilId = stored('untilId');
      if (count > 0) {
        // The first pass begins by just going on to the next step, so a count of 3 leaves 2 to
        // repeat.
        run.loops.push({ startIndex: run.cursor + 1, untilId, remaining: count - 1 });
        return;
      }
      run.jumpTo = untilId;
      log('repeat 0 times: skipped');
    },

    async run_action({ run: here, message, stored, log, failed }) {
      const id = stored('actionId');
      if (!id) return;
      const other = find(id);
      if (!other) return failed(`run_action: id ${id} not found`);
      const nest = nesting.enter();
      if (!nest) return;
      if (other.enabled === false) return failed(`run_action failed: "${other.name}" is switched off`);
      // Behind this very run it could only begin once this run has ended.
      const isHere = [CONCURRENT, here.queue].includes(queueOf(other));
      // The first trigger is handed down the whole chain: if A runs B and B runs C, C still learns
      // what set off A.
      const cause = {
        triggerType: 'run_action',
        begunBy: here.begunBy ?? here.triggerType,
        isUnasked: here.isUnasked,
      };
      // Either way the other action gets a Run of its own, so its jumps, loops and "stop" don't
      // touch this one.
      if (isHere) await run(other, message, cause, nest);
      else await dispatch(id, message, cause, nest);
      log(`run_action -> ${other.name}`);
    },
  };
  return {
    steps,
    /** A run that waits never goes on: the app ends. */
    stop: timers.stop,
  };
}
