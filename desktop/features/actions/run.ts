import type { RunLine } from '#shared/contract/actions.ts';
import type { Action } from '#shared/settings/actions.ts';
import type { Tokens } from './tokens.ts';

/** What sets actions off: a chat line, a platform's event, or a record of one of the app's own engines. */
export interface Happening {
  kind?: string;
  type?: string;
  platform?: string;
  user?: unknown;
  [field: string]: unknown;
}

/** What plays on Spotify. */
export interface Song {
  track: string;
  artist: string;
  /** Its page for everybody; empty for what only the streamer has. */
  url: string;
}

/** A part that repeats: from the step after the "repeat" up to the one where it ends. */
interface Loop {
  startIndex: number;
  untilId: string;
  remaining: number;
}

/** Why an action runs. */
export interface Cause {
  /** The type of the trigger, or "manual", "run_action" and the like. */
  triggerType: string;
  /** The type of the first trigger, where another action runs this one. */
  begunBy?: string;
  /** What was called in chat. */
  command?: string;
  /** Each line of chat sets it off, and nobody waits for what it says. */
  isUnasked?: boolean;
}

/** One run of an action, as its steps see and steer it. */
export interface Run extends Cause {
  action: Pick<Action, 'id' | 'name'>;
  message: Happening;
  tokens: Tokens;
  lines: RunLine[];
  /** "concurrent" for a run that waits for no other. */
  queue: string;
  /** The step that is at work. */
  cursor: number;
  loops: Loop[];
  /** The step to go on with, where it isn't the next one. */
  jumpTo: string;
  aborted: boolean;
  /** False once its action is switched off or deleted: it repeats nothing, and says no more. */
  isWanted: () => boolean;
  /** What plays, where the texts of the step name it. */
  song?: Song | null;
  /** Only for a text that tells a viewer to wait. */
  secondsLeft?: number;
}
