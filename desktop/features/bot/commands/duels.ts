/*
 * Keeps duel challenges in memory and settles them in points. `challenge` stores one, and `accept`
 * and `decline` both look it up through `endChallenge`, which removes it. Each call sweeps out
 * expired entries first, so no timer is needed. Refusals are thrown as errors, and points move
 * only on acceptance.
 */
import type { Words } from '#shared/amountWords.ts';
import { toNumber } from '#shared/settings/rules.ts';
import { loginKey } from '../../../platforms/botRules/index.ts';
import type { Currency } from '../currency.ts';
import type { BotData } from '../data/index.ts';
import type { Viewer } from './call.ts';

/**
 * The text thrown in `accept` names these 90 seconds, so change both together.
 */
const EXPIRES_MS = 90_000;

interface DuelChallenge {
  target: Viewer;
  challenger: Viewer;
  amount: number;
  expiresAt: number;
}

/** Two viewers and a fair coin. Nothing is held back before it falls. */
export function createDuels(
  data: Pick<BotData, 'getPoints' | 'addPoints' | 'personOf'>,
  { t }: Pick<Words, 't'>,
  inPoints: Currency['sum'],
) {
  const { getPoints, addPoints, personOf } = data;
  /** One against each viewer. */
  let pending: DuelChallenge[] = [];

  const isOne = (one: Viewer, other: Viewer) => personOf(one.id) === personOf(other.id);
  function sweepDuels() {
    pending = pending.filter(({ expiresAt }) => expiresAt >= Date.now());
  }
  /** Answers the challenge against this viewer, which is over by that. */
  function endChallenge(viewer: Viewer, none: string) {
    sweepDuels();
    const challenge = pending.find(({ target }) => isOne(target, viewer));
    if (!challenge) throw new Error(none);
    // Removed before `accept` looks at balances, so an acceptance that then fails still uses up
    // the challenge.
    pending = pending.filter(other => other !== challenge);
    return challenge;
  }

  return {
    challenge(challenger: Viewer, target: Viewer | null, amountText: string, command = '!duel') {
      const usage = t('usage: {command} @user <amount>', { command });
      sweepDuels();
      const amount = Math.trunc(toNumber(amountText));
      if (!target) throw new Error(usage);
      if (isOne(target, challenger)) throw new Error(t("you can't duel yourself"));
      // A typed 0.9 was cut to 0 and is refused here; the negated test also catches NaN, which
      // `amount <= 0` would let through.
      if (!(amount > 0)) throw new Error(usage);
      if (getPoints(challenger.id) < amount)
        throw new Error(t("you don't have {amount}", { amount: inPoints(amount) }));
      // A newer challenge replaces the one already waiting for this target, whoever made it.
      pending = pending.filter(other => !isOne(other.target, target));
      pending.push({ target, challenger, amount, expiresAt: Date.now() + EXPIRES_MS });
      return { target: loginKey(target.name), amount };
    },

    accept(player: Viewer) {
      const { challenger, amount: asked } = endChallenge(
        player,
        t('no one has challenged you (challenges expire after 90s)'),
      );
      // Balances may have dropped since the challenge: 100 asked with 40 and 500 left plays for
      // 40, so neither side goes below zero.
      const amount = Math.min(asked, getPoints(challenger.id), getPoints(player.id));
      if (amount <= 0) throw new Error(t('neither side can cover the stake anymore'));
      const [winner, loser] = Math.random() < 0.5 ? [challenger, player] : [player, challenger];
      addPoints(loser.id, -amount);
      addPoints(winner.id, amount);
      return { winner, loser, amount };
    },
    decline: (player: Viewer) => endChallenge(player, t('no pending challenge')).challenger,
  };
}
export type Duels = ReturnType<typeof createDuels>;
