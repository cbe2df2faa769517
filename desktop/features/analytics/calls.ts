import { itemsOf, own } from '#shared/settings/rules.ts';
import { readRefusal } from '../../connectors/youtubeAuth/index.ts';
import { isUsedUp } from '../../connectors/youtubeUsage/index.ts';
import { guard } from '../../lib/guard.ts';

interface Answer {
  status: number;
  body: unknown;
}

/** Of an answer of Twitch's; a refusal has none. */
export const entriesOf = (answer: Answer | null) => itemsOf(own(answer?.body, 'data'));

const isGood = ({ status }: Answer) => status >= 200 && status < 300;
/** Too many questions, or trouble at the other end: it passes. A refusal stays. */
const isPassing = ({ status, body }: Answer) =>
  status === 429 || status >= 500 || isUsedUp(readRefusal(body).reason);

/** What each call was answered last, by a name of its own. */
export type LastAnswers = Map<string, Answer>;

/**
 * The calls that one answer is made of: a missing one is asked again soon. Until then the `last` answer holds, and
 * without one only its own numbers are missing.
 */
export function createCalls(last: LastAnswers = new Map()) {
  let complete = true;

  async function orNull<T>(call: () => Promise<T>): Promise<T | null> {
    const answer = await guard('platform-analytics', 'a call', call);
    if (answer === undefined) complete = false;
    return answer ?? null;
  }

  return {
    orNull,
    /** Null for what was refused, and for what got no answer and has no `name` to be remembered by. */
    async ask(call: () => Promise<Answer>, name = ''): Promise<Answer | null> {
      const answer = await orNull(call);
      if (!answer || isPassing(answer)) {
        complete = false;
        return last.get(name) ?? null;
      }
      if (!isGood(answer)) last.delete(name);
      else if (name) last.set(name, answer);
      return isGood(answer) ? answer : null;
    },
    areComplete: () => complete,
  };
}
export type Calls = ReturnType<typeof createCalls>;
