import type { StepTypeId } from '#shared/actions/stepTypes.ts';
import type { RunLine } from '#shared/contract/actions.ts';
import type { ActionStep } from '#shared/settings/actions.ts';
import { cut, toText } from '#shared/settings/rules.ts';
import { type AskedTwitch, plainNoOfTwitch } from '../../../adapters/index.ts';
import type { Expand, Insert, Place, Shown } from '../expand.ts';
import { numberOr } from '../numberOr.ts';
import type { Happening, Run } from '../run.ts';
import { FilteredWords } from './othersWords.ts';

/** One step at work: its fields, the run that it belongs to, and what it has to say. */
export interface Call {
  step: ActionStep;
  run: Run;
  /** What set the action off. */
  message: Happening;

  /** A field as it is stored. */
  stored(field: string): string;
  /** A field with its tokens filled in, for the place where the text will stand. */
  fill(field: string, place?: Place | Insert | Shown): string;
  expand(template: string, place?: Place | Insert): string;
  /** What a field names: a scene may be called "Raid {user}", and is meant where one `exists` by that very name. */
  name(field: string, exists: (name: string) => unknown): Promise<string>;
  /** A field of few choices, in small letters. */
  choice(field: string, otherwise?: string): string;
  number(field: string, otherwise: number): number;
  isOn(field: string): boolean;

  /** One line in the run's history. */
  log(text: string): void;
  /** The streamer gets a notice. */
  failed(text: string): void;
  skipped(text: string): void;
}

/** Does what one type of step is for. It waits as long as the action should. */
export type Step = (call: Call) => unknown;
export type Steps = Partial<Record<StepTypeId, Step>>;

/** The history keeps thousands of lines. */
const LINE_MAX = 2000;

const isOff = (text: string) => ['', 'false', '0'].includes(text.trim().toLowerCase());

export function createCall(step: ActionStep, run: Run, expand: Expand): Call {
  const { id, type } = step;
  const say = (outcome?: RunLine['outcome']) => (text: string) => {
    run.lines.push({ id, type, at: Date.now(), text: cut(text, LINE_MAX), ...(outcome && { outcome }) });
  };
  const stored = (field: string) => toText(step[field]);
  return {
    step,
    run,
    message: run.message,
    stored,
    fill: (field, place) => expand(stored(field), run, place),
    expand: (template, place) => expand(template, run, place),
    async name(field, exists) {
      const typed = stored(field);
      return typed.includes('{') && (await exists(typed)) ? typed : expand(typed, run, 'name');
    },
    choice: (field, otherwise = '') => stored(field).trim().toLowerCase() || otherwise,
    number: (field, otherwise) => numberOr(otherwise, step[field]),
    isOn: field => !isOff(stored(field)),
    log: say(),
    failed: say('failed'),
    skipped: say('skipped'),
  };
}

/** What goes wrong in it becomes one line, as "obs error: OBS not connected", and the action goes on. */
export const orError =
  (words: string, step: Step, asked?: AskedTwitch): Step =>
  async call => {
    try {
      await step(call);
    } catch (error) {
      if (error instanceof FilteredWords) throw error;
      const no = plainNoOfTwitch(asked, error);
      if (no) call.skipped(`${words}: ${no}`);
      else call.failed(`${words}: ${(error as Error).message}`);
    }
  };
