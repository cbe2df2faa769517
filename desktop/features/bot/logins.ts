import type { ShownMessage } from '#shared/contract/hub.ts';
import { keepNewest } from '../../lib/maps.ts';
import { loginKey } from '../../platforms/botRules/index.ts';

const KNOWN_MAX = 20_000;

/**
 * Twitch shows some viewers by a name in other letters than their login, under which their points are kept. Others know
 * and type that name alone.
 */
export function createLogins() {
  const logins = new Map<string, string>();
  return {
    onMessage({ userName, user }: ShownMessage) {
      const login = loginKey(userName);
      if (!login || login === loginKey(user)) return;
      logins.set(loginKey(user), login);
      keepNewest(logins, KNOWN_MAX);
    },
    /** The name itself where nobody is shown by it. */
    of: (name: string) => logins.get(loginKey(name)) ?? name,
  };
}
export type Logins = ReturnType<typeof createLogins>;
