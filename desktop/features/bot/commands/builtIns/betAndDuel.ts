import type { Store } from '../../../../store/index.ts';
import type { Bets } from '../bets.ts';
import { type Call, type Handler, refusal } from '../call.ts';
import type { Duels } from '../duels.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  bets: Bets;
  duels: Duels;
}

const counted = (count: number, word: string) => `${count} ${word}${count === 1 ? '' : 's'}`;

/** Games that viewers play against each other. */
export function createBetAndDuel({ store, bets, duels }: Deps) {
  const isOn = () => store.settings.sendaroBot.points.betting.enabled;

  /** What moderators do with a bet, by its first word. */
  const steps: Record<string, { who: string; run(call: Call): string }> = {
    open: {
      who: 'open a bet',
      run({ argument, called }) {
        const list = bets.openBet(argument.slice(4), called);
        return `🎲 Betting open! ${list} — stake with "${called} <option#> <amount>"`;
      },
    },
    close: {
      who: 'close betting',
      run({ currency }) {
        const options = bets
          .closeBet()
          .options.map(
            ({ number, label, total, bettors }) => `[${number}] ${label}: ${total} ${currency} (${bettors})`,
          );
        return `Betting closed. ${options.join('  ')}`;
      },
    },
    winner: {
      who: 'resolve a bet',
      run({ words, currency }) {
        const { label, winners, pot } = bets.resolveBet(words[1]);
        const split = `${counted(winners, 'winner')} split the ${pot} ${currency} pot.`;
        return `🏆 "${label}" wins! ${winners > 0 ? split : 'Nobody had bet on it.'}`;
      },
    },
    cancel: {
      who: 'cancel a bet',
      run: () => `Bet canceled, ${counted(bets.cancelBet(), 'stake')} refunded.`,
    },
  };

  function status({ called, currency }: Call) {
    const running = bets.betStatus();
    if (!running) return `No bet running. Mods: "${called} open <option> | <option>"`;
    const options = running.options.map(
      ({ number, label, total }) => `[${number}] ${label}: ${total} ${currency}`,
    );
    return `Bet ${running.status}: ${options.join('  ')}`;
  }

  return {
    bet(call) {
      const { words, spender, cantSpend, currency, isMod } = call;
      const [first = '', second] = words;
      if (!isOn()) return 'Betting is disabled.';
      const word = first.toLowerCase();
      const name = word === 'resolve' ? 'winner' : word;
      const step = Object.hasOwn(steps, name) ? steps[name] : undefined;
      if (step) return isMod ? step.run(call) : `Only mods can ${step.who}.`;
      if (!/^\d+$/.test(first) || !second) return status(call);
      if (!spender) return cantSpend;
      const { label, stake } = bets.placeBet(spender.id, first, second, call.called);
      return `@${spender.name} staked ${stake} ${currency} on "${label}".`;
    },

    duel({ called, words, spender: player, cantSpend, currency, viewer }) {
      const [first = '', second] = words;
      if (!isOn()) return 'Duels are disabled.';
      if (!player) return cantSpend;
      if (first.toLowerCase() === 'accept') {
        const { winner, loser, amount } = duels.accept(player);
        return {
          text: `⚔️ @${winner.name} wins the duel and takes ${amount} ${currency} from @${loser.name}!`,
          others: [winner.name, loser.name],
        };
      }
      if (first.toLowerCase() === 'decline') {
        const { name } = duels.decline(player);
        return { text: `@${player.name} declined @${name}'s duel.`, others: [name] };
      }
      if (!second) return refusal(`Usage: ${called} @user <amount>`);
      const { target, amount } = duels.challenge(player, viewer(first), second, called);
      return `⚔️ @${target}: @${player.name} challenges you for ${amount} ${currency}! Type "${called} accept" within 90s.`;
    },
  } satisfies Record<string, Handler>;
}
