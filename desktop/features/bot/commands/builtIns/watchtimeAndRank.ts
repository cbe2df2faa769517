/*
 * Tells how long viewers have watched, who watched longest and which rank they hold. The data
 * counts seconds, which become milliseconds for a duration and hours for lists and ranks. A rank
 * rests on either points or hours, and the value, the thresholds and the gap between them all use
 * that one unit.
 */
import type { Words } from '#shared/amountWords.ts';
import { usualRanks } from '#shared/settings/usualWords.ts';
import { amount } from '#shared/written.ts';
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
/**
 * Keeps the digit even for whole hours, "10.0", and puts no separators into large numbers.
 */
const ONE_DIGIT = { minimumFractionDigits: 1, maximumFractionDigits: 1, useGrouping: false };

/** How long viewers have watched, and what they have become by it. */
export function createWatchtimeAndRank({ store, data, topPoints, maySay, viewerWords: { t } }: Deps) {
  /** "52.3h" */
  const inHours = (hours: number) => t('{n}h', { n: amount(hours, ONE_DIGIT) });

  return {
    watchtime(call) {
      const target = targetOf(call);
      const seconds = data.getWatch(target.id);
      // `about` is null when nobody was named, and the template then speaks of the caller.
      return seconds > 0
        ? { value: humanizeDuration(seconds * 1000, t), about: call.viewer(call.argument) }
        : t('@{user} has no tracked watch time yet.', { user: target.name });
    },

    leaderboard(call) {
      // The whole argument has to be one of these words; anything else gets the balances.
      if (!['hours', 'watchtime', 'time'].includes(call.argument.toLowerCase())) return topPoints(call);
      const { platform } = call.message;
      // Numbered before the filter, so those who remain keep their true places.
      const best = data
        .topWatch(5)
        .map((one, index) => ({ ...one, place: index + 1 }))
        .filter(({ login }) => maySay(platform, wordsOfName(login)));
      const places = best.map(
        ({ place, login, seconds }) => `${place}. ${login} (${inHours(hoursOf(seconds))})`,
      );
      return {
        text:
          places.length > 0
            ? t('Top hours: {places}', { places: places.join(', ') })
            : t('No watch time tracked yet.'),
        others: best.map(({ login }) => login),
      };
    },

    rank(call) {
      const { enabled, basis, tiers } = store.settings.sendaroBot.points.ranks;
      // The rest relies on ascending thresholds. `filter` has already made a new array, so sorting
      // it leaves the settings in their order.
      const named = usualRanks(tiers, { t })
        .filter(({ name }) => name.trim())
        .sort((a, b) => a.threshold - b.threshold);
      if (!enabled || named.length === 0) return t('Ranks are not set up.');
      const target = targetOf(call);
      const byPoints = basis === 'points';
      const value = byPoints ? data.getPoints(target.id) : hoursOf(data.getWatch(target.id));
      const worded = byPoints ? call.sum : inHours;
      const next = named.find(({ threshold }) => threshold > value);
      // A value below the lowest threshold still gets the lowest rank. With thresholds of 10, 50
      // and 150, 52.3 hours reach the second, and the gap to the next is 97.7.
      const current = named.findLast(({ threshold }) => threshold <= value) ?? named[0]!;
      const reached = { user: target.name, rank: current.name, value: worded(value) };
      if (!next) return t('@{user} is {rank} ({value}) (max rank!)', reached);
      const [gap, after] = [worded(next.threshold - value), next.name];
      return t('@{user} is {rank} ({value}) — {gap} to {next}', { ...reached, gap, next: after });
    },
  } satisfies Record<string, Handler>;
}
