import type { Words } from '#shared/amountWords.ts';
import type { Hub } from '../../../../hub/index.ts';
import { humanizeDuration } from '../../../../platforms/botRules/index.ts';
import { wordsOfName } from '../../../../platforms/index.ts';
import type { Store } from '../../../../store/index.ts';
import type { BotData } from '../../data/index.ts';
import { type Answer, type Call, type Handler, targetOf } from '../call.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  data: Pick<BotData, 'getPoints' | 'getWatch' | 'topWatch'>;
  /** The list of the highest balances. */
  topPoints(call: Call): Answer;
  maySay: Hub['maySay'];
  viewerWords: Pick<Words, 't'>;
}

const hoursOf = (seconds: number) => seconds / 3600;

/** How long viewers have watched, and what they have become by it. */
export function createWatchtimeAndRank({ store, data, topPoints, maySay, viewerWords }: Deps) {
  return {
    watchtime(call) {
      const target = targetOf(call);
      const seconds = data.getWatch(target.id);
      return seconds > 0
        ? { value: humanizeDuration(seconds * 1000), about: call.viewer(call.argument) }
        : viewerWords.t('@{user} has no tracked watch time yet.', { user: target.name });
    },

    leaderboard(call) {
      if (!['hours', 'watchtime', 'time'].includes(call.argument.toLowerCase())) return topPoints(call);
      const { platform } = call.message;
      const best = data
        .topWatch(5)
        .map((one, index) => ({ ...one, place: index + 1 }))
        .filter(({ login }) => maySay(platform, wordsOfName(login)));
      const places = best.map(
        ({ place, login, seconds }) => `${place}. ${login} (${hoursOf(seconds).toFixed(1)}h)`,
      );
      return {
        text: places.length > 0 ? `Top hours: ${places.join(', ')}` : 'No watch time tracked yet.',
        others: best.map(({ login }) => login),
      };
    },

    rank(call) {
      const { enabled, basis, tiers } = store.settings.sendaroBot.points.ranks;
      const named = tiers.filter(({ name }) => name.trim()).sort((a, b) => a.threshold - b.threshold);
      if (!enabled || named.length === 0) return 'Ranks are not set up.';
      const target = targetOf(call);
      const byPoints = basis === 'points';
      const value = byPoints ? data.getPoints(target.id) : hoursOf(data.getWatch(target.id));
      const unit = byPoints ? ` ${call.currency}` : 'h';
      const next = named.find(({ threshold }) => threshold > value);
      const current = named.findLast(({ threshold }) => threshold <= value) ?? named[0]!;
      const digits = byPoints ? 0 : 1;
      const tail = next
        ? ` — ${(next.threshold - value).toFixed(digits)}${unit} to ${next.name}`
        : ' (max rank!)';
      return `@${target.name} is ${current.name} (${value.toFixed(digits)}${unit})${tail}`;
    },
  } satisfies Record<string, Handler>;
}
