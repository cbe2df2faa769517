import { itemsOf, own } from '#shared/settings/rules.ts';
import { guard } from '../../lib/guard.ts';

interface Answer {
  status: number;
  body: unknown;
}

/** Of an answer of Twitch's; a refusal has none. */
export const entriesOf = (answer: Answer | null) => itemsOf(own(answer?.body, 'data'));

const isGood = ({ status }: Answer) => status >= 200 && status < 300;
/** Too many questions, or trouble at the other end: it passes. A refusal stays. */
const isPassing = ({ status }: Answer) => status === 429 || status >= 500;

/** The calls that one answer is made of: a missing one costs its own numbers, and is asked again soon. */
export function createCalls() {
  let complete = true;

  async function orNull<T>(call: () => Promise<T>): Promise<T | null> {
    const answer = await guard('platform-analytics', 'a call', call);
    if (answer === undefined) complete = false;
    return answer ?? null;
  }

  return {
    orNull,
    /** Null for what was refused or got no answer. */
    async ask<T extends Answer>(call: () => Promise<T>): Promise<T | null> {
      const answer = await orNull(call);
      if (answer && isPassing(answer)) complete = false;
      return answer && isGood(answer) ? answer : null;
    },
    areComplete: () => complete,
  };
}
export type Calls = ReturnType<typeof createCalls>;
