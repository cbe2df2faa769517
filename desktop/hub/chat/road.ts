import type { Call } from '#shared/chatCommands/calls.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { ChatMessage } from '#shared/records.ts';
import type { Quietly } from '../quietly.ts';

/** Answered by a step after which nothing more may happen to the message. */
export const END = Symbol('the end of the road');

/** What a message says to the app, read once before anybody judges it. */
export interface Said {
  /** All that its writer typed, whatever of it moderation takes off. */
  typed: string;
  /** The commands of this feature that it calls; without a name, everybody's. */
  calls(feature?: string): readonly Call[];
}
const NOTHING: Said = { typed: '', calls: () => [] };

/**
 * One stop on the road of every message, which is changed in place and never copied. `END` is its last one. Nothing is
 * `said` before the step that reads it.
 */
export type Step = (message: ShownMessage, said: Said) => unknown;

export const isEvent = (message: ShownMessage) => message.kind === 'event';
export const isReal = ({ simulated, _test }: ShownMessage) => !simulated && !_test;
/** A test must never change the streamer's real numbers. */
export const unlessTest =
  (step: Step): Step =>
  (message, said) =>
    isReal(message) ? step(message, said) : undefined;

interface Deps {
  /** The names of all steps in their order. One that nobody has joined with is passed over. */
  road: readonly string[];
  steps: ReadonlyMap<string, Step>;
  quietly: Quietly;
}

/**
 * The road of every chat line and platform event. A step that fails is logged under its name and the next one
 * runs: one bad consumer never costs a line.
 */
export const createChatFunnel =
  ({ road, steps, quietly }: Deps) =>
  (message: ChatMessage) => {
    const said = { ...NOTHING };
    for (const name of road) {
      const step = steps.get(name);
      if (step && quietly(`chat ${name}`, () => step(message as ShownMessage, said)) === END) return;
    }
  };
