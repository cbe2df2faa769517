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

/** The whole number that a viewer's word begins with; 0 for none. "1,000", "1.000", "5k" and "50%" mean another one. */
export const amountOf = (typed: string) => Number(/^\d+(?!\d|[.,]\d{3}|[km%])/i.exec(typed)?.[0] ?? 0);

/** What a line that may not spend is told. */
export function cantSpendReply(user: string, currency: string, platforms: Switches | undefined) {
  const on = platforms ?? { twitch: true };
  const places = [on.twitch && 'Twitch', on.kick && 'Kick'].filter(Boolean).join(' or ');
  return `@${user} ${currency} ${places ? `can only be spent from ${places} chat` : "can't be spent in chat"}.`;
}
