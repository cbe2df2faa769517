/*
 * Lets a viewer play against chance: gamble doubles or loses a stake, slots pays by how many reels
 * match, and roulette risks a timeout instead of points. The two games for points share one path:
 * the switch is checked first, then whether the caller can spend, then `stakeOf` yields a number
 * to play for or a string that says why not, and `result` books the outcome and words it. The
 * rules are read from the settings at each call, so a change applies to the next game.
 */
import type { Words } from '#shared/amountWords.ts';
import { asCalled } from '#shared/commandWords.ts';
import { msg } from '#shared/msg.ts';
import { rolesOf } from '#shared/roles.ts';
import type { Store } from '../../../../store/index.ts';
import type { AskTwitch } from '../../askTwitch.ts';
import type { BotData } from '../../data/index.ts';
import type { CrossPlatform } from '../../timeoutChatter.ts';
import { type Call, type Handler, refusal, switchedOff, type Viewer } from '../call.ts';
import { amountOf } from '../spending.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  data: Pick<BotData, 'getPoints' | 'addPoints'>;
  askTwitch: AskTwitch;
  cross: Pick<CrossPlatform, 'timeoutChatter'>;
  viewerWords: Pick<Words, 't'>;
}

const SYMBOLS = ['🍒', '🍋', '🔔', '⭐', '7️⃣'];
const OFF = msg('Gambling is disabled.');

/**
 * The draw is at least 0 and below 100, so 0 percent never happens and 100 always does. At 45, a
 * draw of 44.9 wins and one of exactly 45 loses.
 */
const happens = (percent: number) => Math.random() * 100 < percent;

/** Games that a viewer plays alone. */
export function createGambling({ store, data, askTwitch, cross, viewerWords: { t } }: Deps) {
  const { getPoints, addPoints } = data;
  const rules = () => store.settings.sendaroBot.points.gambling;

  /** How much is played for, or why nothing is. */
  function stakeOf({ words: [typed = ''], sum }: Call, { id, name }: Viewer, usual: number): number | string {
    const { minBet, maxBet } = rules();
    const balance = getPoints(id);
    const tooLittle = () => t('@{user} you only have {sum}.', { user: name, sum: sum(balance) });
    const isAll = asCalled(typed) === 'all';
    // Without this, "all" on an empty balance would ask for 0 and fall through to the usual stake.
    if (isAll && balance <= 0) return tooLittle();
    const asked = isAll ? balance : amountOf(typed);
    // Zero and anything that isn't a number fail the comparison, too, and give way to the usual
    // stake.
    const wanted = asked > 0 ? asked : usual;
    // The empty string has no reason to tell; `gamble` turns it into its usage text.
    if (!wanted) return '';
    if (wanted < minBet) return t('Minimum bet is {sum}.', { sum: sum(minBet) });
    // A stake above the maximum is lowered, not refused. Where the maximum lies below the minimum,
    // the minimum wins: with 10 and 5, a bet of 50 is played for 10.
    const stake = Math.min(wanted, Math.max(minBet, maxBet));
    return stake > balance ? tooLittle() : stake;
  }

  /** Takes or gives it. */
  function result({ sum }: Call, { id, name: user }: Viewer, gain: number) {
    const balance = addPoints(id, gain);
    return gain > 0
      ? t('@{user} won {sum}! Balance: {balance}.', { user, sum: sum(gain), balance })
      : t('@{user} lost {sum}. Balance: {balance}.', { user, sum: sum(-gain), balance });
  }

  return {
    gamble(call) {
      const { enabled, winChance } = rules();
      const { called: command, spender: player, cantSpend } = call;
      if (!enabled) return switchedOff(t(OFF));
      if (!player) return cantSpend;
      const stake = stakeOf(call, player, 0);
      if (typeof stake === 'string') return refusal(stake || t('Usage: {command} <amount|all>', { command }));
      const won = happens(winChance);
      return `${won ? '🎉' : '💀'} ${result(call, player, won ? stake : -stake)}`;
    },

    slots(call) {
      const { enabled, minBet } = rules();
      const { spender: player, cantSpend } = call;
      if (!enabled) return switchedOff(t(OFF));
      if (!player) return cantSpend;
      const stake = stakeOf(call, player, minBet);
      if (typeof stake === 'string') return refusal(stake);
      const reels = Array.from({ length: 3 }, () => SYMBOLS[Math.floor(Math.random() * SYMBOLS.length)]);
      // One kind of symbol wins four stakes, two kinds win one, three lose it. Nothing was taken
      // beforehand, so these are net changes: for 10 they are 40, 10 and -10.
      const gain = [4 * stake, stake, -stake][new Set(reels).size - 1]!;
      return `${reels.join(' ')}: ${result(call, player, gain)}`;
    },

    async roulette({ message, user: shown }) {
      const { enabled, rouletteSurvive, rouletteTimeoutSec } = rules();
      if (!enabled) return switchedOff(t(OFF));
      const user = String(message.userName || shown);
      const isOut = () => t('💥 BANG: @{user} is out!', { user });
      if (happens(rouletteSurvive || 60)) return t('🔫 *click*: @{user} survived!', { user });
      // Twitch takes the role from a moderator who is timed out, and doesn't give it back.
      if (message.platform === 'twitch' && rolesOf(message).moderator) return isOut();
      const seconds = Math.max(1, rouletteTimeoutSec || 60);
      // A timeout that fails counts as none: the player still loses, but no duration is claimed.
      const isTimedOut = await askTwitch(message, () =>
        cross.timeoutChatter(message.platform, message, seconds, t('lost at roulette')),
      ).catch(() => false);
      return isTimedOut ? t('💥 BANG: @{user} is out for {seconds}s.', { user, seconds }) : isOut();
    },
  } satisfies Record<string, Handler>;
}
