/*
 * Checks how winners, leaders, refunds and percentages follow from a poll's votes, status and
 * winningOutcomeId.
 */
import { expect, test } from 'vitest';
import { isRefunded, leadersOf, type Poll, percentOf, winnersOf } from './cards.ts';

/**
 * Ids count from '1' in the order of the votes. Without winningOutcomeId in rest it stays
 * undefined, so the votes decide.
 */
const poll = (votes: number[], rest: Partial<Poll> = {}): Poll => ({
  id: 'p',
  status: 'ended',
  question: '',
  endsAt: null,
  options: votes.map((count, index) => ({ id: String(index + 1), label: '', votes: count })),
  ...rest,
});
const ids = (options: readonly { id: string }[]) => options.map(({ id }) => id);

test('the most voted win together, and a prediction has the winner that the streamer named', () => {
  expect(ids(winnersOf(poll([5, 2, 5])))).toEqual(['1', '3']);
  expect(winnersOf(poll([0, 0]))).toEqual([]);
  // The named outcome wins with 2 votes against 5.
  expect(ids(winnersOf(poll([5, 2], { winningOutcomeId: '2' })))).toEqual(['2']);
  const calledOff = poll([5, 2], { winningOutcomeId: null });
  expect([winnersOf(calledOff), isRefunded(calledOff)]).toEqual([[], true]);
  // Null means a refund only after the end; here it is just undecided.
  const running = poll([1, 2], { status: 'active', winningOutcomeId: null });
  expect([winnersOf(running), isRefunded(running), ids(leadersOf(running))]).toEqual([[], false, ['2']]);
  expect(leadersOf({ ...running, status: 'locked' })).toEqual([]);
});

test('a poll without votes has 0 % everywhere', () => {
  // The total is raised to 1 before dividing, so this gives 0 and not NaN.
  const empty = poll([0, 0]);
  expect(empty.options.map(option => percentOf(empty, option))).toEqual([0, 0]);
});
