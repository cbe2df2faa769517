/*
 * Keeps the pool of a viewers' bet and moves the points that go in and out of it. Points leave a
 * balance as soon as they are staked, and come back when the bettor changes options, when the bet
 * is canceled or as a share of the pot. Stakes are stored per viewer id, but limits, counts and
 * payouts go by person, since one person may hold several ids. The pool is open, then perhaps
 * closed, and is set to null once resolved or canceled, which makes room for the next one.
 */
import type { Words } from '#shared/amountWords.ts';
import { choicesOf } from '#shared/choicesOf.ts';
import { asCalled } from '#shared/commandWords.ts';
import { cut, toNumber } from '#shared/settings/rules.ts';
import type { Currency } from '../currency.ts';
import type { BetPool } from '../data/bet.ts';
import type { BotData } from '../data/index.ts';
import { FailsForAll } from './call.ts';

const OPTIONS_MAX = 8;
const LABEL_MAX = 60;

const sum = (amounts: Iterable<number>) => [...amounts].reduce((total, amount) => total + amount, 0);
const totalOf = ({ stakes }: BetPool['options'][number]) => sum(stakes.values());

/** Multiplied first, or a small stake would win nothing; in numbers that stay exact at any size. */
const share = (stake: number, pot: number, total: number) =>
  Number((BigInt(stake) * BigInt(pot)) / BigInt(total));

type Data = Pick<BotData, 'getPoints' | 'addPoints' | 'takePoints' | 'personOf' | 'bet' | 'setBet'>;

/** One bet at a time: those who backed the winning option share the whole pot. A restart in between ends none. */
export function createBets(data: Data, { t }: Pick<Words, 't'>, inPoints: Currency['sum']) {
  const { getPoints, addPoints, takePoints, personOf, setBet } = data;

  function running() {
    const bet = data.bet();
    if (!bet) throw new FailsForAll(t('no bet is running'));
    return bet;
  }
  // Options are numbered from 1 in chat; 0 or a number past the end gives undefined, which the
  // callers turn into an error.
  const optionOf = ({ options }: BetPool, number: unknown) => options[toNumber(number) - 1];

  /** Each person's stakes on an option. */
  const bettorsOf = ({ stakes }: BetPool['options'][number]) =>
    Map.groupBy(stakes, ([viewer]) => personOf(viewer));
  // The default covers a person without a stake on the option, for whom the grouped map has no
  // entry.
  const stakeOf = (stakes: readonly [viewer: string, stake: number][] = []) =>
    sum(stakes.map(([, stake]) => stake));

  const statusOf = ({ status, options }: BetPool) => ({
    status,
    options: options.map((option, index) => ({
      number: index + 1,
      label: option.label,
      total: totalOf(option),
      bettors: bettorsOf(option).size,
    })),
  });

  return {
    betStatus() {
      const bet = data.bet();
      return bet && statusOf(bet);
    },
    openBet(text: string, command = '!bet') {
      if (data.bet()) throw new Error(t('a bet is already running — close or cancel it first'));
      // Options past the eighth are dropped without an error.
      const labels = choicesOf(text).slice(0, OPTIONS_MAX);
      if (labels.length < 2) throw new Error(t('usage: {command} open <option 1> | <option 2>', { command }));
      const options = labels.map(label => ({ label: cut(label, LABEL_MAX), stakes: new Map() }));
      setBet({ status: 'open', options });
      return options.map(({ label }, index) => `[${index + 1}] ${label}`).join('  ');
    },

    placeBet(bettor: string, number: unknown, amountText: string, command = '!bet') {
      const { status, options } = running();
      if (status === 'closed') throw new FailsForAll(t('betting is closed'));
      const option = optionOf(running(), number);
      if (!option) throw new Error(t('pick an option 1-{count}', { count: options.length }));
      const person = personOf(bettor);
      const balance = getPoints(bettor);
      // Whole points only, because share() turns stakes into BigInt, which throws on a fraction.
      // "all" means the balance before stakes on other options come back: with 100 left and 50 on
      // option 1, "all" on option 2 stakes 100 and the 50 return to the balance.
      const amount = Math.trunc(asCalled(amountText) === 'all' ? balance : toNumber(amountText));
      // Written as a negation so that NaN is refused too, as is 0.5, which was cut to 0.
      if (!(amount > 0)) throw new Error(t('usage: {command} <option#> <amount|all>', { command }));
      if (amount > balance) throw new Error(t('you only have {balance}', { balance: inPoints(balance) }));
      // A person backs one option at a time, so stakes on the others are refunded first. This
      // comes after all the checks: a refused bet leaves the old stake in place. The grouping is a
      // copy, so deleting from the map doesn't disturb the loop.
      for (const other of options) {
        if (other === option) continue;
        for (const [viewer, stake] of bettorsOf(other).get(person) ?? []) {
          addPoints(viewer, stake);
          other.stakes.delete(viewer);
        }
      }
      // The amount may come from several of the person's ids. Each part is kept under the id that
      // paid it, on top of what that id had already staked here.
      for (const [viewer, part] of takePoints(bettor, amount)) {
        option.stakes.set(viewer, part + (option.stakes.get(viewer) ?? 0));
      }
      return { label: option.label, stake: stakeOf(bettorsOf(option).get(person)) };
    },

    closeBet() {
      const bet: BetPool = { ...running(), status: 'closed' };
      setBet(bet);
      return statusOf(bet);
    },

    // Works on an open bet as well: closing it first isn't required.
    resolveBet(number: unknown) {
      const { options } = running();
      const option = optionOf(running(), number);
      if (!option) throw new Error(t('pick the winning option 1-{count}', { count: options.length }));
      const pot = sum(options.map(totalOf));
      const [total, winners] = [totalOf(option), bettorsOf(option)];
      let paid = 0;
      // With no winners the loop never runs, so nothing is divided by a total of 0 and nobody is
      // paid.
      for (const stakes of winners.values()) {
        // Rounded down, so a few points of the pot may stay unpaid: stakes of 30 and 20 in a pot
        // of 101 get 60 and 40, and paid is 100.
        let left = share(stakeOf(stakes), pot, total);
        paid += left;
        // Rounded as one stake: the last part is whatever the others leave.
        for (const [index, [viewer, stake]] of stakes.entries()) {
          // For one person with parts of 1 and 2, who alone backed the winner of a pot of 10, the
          // parts get 3 and 7; rounding each would give 3 and 6.
          const part = index < stakes.length - 1 ? share(stake, pot, total) : left;
          addPoints(viewer, part);
          left -= part;
        }
      }
      setBet(null);
      return { label: option.label, winners: winners.size, pot, paid };
    },

    cancelBet() {
      const { options } = running();
      // Counts people, not ids, while the refund below goes to each id separately.
      const count = sum(options.map(option => bettorsOf(option).size));
      for (const [viewer, stake] of options.flatMap(({ stakes }) => [...stakes])) addPoints(viewer, stake);
      setBet(null);
      return count;
    },
  };
}
export type Bets = ReturnType<typeof createBets>;
