/*
 * Checks which answers count when questions overlap, without React. The tests settle the promises
 * in an order of their own and read now() after awaiting ask, which has updated the state by then
 * and resolves even when its question failed.
 */
import { expect, test } from 'vitest';
import { createAnswer } from './useAnswer.ts';

test('answers that take longer than the next question are shown, but none after a newer one', async () => {
  const questions: PromiseWithResolvers<string>[] = [];
  const answer = createAnswer(() => {
    const question = Promise.withResolvers<string>();
    questions.push(question);
    return question.promise;
  });
  // Each ask calls its question before it first awaits, so all three promises are in the list
  // already.
  const asked = [answer.ask(), answer.ask(), answer.ask()];
  // There is no value to change yet, but each waiting question notes the change for its own
  // answer.
  answer.change(text => `${text}, changed`);

  questions[1]!.resolve('second');
  await asked[1];
  expect(answer.now()).toEqual({ value: 'second, changed', error: null, isAsking: true });
  // The second answer struck this question off, so its late one is dropped.
  questions[0]!.resolve('first');
  await asked[0];
  expect(answer.now()).toEqual({ value: 'second, changed', error: null, isAsking: true });
  questions[2]!.resolve('third');
  await asked[2];
  expect(answer.now()).toEqual({ value: 'third, changed', error: null, isAsking: false });
});

test('what was told by another way counts more than any question before it', async () => {
  const question = Promise.withResolvers<string>();
  const answer = createAnswer(() => question.promise);
  const asked = answer.ask();
  // Telling a value forgets all waiting questions, so isAsking is false even before the old one
  // resolves.
  answer.set('told');
  question.resolve('older');
  await asked;
  expect(answer.now()).toEqual({ value: 'told', error: null, isAsking: false });
});

test('a failure counts only while no newer question is under way', async () => {
  const questions: PromiseWithResolvers<string>[] = [];
  const answer = createAnswer(() => {
    const question = Promise.withResolvers<string>();
    questions.push(question);
    return question.promise;
  });
  const asked = [answer.ask(), answer.ask()];
  // The newer question may still succeed, so this error isn't shown.
  questions[0]!.reject(new Error('older'));
  await asked[0];
  expect(answer.now()).toEqual({ value: null, error: null, isAsking: true });
  questions[1]!.reject(new Error('newest'));
  await asked[1];
  expect(answer.now()).toEqual({ value: null, error: new Error('newest'), isAsking: false });
});
