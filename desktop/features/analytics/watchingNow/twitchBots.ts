import { isList, isText, itemsOf, own } from '#shared/settings/rules.ts';
import type { ServiceAddresses } from '../../../connectors/serviceAddresses.ts';
import { askOutside } from '../../../lib/outside.ts';
import { KNOWN_BOT_LOGINS } from '../../../platforms/botRules/index.ts';

const REFRESH_MS = 24 * 3_600_000;

/** Always known, also without the community's list. */
const FALLBACK = [
  ...KNOWN_BOT_LOGINS,
  'creatisbot',
  'vahielbot',
  'spanreedbot',
  // These sit in everybody's viewer list.
  'commanderroot',
  'anotherttvviewer',
  'lurxx',
  'regressz',
  '0_applepie',
  '01ella',
];

/** Accounts that watch without being anybody. */
export function createTwitchBots({ addresses }: { addresses: Pick<ServiceAddresses, 'twitchBots'> }) {
  let logins = new Set(FALLBACK);
  let triedAt = Number.NEGATIVE_INFINITY;

  return {
    has: (login: string) => logins.has(login),
    /** Once a day. The list that is there stays until a better one came. */
    async refreshIfOld() {
      if (performance.now() - triedAt < REFRESH_MS) return;
      triedAt = performance.now();
      try {
        const headers = { accept: 'application/json' };
        const { ok, status, body } = await askOutside(`${addresses.twitchBots}/v1/bots/all`, { headers });
        if (!ok) throw new Error(`HTTP ${status}`);
        const found = itemsOf(own(body, 'bots'))
          .map(bot => (isList(bot) ? bot[0] : own(bot, 'name')))
          .filter(isText);
        logins = new Set([...FALLBACK, ...found.map(login => login.toLowerCase())]);
        console.log('[TWITCH] bot list refreshed:', logins.size, 'entries');
      } catch (error) {
        const { message } = error as Error;
        console.warn('[TWITCH] bot list refresh failed (using fallback):', message);
      }
    },
  };
}
