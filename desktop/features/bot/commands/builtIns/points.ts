import { asCalled } from '#shared/commandWords.ts';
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
}

/** The first offers that fit: a longer message would not be posted at all. */
function listOffers(before: string, offers: readonly string[], platform: string, none: string) {
  const names = offers.map((offer, index) => (index < offers.length - 1 ? `${offer},` : offer));
  return before + (fitNames(names, { platform, room: before.length }) || none);
}

/** What viewers do with their points, apart from playing for them. */
export function createPointsCommands({ store, data, render, maySay }: Deps) {
  const { getPoints, addPoints, topPoints } = data;

  function top({ currency, message: { platform } }: Call): Answer {
    const best = topPoints(5)
      .map((one, index) => ({ ...one, place: index + 1 }))
      .filter(({ login }) => maySay(platform, wordsOfName(login)));
    const places = best.map(({ place, login, amount }) => `${place}. ${login} (${amount})`);
    return {
      text: places.length > 0 ? `Top ${currency}: ${places.join(', ')}` : `No ${currency} yet.`,
      others: best.map(({ login }) => login),
    };
  }

  function give({ called, words: [, to = '', many = ''], spender, cantSpend, currency, viewer }: Call) {
    if (!spender) return cantSpend;
    const amount = amountOf(many);
    const receiver = viewer(to);
    if (!(amount > 0) || !receiver) return `Usage: ${called} give <user> <amount>`;
    if (getPoints(spender.id) < amount) return `You don't have ${amount} ${currency}.`;
    addPoints(spender.id, -amount);
    addPoints(receiver.id, amount);
    return `Gave ${amount} ${currency} to @${receiver.name}.`;
  }

  const points: Handler = call => {
    const { words, currency } = call;
    const first = words[0]?.toLowerCase() ?? '';
    if (!store.settings.sendaroBot.points.enabled) return `${currency} are turned off.`;
    if (first === 'top' || first === 'leaderboard') return top(call);
    if (first === 'give' && words.length >= 3) return give(call);
    const viewer = targetOf({ ...call, argument: first });
    return `@${viewer.name} has ${getPoints(viewer.id)} ${currency}.`;
  };

  const redeem: Handler = async ({ message, argument, spender, cantSpend, currency }) => {
    const rewards = store.settings.sendaroBot.loyaltyStore.redemptions.filter(
      ({ enabled, name }) => enabled && name.trim(),
    );
    if (!argument) {
      const offers = rewards.map(({ name, cost }) => `${name} (${cost})`);
      return listOffers('Redeem with: ', offers, message.platform, 'no items');
    }
    const reward = rewards.find(({ name }) => asCalled(name) === asCalled(argument));
    if (!reward) {
      const names = rewards.map(({ name }) => name);
      const wanted = canBeLogin(argument) ? `"${argument}"` : 'by that name';
      return listOffers(`No reward ${wanted}. Available: `, names, message.platform, 'none');
    }
    if (!spender) return cantSpend;
    const { name, message: template } = reward;
    const price = Math.max(0, reward.cost);
    if (getPoints(spender.id) < price) return `@${spender.name} you need ${price} ${currency} for ${name}.`;
    addPoints(spender.id, -price);
    const text = template
      ? await render(template, message, { commandName: name })
      : `@${spender.name} redeemed ${name}!`;
    return { text, price: { viewer: spender.id, amount: price } };
  };

  return { points, redeem, top };
}
