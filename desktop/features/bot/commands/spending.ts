import type { ShownMessage } from '#shared/contract/hub.ts';
import { own, type Switches } from '#shared/settings/rules.ts';
import { loginKey } from '../../../platforms/botRules/index.ts';

/**
 * Whose points a line may spend; null where it may spend none. Anyone can choose a display name that is another
 * viewer's login, so only logins count; Kick's names are logins.
 */
export function spenderLogin(
  { platform, userName, user }: ShownMessage,
  platforms: Switches | undefined,
): string | null {
  if (!own(platforms ?? { twitch: true }, platform)) return null;
  const login = loginKey(platform === 'kick' ? userName || user : userName);
  return login && login !== 'anon' ? login : null;
}

/** Points as typed by a viewer; 0 for none. Who writes "1,000", "1.000" or "5k" doesn't mean 1 or 5. */
export const amountOf = (typed: string) => (/^\d+$/.test(typed) ? Number(typed) : 0);

/** What a line that may not spend is told. */
export function cantSpendReply(user: string, currency: string, platforms: Switches | undefined) {
  const on = platforms ?? { twitch: true };
  const places = [on.twitch && 'Twitch', on.kick && 'Kick'].filter(Boolean).join(' or ');
  return `@${user} ${currency} ${places ? `can only be spent from ${places} chat` : "can't be spent in chat"}.`;
}
