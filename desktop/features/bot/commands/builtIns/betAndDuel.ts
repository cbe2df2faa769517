/*
 * Answers the chat commands for bets and duels: it reads the words, decides who may do what and
 * puts the outcome into a sentence. The pool and the challenges themselves are kept by Bets and
 * Duels, and what those throw is not caught here. Both commands hang on the same betting switch,
 * which is read anew at each call.
 */
import type { Words } from '#shared/amountWords.ts';
import { asCalled } from '#shared/commandWords.ts';
import { msg } from '#shared/msg.ts';
import type { Store } from '../../../../store/index.ts';
import type { Bets } from '../bets.ts';
import { type Call, type Handler, refusal, switchedOff } from '../call.ts';
import type { Duels } from '../duels.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  bets: Bets;
  duels: Duels;
  viewerWords: Pick<Words, 't' | 'tp'>;
}

type Option = ReturnType<Bets['closeBet']>['options'][number];

/** Games that viewers play against each other. */
export function createBetAndDuel({ store, bets, duels, viewerWords: { t, tp } }: Deps) {
  const isOn = () => store.settings.sendaroBot.points.betting.enabled;
  /** "[1] Win: 50 points" */
  const staked = ({ number, label, total }: Option, sum: Call['sum']) =>
    t('{name}: {why}', { name: `[${number}] ${label}`, why: sum(total) });

  /** What moderators do with a bet, by its first word. */
  const steps: Record<string, { modsOnly: string; run(call: Call): string }> = {
    open: {
      modsOnly: msg('Only mods can open a bet.'),
      run({ argument, called: command }) {
        // Cuts off the word "open", which is four letters long; the options are what follows.
        const options = bets.openBet(argument.slice(4), command);
        return t('🎲 Betting open! {options} — stake with "{command} <option#> <amount>"', {
          options,
          command,
        });
      },
    },
    close: {
      modsOnly: msg('Only mods can close betting.'),
      run({ sum }) {
        // The number in brackets at the end is how many people backed the option: "[1] Win: 50
        // points (3)".
        const options = bets.closeBet().options.map(option => `${staked(option, sum)} (${option.bettors})`);
        return t('Betting closed. {options}', { options: options.join('  ') });
      },
    },
    winner: {
      modsOnly: msg('Only mods can resolve a bet.'),
      run({ words, sum }) {
        const { label: option, winners: count, pot } = bets.resolveBet(asCalled(words[1]));
        // Decided by the number of winners, as the pot may well hold stakes on the other options.
        if (count === 0) return t('🏆 "{option}" wins! Nobody had bet on it.', { option });
        // Names the whole pot; what was really paid can be a little less, because shares are
        // rounded down.
        return tp(
          count,
          '🏆 "{option}" wins! {count} winner split the {pot} pot.',
          '🏆 "{option}" wins! {count} winners split the {pot} pot.',
          { option, count, pot: sum(pot) },
        );
      },
    },
    cancel: {
      modsOnly: msg('Only mods can cancel a bet.'),
      run() {
        const count = bets.cancelBet();
        return tp(count, 'Bet canceled, {count} stake refunded.', 'Bet canceled, {count} stakes refunded.', {
          count,
        });
      },
    },
  };

  // For everyone, moderator or not, and without changing the bet.
  function status({ called: command, sum }: Call) {
    const running = bets.betStatus();
    if (!running) return t('No bet running. Mods: "{command} open <option> | <option>"', { command });
    const options = running.options.map(option => staked(option, sum)).join('  ');
    return running.status === 'open'
      ? t('Bet open: {options}', { options })
      : t('Bet closed: {options}', { options });
  }

  return {
    bet(call) {
      const { words, spender, cantSpend, sum, isMod } = call;
      const [first = '', second] = words.map(asCalled);
      const name = first === 'resolve' ? 'winner' : first;
      // Looks at own keys only: a viewer typing "constructor" would otherwise get what every
      // object inherits and have it taken for a step.
      const step = Object.hasOwn(steps, name) ? steps[name] : undefined;
      // Switched off in the middle of a bet, it would keep everybody's stakes.
      const endsBet = step && isMod && name !== 'open' && bets.betStatus() !== null;
      // While betting is off, this lets through only a moderator's close, winner or cancel, and
      // only if a bet exists. Opening, staking and the status are turned away.
      if (!isOn() && !endsBet) return switchedOff(t('Betting is disabled.'));
      if (step) return isMod ? step.run(call) : t(step.modsOnly);
      // A stake needs a plain number and a second word. Everything else, such as the bare command
      // or "2" alone, shows the current bet.
      if (!/^\d+$/.test(first) || !second) return status(call);
      // Checked only now, so that someone who can't spend points still gets the status above.
      if (!spender) return cantSpend;
      // The stake that comes back is the person's total on the option: 20 added to an earlier 30
      // is announced as 50.
      const { label: option, stake } = bets.placeBet(spender.id, first, second, call.called);
      return t('@{user} staked {sum} on "{option}".', { user: spender.name, sum: sum(stake), option });
    },

    duel({ called: command, words, spender: player, cantSpend, sum, viewer }) {
      const [first = '', second] = words;
      // Unlike with bets there is no exception for what has already begun: accept and decline are
      // turned away too.
      if (!isOn()) return switchedOff(t('Duels are disabled.'));
      if (!player) return cantSpend;
      // The two answers are looked for before the amount is required, since they need no second
      // word; any other first word is taken as the name of the person to challenge.
      const word = asCalled(first);
      if (word === 'accept') {
        const { winner, loser, amount } = duels.accept(player);
        return {
          text: t('⚔️ @{winner} wins the duel and takes {sum} from @{loser}!', {
            winner: winner.name,
            loser: loser.name,
            sum: sum(amount),
          }),
          others: [winner.name, loser.name],
        };
      }
      if (word === 'decline') {
        const { name } = duels.decline(player);
        const text = t("@{user} declined @{challenger}'s duel.", { user: player.name, challenger: name });
        return { text, others: [name] };
      }
      if (!second) return refusal(t('Usage: {command} @user <amount>', { command }));
      const { target, amount } = duels.challenge(player, viewer(first), asCalled(second), command);
      return t('⚔️ @{target}: @{user} challenges you for {sum}! Type "{command} accept" within 90s.', {
        target,
        user: player.name,
        sum: sum(amount),
        command,
      });
    },
  } satisfies Record<string, Handler>;
}
