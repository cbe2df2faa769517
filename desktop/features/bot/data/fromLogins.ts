import type { Members } from '#shared/settings/rules.ts';
import { entryOf } from '../../../lib/maps.ts';
import { viewerNamed } from '../../../platforms/index.ts';
import { moveStakes, readBet } from './bet.ts';
import { numbersOf } from './numbers.ts';
import { amountOf, type SavedViewer } from './viewers.ts';

/** Where somebody of this name writes: where they most likely earned their points comes first. */
export type PlatformsOf = (login: string) => readonly string[];

/** What was earned or spent since goes to the first of that name, who pays as far as there is. */
function setSum(viewers: Map<string, SavedViewer>, ids: string[], figure: 'points' | 'watch', sum: number) {
  const has = (id: string) => viewers.get(id)?.[figure] ?? 0;
  let left = sum - ids.reduce((total, id) => total + has(id), 0);
  for (const id of ids) {
    const change = Math.max(left, -has(id));
    viewers.set(id, { ...viewers.get(id)!, [figure]: has(id) + change });
    left -= change;
    if (left === 0) return;
  }
}

/**
 * Older versions keep one balance for each login, whatever its platform, and their numbers count. Each goes to those who
 * are `known` by that login, and else whole to one viewer, who gets it when they write next.
 */
export function viewersFromLogins(file: Members, known: Map<string, SavedViewer>, platformsOf: PlatformsOf) {
  const sums = { points: numbersOf(file.points), watch: numbersOf(file.watch) };
  const bet = readBet(file.bet);
  const stakers = bet?.options.flatMap(({ stakes }) => [...stakes.keys()]) ?? [];
  const viewers = new Map(known);
  const named = new Map<string, string[]>();
  for (const [id, { name, isLocal }] of known) {
    const ids = entryOf(named, name, () => []);
    if (isLocal) ids.push(id);
    else ids.unshift(id);
  }
  for (const login of new Set([...sums.points.keys(), ...sums.watch.keys(), ...stakers])) {
    const ids = entryOf(named, login, () => {
      const [home = 'twitch', ...alsoOn] = platformsOf(login);
      const viewer = viewerNamed(home, login);
      viewers.set(viewer, { name: login, ...(alsoOn.length > 0 && { alsoOn }) });
      return [viewer];
    });
    for (const figure of ['points', 'watch'] as const) {
      const sum = sums[figure].get(login);
      if (sum !== undefined) setSum(viewers, ids, figure, amountOf(sum));
    }
  }
  moveStakes(bet, login => named.get(login)![0]!);
  return { viewers, bet };
}
