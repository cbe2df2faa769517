import type { ShownMessage } from '#shared/contract/hub.ts';
import { keepNewest } from '../../lib/maps.ts';
import { canBeLogin, loginKey } from '../../platforms/botRules/index.ts';

const KNOWN_MAX = 20_000;

/**
 * Twitch shows some viewers by a name in other letters than their login, under which their points are kept. Others know
 * and type that name alone.
 */
export function createLogins() {
  const logins = new Map<string, string>();
  return {
    onMessage({ platform, userName, user }: ShownMessage) {
      const login = loginKey(userName);
      const shown = loginKey(user);
      // Elsewhere anybody may be called like somebody's login, and would get what is meant for them.
      if (platform !== 'twitch' || !login || !shown || canBeLogin(shown)) return;
      logins.set(shown, login);
      keepNewest(logins, KNOWN_MAX);
    },
    /** The name itself where nobody is shown by it. */
    of: (name: string) => logins.get(loginKey(name)) ?? name,
  };
}
export type Logins = ReturnType<typeof createLogins>;
