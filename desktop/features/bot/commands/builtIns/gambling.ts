import { asCalled } from '#shared/commandWords.ts';
import { rolesOf } from '#shared/roles.ts';
import type { Store } from '../../../../store/index.ts';
import type { AskTwitch } from '../../askTwitch.ts';
import type { BotData } from '../../data/index.ts';
import type { CrossPlatform } from '../../timeoutChatter.ts';
import { type Call, type Handler, refusal, type Viewer } from '../call.ts';
import { amountOf } from '../spending.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  data: Pick<BotData, 'getPoints' | 'addPoints'>;
  askTwitch: AskTwitch;
  cross: Pick<CrossPlatform, 'timeoutChatter'>;
}

const SYMBOLS = ['🍒', '🍋', '🔔', '⭐', '7️⃣'];
const OFF = 'Gambling is disabled.';

const happens = (percent: number) => Math.random() * 100 < percent;

/** Games that a viewer plays alone. */
export function createGambling({ store, data, askTwitch, cross }: Deps) {
  const { getPoints, addPoints } = data;
  const rules = () => store.settings.sendaroBot.points.gambling;

  /** How much is played for, or why nothing is. */
  function stakeOf(
    { words: [typed = ''], currency }: Call,
    { id, name }: Viewer,
    usual: number,
  ): number | string {
    const { minBet, maxBet } = rules();
    const balance = getPoints(id);
    const isAll = asCalled(typed) === 'all';
    if (isAll && balance <= 0) return `@${name} you only have ${balance} ${currency}.`;
    const asked = isAll ? balance : amountOf(typed);
    const wanted = asked > 0 ? asked : usual;
    if (!wanted) return '';
    if (wanted < minBet) return `Minimum bet is ${minBet} ${currency}.`;
    const stake = Math.min(wanted, Math.max(minBet, maxBet));
    return stake > balance ? `@${name} you only have ${balance} ${currency}.` : stake;
  }

  return {
    gamble(call) {
      const { enabled, winChance } = rules();
      const { called, spender: player, cantSpend, currency } = call;
      if (!enabled) return OFF;
      if (!player) return cantSpend;
      const stake = stakeOf(call, player, 0);
      if (typeof stake === 'string') return refusal(stake || `Usage: ${called} <amount|all>`);
      const won = happens(winChance);
      const balance = addPoints(player.id, won ? stake : -stake);
      return `${won ? '🎉' : '💀'} @${player.name} ${won ? 'won' : 'lost'} ${stake} ${currency}${won ? '!' : '.'} Balance: ${balance}.`;
    },

    slots(call) {
      const { enabled, minBet } = rules();
      const { spender: player, cantSpend, currency } = call;
      if (!enabled) return OFF;
      if (!player) return cantSpend;
      const stake = stakeOf(call, player, minBet);
      if (typeof stake === 'string') return refusal(stake);
      const reels = Array.from({ length: 3 }, () => SYMBOLS[Math.floor(Math.random() * SYMBOLS.length)]);
      const gain = [4 * stake, stake, -stake][new Set(reels).size - 1]!;
      const balance = addPoints(player.id, gain);
      const result = gain > 0 ? `won ${gain} ${currency}!` : `lost ${stake} ${currency}.`;
      return `${reels.join(' ')}: @${player.name} ${result} Balance: ${balance}.`;
    },

    async roulette({ message, user }) {
      const { enabled, rouletteSurvive, rouletteTimeoutSec } = rules();
      if (!enabled) return OFF;
      const player = message.userName || user;
      if (happens(rouletteSurvive || 60)) return `🔫 *click*: @${player} survived!`;
      // Twitch takes the role from a moderator who is timed out, and doesn't give it back.
      if (message.platform === 'twitch' && rolesOf(message).moderator) return `💥 BANG: @${player} is out!`;
      const seconds = Math.max(1, rouletteTimeoutSec || 60);
      const isOut = await askTwitch(message, () =>
        cross.timeoutChatter(message.platform, message, seconds, 'lost at roulette'),
      ).catch(() => false);
      return `💥 BANG: @${player} is out${isOut ? ` for ${seconds}s.` : '!'}`;
    },
  } satisfies Record<string, Handler>;
}
