import { cut } from '#shared/settings/rules.ts';
import type { SpeakNow } from '../../hub/index.ts';
import type { Expand } from './expand.ts';
import { newRun } from './runner.ts';
import { createCall, type Steps } from './steps/step.ts';

const TEXT_MAX = 400;

/** Speaks like a step of an action, outside any action. */
export const createSpeakNow =
  (steps: Steps, expand: Expand): SpeakNow =>
  async ({ text, msg: message, label, ...how }) => {
    // Without braces it holds no token.
    const plain = cut(text.replace(/[{}]/g, '').replace(/\s+/g, ' ').trim(), TEXT_MAX);
    if (!plain) return { ok: false, detail: 'nothing to say' };
    const run = newRun({ action: { id: '', name: label }, triggerType: 'alert', message });
    const call = createCall({ id: 'speak-now', type: 'speak', text: plain, ...how }, run, expand);
    await steps.speak?.(call);
    const problem = run.lines.find(({ outcome }) => outcome);
    const line = problem ?? run.lines.at(-1);
    return { ok: Boolean(line) && !problem, detail: line?.text.replace(/^speak(\[\w+\])?:\s*/, '') ?? '' };
  };
