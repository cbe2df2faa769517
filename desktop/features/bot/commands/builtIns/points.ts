/*
 * Shows balances and the top list, passes points between viewers and sells rewards for them.
 * `points` looks at the first word to choose between `top`, `give` and a balance; `redeem` works
 * on the rewards in the settings. Whoever pays is checked and charged without a pause in between,
 * so two commands can't both spend the same points.
 */
import type { Words } from '#shared/amountWords.ts';
import { searchLetters } from '#shared/searchLetters.ts';
import type { Hub } from '../../../../hub/index.ts';
import { canBeLogin, fitNames } from '../../../../platforms/botRules/index.ts';
import { wordsOfName } from '../../../../platforms/index.ts';
import type { Store } from '../../../../store/index.ts';
import type { BotData } from '../../data/index.ts';
import type { Render } from '../../templates.ts';
import { type Answer, type Call, type Handler, targetOf } from '../call.ts';
import { amountOf } from '../spending.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  data: Pick<BotData, 'getPoints' | 'addPoints' | 'topPoints'>;
  render: Render;
  maySay: Hub['maySay'];
  viewerWords: Pick<Words, 't'>;
}

/** The first offers that fit into a sentence: a longer message would not be posted at all. */
function listOffers(
  say: (offers: string) => string,
  offers: readonly string[],
  platform: string,
  none: string,
) {
  // Each comma belongs to its offer, so none is left hanging where the list is cut.
  const names = offers.map((offer, index) => (index < offers.length - 1 ? `${offer},` : offer));
  // Wording an empty list measures the room that the sentence itself takes.
  return say(fitNames(names, { platform, room: say('').length }) || none);
}

/** What viewers do with their points, apart from playing for them. */
export function createPointsCommands({ store, data, render, maySay, viewerWords: { t } }: Deps) {
  const { getPoints, addPoints, topPoints } = data;

  function top({ currency, message: { platform } }: Call): Answer {
    // Places are given before the filter, so a hidden name leaves a gap: without the first, the
    // list begins at 2.
    const best = topPoints(5)
      .map((one, index) => ({ ...one, place: index + 1 }))
      .filter(({ login }) => maySay(platform, wordsOfName(login)));
    const places = best.map(({ place, login, amount }) => `${place}. ${login} (${amount})`);
    return {
      text:
        places.length > 0
          ? t('Top {currency}: {places}', { currency, places: places.join(', ') })
          : t('No {currency} yet.', { currency }),
      others: best.map(({ login }) => login),
    };
  }

  function give({ called: command, words: [, to = '', many = ''], spender, cantSpend, sum, viewer }: Call) {
    if (!spender) return cantSpend;
    const amount = amountOf(many);
    const receiver = viewer(to);
    // Written as a negation so that an amount that is no number is turned away as well.
    if (!(amount > 0) || !receiver) return t('Usage: {command} give <user> <amount>', { command });
    if (getPoints(spender.id) < amount) return t("You don't have {sum}.", { sum: sum(amount) });
    addPoints(spender.id, -amount);
    addPoints(receiver.id, amount);
    return t('Gave {sum} to @{user}.', { sum: sum(amount), user: receiver.name });
  }

  const points: Handler = call => {
    const { words, currency, sum } = call;
    const first = words[0]?.toLowerCase() ?? '';
    if (!store.settings.sendaroBot.points.enabled) return t('{currency} are turned off.', { currency });
    if (first === 'top' || first === 'leaderboard') return top(call);
    if (first === 'give' && words.length >= 3) return give(call);
    // Only the first word counts as a name; without one, `targetOf` falls back to the caller.
    const viewer = targetOf({ ...call, argument: first });
    return t('@{user} has {sum}.', { user: viewer.name, sum: sum(getPoints(viewer.id)) });
  };

  const redeem: Handler = async ({ message, argument, spender, cantSpend, sum }) => {
    const rewards = store.settings.sendaroBot.loyaltyStore.redemptions.filter(
      ({ enabled, name }) => enabled && name.trim(),
    );
    if (!argument) {
      const offers = rewards.map(({ name, cost }) => `${name} (${cost})`);
      return listOffers(
        list => t('Redeem with: {offers}', { offers: list }),
        offers,
        message.platform,
        t('no items'),
      );
    }
    // Nobody types accents in a hurry.
    const reward = rewards.find(({ name }) => searchLetters(name) === searchLetters(argument));
    if (!reward) {
      const names = rewards.map(({ name }) => name);
      // Repeats what was typed only if it could be somebody's login, since the bot would otherwise
      // say any text for its caller.
      const say = (offers: string) =>
        canBeLogin(argument)
          ? t('No reward "{name}". Available: {offers}', { name: argument, offers })
          : t('No reward by that name. Available: {offers}', { offers });
      return listOffers(say, names, message.platform, t('none [rewards]'));
    }
    // Comes after the search, so that viewers who can't spend here still see the offers.
    if (!spender) return cantSpend;
    const { name, message: template } = reward;
    // A negative cost would otherwise hand out points when it is subtracted.
    const price = Math.max(0, reward.cost);
    if (getPoints(spender.id) < price)
      return t('@{user} you need {sum} for {reward}.', { user: spender.name, sum: sum(price), reward: name });
    // Charged before the template is awaited: a second redemption in the meantime already meets
    // the lower balance.
    addPoints(spender.id, -price);
    const text = template
      ? await render(template, message, { commandName: name })
      : t('@{user} redeemed {reward}!', { user: spender.name, reward: name });
    // The price goes along with the answer, so that it can be given back when the reply doesn't
    // reach chat.
    return { text, price: { viewer: spender.id, amount: price } };
  };

  return { points, redeem, top };
}
