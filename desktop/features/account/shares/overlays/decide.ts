import type { Entries } from '../threeWay.ts';

/** What both sides held when they last agreed. */
export interface Agreed {
  /** The hash of this PC's value. */
  local: string;
  /** The hash of the account's. */
  remote: string;
  /** What it lists, where it is a list. */
  entries?: Entries;
}

interface Sides {
  /** The hashes of both values now; null where the account doesn't hold any. */
  here: string;
  there: string | null;
  /** Undefined until they have met. */
  agreed: Agreed | undefined;
  /** When each changed last; 0 where nobody knows. */
  changedHere: number;
  changedThere: number;
  /** The streamer lets other places change this PC. */
  allowEdits: boolean;
}

export type Verdict = 'agree' | 'take' | 'send' | 'leave';

/** Each side has something new for the other. */
export const haveBothChanged = ({ here, there, agreed }: Sides) =>
  there !== null &&
  agreed !== undefined &&
  here !== agreed.local &&
  there !== agreed.remote &&
  here !== there;

/** Whose value of one setting counts: where both changed it, the newer one, and at the first meeting the account's. */
export function decide(sides: Sides): Verdict {
  const { here, there, agreed, changedHere, changedThere, allowEdits } = sides;
  if (there === here) return 'agree';
  const isChangedHere = here !== agreed?.local;
  const isChangedThere = there !== null && there !== agreed?.remote;
  const accountWins = isChangedThere && (!isChangedHere || !agreed || changedThere >= changedHere);
  if (accountWins && allowEdits) return 'take';
  return isChangedHere ? 'send' : 'leave';
}
