import type { ShownMessage } from '#shared/contract/hub.ts';
import { canSpendOn, platformIds, platformLabel } from '#shared/platforms/list.ts';
import type { Settings } from '#shared/settings/index.ts';
import { own, type Switches } from '#shared/settings/rules.ts';
import { loginKey } from '../../../platforms/botRules/index.ts';
import { viewerOf } from '../../../platforms/index.ts';
import type { Viewer } from './call.ts';

type BotPoints = Settings['sendaroBot']['points'];

/** Whose points a line may spend; null where it may spend none. Anybody may choose the name that is shown: an id says whose they are. */
export function spenderOf(message: ShownMessage, platforms: Switches | undefined): Viewer | null {
  const { platform, platformUserId, userName, user } = message;
  if (!own(platforms ?? { twitch: true }, platform) || !canSpendOn(platform)) return null;
  const name = loginKey(userName || (platformUserId && user));
  return name && name !== 'anon' ? { id: viewerOf(message), name } : null;
}

/** The whole number that a viewer's word begins with; 0 for none. "1,000", "1.000", "5k" and "50%" mean another one. */
export const amountOf = (typed: string) =>
  Number(/^\d+(?!\d|[.,]\d{3}|[km%])/i.exec(typed.normalize('NFKC'))?.[0] ?? 0);

/** What a line that may not spend is told. */
export function cantSpendReply(
  user: string,
  { platforms, name: currency }: Pick<BotPoints, 'platforms' | 'name'>,
  isConnected: (chat: string) => boolean,
) {
  const on = platforms ?? { twitch: true };
  const chats = platformIds().filter(id => canSpendOn(id) && own(on, id) && isConnected(id));
  const places = chats.map(platformLabel).join(' or ');
  return `@${user} ${currency} ${places ? `can only be spent from ${places} chat` : "can't be spent in chat"}.`;
}
