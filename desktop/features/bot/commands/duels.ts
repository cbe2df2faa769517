import { toNumber } from '#shared/settings/rules.ts';
import { loginKey } from '../../../platforms/botRules/index.ts';
import type { BotData } from '../data/index.ts';

const EXPIRES_MS = 90_000;

interface DuelChallenge {
  challenger: string;
  amount: number;
  expiresAt: number;
}

/** Two viewers and a fair coin. Nothing is held back before it falls. */
export function createDuels({ getPoints, addPoints }: Pick<BotData, 'getPoints' | 'addPoints'>) {
  /** By the login of whom they are against. */
  const pending = new Map<string, DuelChallenge>();

  function sweepDuels() {
    for (const [target, { expiresAt }] of pending) if (expiresAt < Date.now()) pending.delete(target);
  }
  /** Answers the challenge against this viewer, which is over by that. */
  function endChallenge(target: string, none: string) {
    sweepDuels();
    const challenge = pending.get(target);
    if (!challenge) throw new Error(none);
    pending.delete(target);
    return challenge;
  }

  return {
    challenge(challenger: string, named: string, amountText: string, command = '!duel') {
      const usage = `usage: ${command} @user <amount>`;
      sweepDuels();
      const target = loginKey(named);
      const amount = Math.trunc(toNumber(amountText));
      if (!target) throw new Error(usage);
      if (target === challenger) throw new Error("you can't duel yourself");
      if (!(amount > 0)) throw new Error(usage);
      if (getPoints(challenger) < amount) throw new Error(`you don't have ${amount}`);
      pending.set(target, { challenger, amount, expiresAt: Date.now() + EXPIRES_MS });
      return { target, amount };
    },

    accept(player: string) {
      const { challenger, amount: asked } = endChallenge(
        player,
        'no one has challenged you (challenges expire after 90s)',
      );
      const amount = Math.min(asked, getPoints(challenger), getPoints(player));
      if (amount <= 0) throw new Error('neither side can cover the stake anymore');
      const [winner, loser] = Math.random() < 0.5 ? [challenger, player] : [player, challenger];
      addPoints(loser, -amount);
      addPoints(winner, amount);
      return { winner, loser, amount };
    },
    decline: (player: string) => endChallenge(player, 'no pending challenge').challenger,
  };
}
export type Duels = ReturnType<typeof createDuels>;
