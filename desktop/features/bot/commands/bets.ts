import { cut, toNumber } from '#shared/settings/rules.ts';
import type { BetPool } from '../data/bet.ts';
import type { BotData } from '../data/index.ts';

const OPTIONS_MAX = 8;
const LABEL_MAX = 60;

const sum = (amounts: Iterable<number>) => [...amounts].reduce((total, amount) => total + amount, 0);
const totalOf = ({ stakes }: BetPool['options'][number]) => sum(stakes.values());

/** Multiplied first, or a small stake would win nothing; in numbers that stay exact at any size. */
const share = (stake: number, pot: number, total: number) =>
  Number((BigInt(stake) * BigInt(pot)) / BigInt(total));

/** One bet at a time: those who backed the winning option share the whole pot. A restart in between ends none. */
export function createBets(data: Pick<BotData, 'getPoints' | 'addPoints' | 'personOf' | 'bet' | 'setBet'>) {
  const { getPoints, addPoints, setBet } = data;

  function running() {
    const bet = data.bet();
    if (!bet) throw new Error('no bet is running');
    return bet;
  }
  function optionOf({ options }: BetPool, number: unknown, refusal: string) {
    const option = options[toNumber(number) - 1];
    if (!option) throw new Error(`${refusal} 1-${options.length}`);
    return option;
  }

  const statusOf = ({ status, options }: BetPool) => ({
    status,
    options: options.map((option, index) => ({
      number: index + 1,
      label: option.label,
      total: totalOf(option),
      bettors: option.stakes.size,
    })),
  });

  return {
    betStatus() {
      const bet = data.bet();
      return bet && statusOf(bet);
    },
    openBet(text: string, command = '!bet') {
      if (data.bet()) throw new Error('a bet is already running — close or cancel it first');
      const labels = text
        .split('|')
        .map(label => label.trim())
        .filter(Boolean)
        .slice(0, OPTIONS_MAX);
      if (labels.length < 2) throw new Error(`usage: ${command} open <option 1> | <option 2>`);
      const options = labels.map(label => ({ label: cut(label, LABEL_MAX), stakes: new Map() }));
      setBet({ status: 'open', options });
      return options.map(({ label }, index) => `[${index + 1}] ${label}`).join('  ');
    },

    placeBet(bettor: string, number: unknown, amountText: string, command = '!bet') {
      const { status, options } = running();
      if (status === 'closed') throw new Error('betting is closed');
      const option = optionOf(running(), number, 'pick an option');
      const viewer = data.personOf(bettor);
      const balance = getPoints(viewer);
      const amount = Math.trunc(amountText.toLowerCase() === 'all' ? balance : toNumber(amountText));
      if (!(amount > 0)) throw new Error(`usage: ${command} <option#> <amount|all>`);
      if (amount > balance) throw new Error(`you only have ${balance}`);
      for (const other of options) {
        if (other === option) continue;
        addPoints(viewer, other.stakes.get(viewer) ?? 0);
        other.stakes.delete(viewer);
      }
      addPoints(viewer, -amount);
      const stake = amount + (option.stakes.get(viewer) ?? 0);
      option.stakes.set(viewer, stake);
      return { label: option.label, stake };
    },

    closeBet() {
      const bet: BetPool = { ...running(), status: 'closed' };
      setBet(bet);
      return statusOf(bet);
    },

    resolveBet(number: unknown) {
      const { label, stakes } = optionOf(running(), number, 'pick the winning option');
      const pot = sum(running().options.map(totalOf));
      const total = sum(stakes.values());
      let paid = 0;
      for (const [viewer, stake] of stakes) {
        const won = share(stake, pot, total);
        addPoints(viewer, won);
        paid += won;
      }
      setBet(null);
      return { label, winners: stakes.size, pot, paid };
    },

    cancelBet() {
      const stakes = running().options.flatMap(option => [...option.stakes]);
      for (const [viewer, stake] of stakes) addPoints(viewer, stake);
      setBet(null);
      return stakes.length;
    },
  };
}
export type Bets = ReturnType<typeof createBets>;
