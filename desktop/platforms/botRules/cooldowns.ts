import { toNumber } from '#shared/settings/rules.ts';
import { keepNewest } from '../../lib/maps.ts';

const USERS_MAX = 20_000;

/** When each command was used last, by anybody and by each viewer. */
export function makeCooldowns(now: () => number = Date.now) {
  const fired = new Map<string, number>();
  const firedBy = new Map<string, number>();
  const keyOf = (name: string, user: string) => `${name}:${user.toLowerCase()}`;

  function isRunning(last: number | undefined, seconds: unknown) {
    if (last === undefined) return false;
    const passed = now() - last;
    // A use ahead of now comes from before the PC's clock was put back.
    return passed >= 0 && passed < (toNumber(seconds) || 0) * 1000;
  }

  function markFor(name: string, user: string) {
    firedBy.set(keyOf(name, user), now());
    keepNewest(firedBy, USERS_MAX);
  }

  return {
    /** Checking records nothing. */
    onCooldown: (name: string, user: string, globalSec: unknown, userSec: unknown) =>
      isRunning(fired.get(name), globalSec) || isRunning(firedBy.get(keyOf(name, user)), userSec),
    markFired(name: string, user: string) {
      fired.set(name, now());
      markFor(name, user);
    },
    /** Others needn't wait. */
    markFor,
    /** It was no use after all. Others wait on. */
    forgive: (name: string, user: string) => void firedBy.delete(keyOf(name, user)),
    clear() {
      fired.clear();
      firedBy.clear();
    },
  };
}
