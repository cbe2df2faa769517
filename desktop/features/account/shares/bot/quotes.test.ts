/*
 * Runs createBotQuotes against a played account, once with answers that arrive out of order and
 * once with damaged entries in the agreement. The first test holds every answer back and releases
 * it by its index, to choose the order. The second records each request's body and keeps the
 * agreement's state, to see what was sent and what still waits.
 */
import { expect, test } from 'vitest';
import { createJobs } from '../../../../lib/inTurn.ts';
import { createBotQuotes, type QuoteBook } from './quotes.ts';
import { START } from './state.ts';

test('an older list that comes after a newer one doesn’t stay', async () => {
  const account = ['one'];
  let here: unknown[] = [];
  let remote: Parameters<QuoteBook['setQuoteRemote']>[0] = null;
  /** What is on its way back. */
  const answers: (() => void)[] = [];
  // Requests go out some time after the call that causes them, so this waits until the one it is
  // to answer exists.
  const arrive = async (which: number) => {
    await expect.poll(() => answers.length).toBeGreaterThan(which);
    answers[which]!();
  };

  // Without quotesMet, pull would merge instead of read, and add would only remember the quote.
  const state = { ...START, quotesMet: true };
  const { pull } = createBotQuotes({
    cloud: {
      status: () => ({ signedIn: true }),
      forward({ body }: { body?: { quotes: { text: string }[] } }) {
        account.push(...(body?.quotes ?? []).map(({ text }) => text));
        // Fixed when the request is made, not when it arrives: answer 0 knows only 'one', even if
        // it is released after 'two' was added.
        const quotes = account.map((text, index) => ({ num: index + 1, text }));
        const answer = { status: 200, body: { quotes } };
        return new Promise(resolve => answers.push(() => resolve(answer)));
      },
    } as never,
    quotes: {
      listQuotes: () => [],
      replaceQuotes(list) {
        here = (list as { text: string }[]).map(({ text }) => text);
      },
      setQuoteRemote(given) {
        remote = given;
      },
    },
    agreement: { now: () => state, change: () => {}, changeAtOnce: () => {} },
    jobs: createJobs('test'),
  });

  void pull();
  await expect.poll(() => answers.length).toBe(1);
  // Asked while the pull is still out, which marks the two as crossed.
  const added = remote!.add('two', {});
  await arrive(1);
  expect(await added).toEqual({ num: 2 });
  // The older list overwrites the newer one for a moment. As nothing is under way any more, the
  // crossing makes a third request, whose answer holds both.
  await arrive(0);
  await arrive(2);
  await expect.poll(() => here).toEqual(['one', 'two']);
  expect(answers).toHaveLength(3);
});

test('what is damaged among the quotes that wait keeps none of the others back', async () => {
  const sent: unknown[] = [];
  // The one good entry makes the quotes pending, so pull takes the way of merge.
  let state = { ...START, quotesMet: true, addedQuotes: [null, { text: 'one' }], deletedQuotes: [null, 7] };
  const { pull } = createBotQuotes({
    cloud: {
      status: () => ({ signedIn: true }),
      async forward({ body }: { body: object }) {
        sent.push(body);
        return { status: 200, body: { quotes: [{ num: 1, text: 'one' }] } };
      },
    } as never,
    quotes: { listQuotes: () => [], replaceQuotes: () => {}, setQuoteRemote: () => {} },
    agreement: {
      now: () => state,
      change(patch: object) {
        state = { ...state, ...patch };
      },
    } as never,
    jobs: createJobs('test'),
  });
  await pull();
  // A single body: the 7 among the deleted ones led to no request.
  expect(sent).toEqual([{ quotes: [{ text: 'one' }] }]);
  expect(state).toMatchObject({ addedQuotes: [], deletedQuotes: [] });
});
