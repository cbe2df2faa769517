import type { Words } from '#shared/amountWords.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { canSpendOn, platformIds, platformLabel } from '#shared/platforms/list.ts';
import { own, type Switches } from '#shared/settings/rules.ts';
import { loginKey } from '../../../platforms/botRules/index.ts';
import { viewerOf } from '../../../platforms/index.ts';
import type { Store } from '../../../store/index.ts';
import type { Currency } from '../currency.ts';
import type { Viewer } from './call.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  currency: Currency;
  isConnected: (chat: string) => boolean;
  viewerWords: Pick<Words, 't'>;
}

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
export function cantSpendReply(user: string, { store, currency, isConnected, viewerWords: { t } }: Deps) {
  const on = store.settings.sendaroBot.points.platforms ?? { twitch: true };
  const chats = platformIds().filter(id => canSpendOn(id) && own(on, id) && isConnected(id));
  const values = { user, currency: currency.name() };
  if (chats.length === 0) return t("@{user} {currency} can't be spent in chat.", values);
  const places = chats.map(platformLabel).reduce((one, other) => t('{one} or {other}', { one, other }));
  return t('@{user} {currency} can only be spent from {places} chat.', { ...values, places });
}
