import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { isObject } from '#shared/settings/rules.ts';
import type { BadgeKind } from '../settings/words.ts';

/** The first that a sender wears gives its colour. */
const ORDER: readonly BadgeKind[] = [
  ...(['broadcaster', 'moderator', 'topGifter', 'subscriber'] as const),
  ...(['newSubscriber', 'vip', 'fansClub', 'userGrade'] as const),
];

/** Twitch's lead moderators wear it instead of a moderator's badge. */
const kindOf = (badge: unknown) => (badge === 'lead_moderator' ? 'moderator' : badge);

/** The colour that a sender's badges give to the row. */
export function badgeTint(
  badges: readonly unknown[] = [],
  { badgeTintBackground, badgeTints }: Pick<ChatWindow, 'badgeTintBackground' | 'badgeTints'>,
) {
  if (!badgeTintBackground) return undefined;
  const worn = new Set(badges.filter(isObject).flatMap(({ set_id, id }) => [kindOf(set_id), id]));
  const kind = ORDER.find(one => badgeTints[one].enabled && worn.has(one));
  return kind && badgeTints[kind].color;
}
