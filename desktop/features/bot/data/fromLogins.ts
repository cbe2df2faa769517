import type { Members } from '#shared/settings/rules.ts';
import { viewerNamed } from '../../../platforms/index.ts';
import { moveStakes, readBet } from './bet.ts';
import { numbersOf } from './numbers.ts';
import { amountOf, type SavedViewer } from './viewers.ts';

/** Where somebody of this name writes: where they most likely earned their points comes first. */
export type PlatformsOf = (login: string) => readonly string[];

/**
 * Older versions kept one balance for each login, whatever its platform. Each goes whole to one viewer, who gets it when
 * they write next.
 */
export function viewersFromLogins(file: Members, platformsOf: PlatformsOf) {
  const [points, watch, bet] = [numbersOf(file.points), numbersOf(file.watch), readBet(file.bet)];
  const stakers = bet?.options.flatMap(({ stakes }) => [...stakes.keys()]) ?? [];
  const viewers = new Map<string, SavedViewer>();
  const moved = new Map<string, string>();
  for (const login of new Set([...points.keys(), ...watch.keys(), ...stakers])) {
    const [home = 'twitch', ...alsoOn] = platformsOf(login);
    const viewer = viewerNamed(home, login);
    moved.set(login, viewer);
    viewers.set(viewer, {
      name: login,
      ...(points.has(login) && { points: amountOf(points.get(login)) }),
      ...(watch.has(login) && { watch: amountOf(watch.get(login)) }),
      ...(alsoOn.length > 0 && { alsoOn }),
    });
  }
  moveStakes(bet, login => moved.get(login)!);
  return { viewers, bet };
}
