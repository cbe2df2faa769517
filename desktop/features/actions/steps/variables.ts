/*
 * Builds the two steps that change remembered values: one stores a filled-in text, the other adds
 * to a number. Both take the variable's name as stored, without filling in tokens, and ask
 * hasOwner before they touch anything. It reports the failure itself, so the steps just return.
 */
import { numberOr } from '../numberOr.ts';
import type { Variables } from '../variables.ts';
import type { Call, Steps } from './step.ts';

/** Viewers read it: 0.1 and 0.2 make 0.30000000000000004 for a computer. */
const sumOf = (one: number, other: number) => Number((one + other).toPrecision(15));

/** What actions remember, for all or for the viewer behind the run. */
export function createVariableSteps(variables: Variables): Steps {
  /** False where the value belongs to a viewer and there is none. */
  function hasOwner({ step, run, choice, failed }: Call, name: string) {
    if (choice('scope') !== 'user' || variables.viewerOf(run.tokens)) return true;
    failed(`${step.type} failed: "${name}" is per viewer, but no viewer started this action`);
    return false;
  }

  return {
    set_var(call) {
      const { run, stored, fill, choice, log } = call;
      const name = stored('name').trim();
      // A missing name ends the step without any report.
      if (!name || !hasOwner(call, name)) return;
      const value = fill('value');
      if (choice('scope') === 'user') {
        variables.setFor(run.tokens, name, value);
        log(`set user.${variables.viewerOf(run.tokens)}.${name} = ${value}`);
      } else {
        variables.set(name, value);
        log(`set ${name} = ${value}`);
      }
    },
    increment_var(call) {
      const { run, stored, number, choice, log } = call;
      const name = stored('name').trim();
      if (!name || !hasOwner(call, name)) return;
      const isViewers = choice('scope') === 'user';
      // A value not set yet counts as 0, so a first run with the default step logs "0 -> 1".
      const before = numberOr(0, isViewers ? variables.getFor(run.tokens, name) : variables.get(name));
      // Adding 0.2 to 0.1 stores 0.3, as sumOf rounds to 15 significant digits.
      const after = sumOf(before, number('by', 1));
      if (isViewers) variables.setFor(run.tokens, name, after);
      else variables.set(name, after);
      log(`inc ${name} ${before} -> ${after}`);
    },
  };
}
