import type { ChatMessage, PlatformEvent } from '#shared/records.ts';
import { itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { guard } from '../../lib/guard.ts';
import { extractBadges } from './badges.ts';
import type { Diagnostics } from './diagnostics.ts';
import {
  count,
  extractAvatarUrl,
  firstGiven,
  isStreamEnd,
  resolveUniqueId,
  resolveUserName,
  userIdOf,
} from './payload.ts';
import type { UserNames } from './userNames.ts';

export interface LiveHandlers {
  onViewerCount(viewers: number): void;
  /** The host ended the live, or TikTok says that it is over. */
  onStreamEnd(): void;
  /** Empty where TikTok doesn't say. */
  onTitle(title: string): void;
}

interface Deps {
  emit: (message: ChatMessage) => void;
  live: LiveHandlers;
  names: UserNames;
  diagnostics: Pick<Diagnostics, 'count'>;
  /** The live that is read. */
  room: () => string;
}

const idsOf = (data: unknown, ...names: string[]) => itemsOf(firstGiven(data, ...names)).map(toText);
const given = (ids: string[]) => [...new Set(ids)].filter(id => id && id !== '0');

function whoOf(data: unknown) {
  const user = own(data, 'user');
  const platformUserId = userIdOf(user);
  return {
    user: resolveUserName(user),
    uniqueId: resolveUniqueId(user),
    ...(platformUserId && { platformUserId }),
    avatarUrl: extractAvatarUrl(user),
  };
}

/** What happens on TikTok beside chat and gifts. */
export function createTiktokEvents({ emit, live, names, diagnostics, room }: Deps) {
  let likes = { room: '', total: 0 };
  const event = (type: string, fields: Partial<PlatformEvent>) =>
    emit({ kind: 'event', type, platform: 'tiktok', ...fields, timestamp: Date.now() });
  const remove = (which: { userId: string } | { msgId: string }) =>
    emit({ kind: 'moderation', platform: 'tiktok', ...which });

  const streamEnd = () => void guard('tiktok', 'end of the live', live.onStreamEnd);

  /** By how many TikTok's own count has risen; undefined where nobody knows. A busy live leaves out many messages. */
  function newLikes(total: number) {
    const before = likes;
    if (total === 0) return undefined;
    const isSameLive = before.room === room();
    likes = { room: room(), total: isSameLive ? Math.max(total, before.total) : total };
    return isSameLive ? likes.total - before.total : undefined;
  }

  return {
    like(data: unknown) {
      diagnostics.count('like');
      const totalLikeCount = count(firstGiven(data, 'totalLikeCount', 'total'));
      event('like', {
        ...whoOf(data),
        // The taps of one burst: the overlay draws as many hearts.
        value: count(firstGiven(data, 'likeCount', 'count')) || 1,
        totalLikeCount,
        newLikes: newLikes(totalLikeCount),
      });
    },

    /** Follows and shares come as one type of message, told apart by the notice that TikTok would show. */
    social(data: unknown) {
      const notice = toText(own(own(own(data, 'common'), 'displayText'), 'displayType'));
      const type = (['follow', 'share'] as const).find(word => notice.includes(word));
      if (!type) return;
      diagnostics.count(type);
      event(type, whoOf(data));
    },

    join(data: unknown) {
      names.rememberUserName(data);
      diagnostics.count('member');
      event('join', { ...whoOf(data), badges: extractBadges(data), value: null });
    },

    /** The latest messages of a viewer who was banned or cleared, bundled. */
    deletion(data: unknown) {
      diagnostics.count('modDelete');
      const messages = idsOf(data, 'deleteMsgIds', 'deleteMsgIdsList');
      const viewers = given(idsOf(data, 'deleteUserIds', 'deleteUserIdsList'));
      for (const userId of viewers) {
        const { name = 'TikTok viewer', uniqueId = '' } = names.find(userId) ?? {};
        // First: it takes every row of the viewer, and the event's own row carries the id too.
        remove({ userId });
        event('mod_delete', { user: name, uniqueId, userId, value: messages.length || null });
      }
      if (viewers.length || !messages.length) return;
      event('mod_delete', { user: 'TikTok mod', value: messages.length });
      for (const msgId of given(messages)) remove({ msgId });
    },

    viewers(data: unknown) {
      const viewers = toNumber(firstGiven(data, 'viewerCount', 'totalUser', 'total') ?? 0);
      if (!Number.isFinite(viewers) || viewers < 0) return;
      guard('tiktok', 'viewer count', () => live.onViewerCount(Math.floor(viewers)));
    },

    control(data: unknown) {
      if (isStreamEnd(data)) streamEnd();
    },
    streamEnd,
  };
}
