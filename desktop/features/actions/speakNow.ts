import { cut } from '#shared/settings/rules.ts';
import type { Expand } from './expand.ts';
import { newRun } from './runner.ts';
import { createCall, type Steps } from './steps/step.ts';

const TEXT_MAX = 400;

/** A text that is spoken as it stands, through the chosen engine with its censor and its blocked users. */
export type SpeakNow = (speech: {
  text: string;
  /** Who it is spoken for. */
  msg: { platform: string; user: string; userId?: string; messageId?: string };
  /** Names it in the speech queue. */
  label: string;
  /** Without one the streamer's choice speaks. */
  engine?: string;
  voice?: string;
  /** Speaks the name before the text. */
  readUsername?: boolean;
}) => Promise<{ ok: boolean; detail: string }>;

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
