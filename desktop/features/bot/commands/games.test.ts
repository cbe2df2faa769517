/*
 * Plays whole rounds of bets and duels against an in-memory purse and checks balances, return
 * values and refusals. Each test is one continuous story: later steps build on the balances and
 * open rounds that earlier ones left, so their order matters. Time is faked, and the duel's coin
 * is fixed by a spy.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { fill } from '#shared/fill.ts';
import type { BetPool } from '../data/bet.ts';
import { createBets } from './bets.ts';
import type { Viewer } from './call.ts';
import { createDuels } from './duels.ts';

/**
 * Changes the passed object in place, so a test can read or overwrite balances between steps. An
 * unknown login has 0.
 */
function purse(balances: Record<string, number>) {
  const getPoints = (login: unknown) => balances[String(login)] ?? 0;
  const addPoints = (login: unknown, delta: unknown) => {
    balances[String(login)] = getPoints(login) + Number(delta);
    return getPoints(login);
  };
  const takePoints = (login: string, amount: number) => {
    addPoints(login, -amount);
    return new Map([[login, amount]]);
  };
  let running: BetPool | null = null;
  return {
    balances,
    getPoints,
    addPoints,
    takePoints,
    // Each id is its own person here, so linked accounts aren't covered.
    personOf: (viewer: string) => viewer,
    bet: () => running,
    setBet(bet: BetPool | null) {
      running = bet;
    },
  };
}

// Fakes `Date.now()` too, which is what a duel's expiry is measured by.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('shares the pot among those who were right, by what they staked', () => {
  const { balances, ...points } = purse({ ann: 1, bob: 48, cleo: 100 });
  const bets = createBets(points, { t: fill }, String);
  expect(() => bets.placeBet('ann', 1, '1')).toThrow('no bet is running');
  expect(() => bets.openBet('only one | ')).toThrow('usage: !bet open');
  expect(bets.openBet('Win | Lose')).toBe('[1] Win  [2] Lose');
  expect(() => bets.openBet('a|b')).toThrow('already running');
  bets.placeBet('ann', '1', 'all');
  bets.placeBet('bob', '1', '48');
  // Ann's only point is already staked, so "all" comes to 0 and gets the usage text.
  expect(() => bets.placeBet('ann', 1, 'all')).toThrow('usage');
  expect(() => bets.placeBet('ann', 1, '5')).toThrow('you only have 0');
  expect(() => bets.resolveBet('3')).toThrow('pick the winning option 1-2');
  // With no losing stakes, both get back exactly what they put in. In floating point 1 / 49 * 49
  // falls just below 1, so rounding down such a share would cost ann her point.
  expect(bets.resolveBet('1')).toEqual({ label: 'Win', winners: 2, pot: 49, paid: 49 });
  expect(balances).toEqual({ ann: 1, bob: 48, cleo: 100 });

  bets.openBet('a | b | c');
  bets.placeBet('cleo', 1, '30');
  expect(bets.placeBet('cleo', 1, '20')).toEqual({ label: 'a', stake: 50 });
  bets.placeBet('cleo', 2, '10');
  // Switching options returns the earlier 50 before taking 10: 100 - 10 leaves 90, and option 1 is
  // back at 0.
  expect([balances.cleo, bets.betStatus()?.options.map(({ total }) => total)]).toEqual([90, [0, 10, 0]]);
  bets.closeBet();
  expect(() => bets.placeBet('bob', 1, '1')).toThrow('betting is closed');
  expect(bets.cancelBet()).toBe(1);
  expect(bets.betStatus()).toBeNull();

  // Still an exact integer, but multiplying it by cleo's stake of 2 would exceed
  // `Number.MAX_SAFE_INTEGER`.
  const huge = 9_000_000_000_000_000;
  Object.assign(balances, { ann: huge, bob: 1, cleo: 2 });
  bets.openBet('a|b');
  bets.placeBet('ann', 2, 'ＡＬＬ');
  bets.placeBet('bob', 1, 'all');
  bets.placeBet('cleo', 1, 'all');
  expect(bets.resolveBet(1).paid).toBe(huge + 3);
});

it('lets two viewers duel for what both still have', () => {
  const { balances, ...points } = purse({ ann: 100, bob: 500 });
  const duels = createDuels(points, { t: fill }, String);
  const [ann, bob] = ['ann', 'bob'].map(id => ({ id, name: id })) as [Viewer, Viewer];
  expect(() => duels.challenge(ann, ann, '10')).toThrow("you can't duel yourself");
  expect(() => duels.challenge(ann, null, '10')).toThrow('usage');
  expect(() => duels.challenge(ann, bob, '101')).toThrow("you don't have 101");
  duels.challenge(ann, bob, '100');
  balances.ann = 40;
  // Below 0.5 the challenger wins, so ann takes 40 from bob: 80 and 460.
  vi.spyOn(Math, 'random').mockReturnValue(0.2);
  expect(duels.accept(bob)).toEqual({ winner: ann, loser: bob, amount: 40 });
  expect(balances).toEqual({ ann: 80, bob: 460 });
  expect(() => duels.decline(bob)).toThrow('no pending challenge');
  duels.challenge(ann, bob, '5');
  // One second past the 90 a challenge lasts.
  vi.advanceTimersByTime(91_000);
  expect(() => duels.accept(bob)).toThrow('challenges expire after 90s');
});
