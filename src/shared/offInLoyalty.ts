import { msg } from './msg.ts';
import type { Settings } from './settings/index.ts';

type BotSettings = Settings['sendaroBot'];

/** Why a command only answers that it is off, though it is switched on: what it is about is set up in Loyalty. */
export function offInLoyalty(
  key: keyof BotSettings['commands'],
  { points, loyaltyStore }: Pick<BotSettings, 'points' | 'loyaltyStore'>,
): string {
  const { enabled, gambling, betting, ranks } = points;
  switch (key) {
    case 'points':
      return enabled ? '' : msg('The currency is off: turn it on in Loyalty');
    case 'gamble':
    case 'slots':
    case 'roulette':
      return gambling.enabled ? '' : msg('Gambling is off: turn it on in Loyalty');
    case 'bet':
    case 'duel':
      return betting.enabled ? '' : msg('Betting is off: turn it on in Loyalty');
    case 'rank':
      return ranks.enabled ? '' : msg('Ranks are off: turn them on in Loyalty');
    case 'redeem':
      return loyaltyStore.redemptions.some(reward => reward.enabled)
        ? ''
        : msg('There are no rewards: add one in Loyalty');
    default:
      return '';
  }
}

/** Half of a new bot's commands would only answer that they are off: nobody is told of these. */
export const worthListing = (bot: Pick<BotSettings, 'commands' | 'points' | 'loyaltyStore'>) =>
  Object.entries(bot.commands).filter(([key]) => !offInLoyalty(key as keyof BotSettings['commands'], bot));
