import type { ChatLine, PlatformEvent } from '#shared/records.ts';
import { own, toNumber, toText } from '#shared/settings/rules.ts';

/** The account's live, or an empty text. An interrupted one counts as over. */
export function liveIdOf(broadcast: unknown): string {
  const status = own(broadcast, 'broadcast_status') ?? 'active';
  return status === 'active' ? toText(own(broadcast, 'id')) : '';
}

const text = (value: unknown) => toText(value).trim();

/** Null for a comment that says nothing. Type 1 tells that somebody joined. */
export function recordOf(comment: unknown, channel: string): ChatLine | PlatformEvent | null {
  const user = own(comment, 'user');
  const userName = text(own(user, 'username'));
  const avatarUrl = text(own(user, 'profile_pic_url')) || text(own(user, 'profile_picture_url'));
  const common = {
    platform: 'instagram',
    user: userName || text(own(user, 'full_name')) || 'anon',
    ...(userName && { userName }),
    avatarUrl: avatarUrl || null,
    text: text(own(comment, 'text')),
    timestamp: Date.now(),
    ...(channel && { streamChannel: channel }),
  } as const;
  if (toNumber(own(comment, 'comment_type') ?? own(comment, 'type')) === 1)
    return { ...common, kind: 'event', type: 'join' };
  return common.text ? { ...common, role: null } : null;
}

/** Empty for a comment that can't be told from others: it always counts as new. */
export const keyOf = (comment: unknown) => {
  const id = toText(own(comment, 'pk')) || toText(own(comment, 'id'));
  const [at, user] = [own(comment, 'created_at'), own(own(comment, 'user'), 'pk')].map(toText);
  return id || (at || user ? `${at}:${user}` : '');
};
